import type { BridgeTable, internalMembers } from "#shared/bridge/table.ts";
import type { Operation } from "../helpers/operation.ts";

type Answering<Members> = { [Member in keyof Members]?: Operation<never, unknown> };

/**
 * Every operation under the bridge member that it answers. An area adds its modules here
 * (`...category`), and the page can then call them with their types.
 */
export const operations = {
  api: {},
  ele: {},
  config: {},
  sync: {},
  syncStatus: {},
  log: {},
  notificationHistory: {},
  internal: {},
} satisfies { [Name in keyof BridgeTable]?: Answering<BridgeTable[Name]> } & {
  internal: Answering<typeof internalMembers>;
};

export type Operations = typeof operations;
