/*
 * Gathers the handlers' operations into one table, grouped by the bridge member under which they
 * are called. Modules are mostly spread in whole, so the name of an export is also the name of the
 * operation, and exporting a helper from such a module would add it to the table. Where two
 * spreads under one member share a name, the later one silently wins, so names must be unique
 * within a member. The table is checked against the bridge's types without losing its own.
 */
import type { BridgeTable, internalMembers } from "#shared/bridge/table.ts";
import * as categories from "./categories/operations.ts";
import * as dashboards from "./dashboards/operations.ts";
import type { Operation } from "./frame/operation.ts";
import { downloadImportFile } from "./imports/download.ts";
import * as importHistory from "./imports/history.ts";
import * as importNotices from "./imports/notices.ts";
import * as imports from "./imports/operations.ts";
import * as leads from "./leads/operations.ts";
import * as members from "./members/operations.ts";
import * as memberships from "./memberships/operations.ts";
import * as metrics from "./metrics/operations.ts";
import * as packages from "./packages/operations.ts";
import * as parties from "./parties/operations.ts";
import * as payments from "./payments/operations.ts";
import { savePosOrder } from "./pos/savePosOrder.ts";
import * as labels from "./printing/labels.ts";
import * as receipts from "./printing/receipts.ts";
import * as products from "./products/operations.ts";
import * as reports from "./reports/operations.ts";
import * as sampleData from "./sampleData/operations.ts";
import * as taxes from "./taxes/operations.ts";
import * as clearData from "./terminal/clearData.ts";
import * as desktop from "./terminal/desktop.ts";
import * as device from "./terminal/device.ts";
import * as localData from "./terminal/localData.ts";
import * as logs from "./terminal/logs.ts";
import * as lookups from "./terminal/lookups.ts";
import { notificationHistory } from "./terminal/notificationHistory.ts";
import * as sequences from "./terminal/sequences.ts";
import * as signIn from "./terminal/signIn.ts";
import { forceSyncPendingItems, getAppStatus, network, sync, syncStatus } from "./terminal/synchronisation.ts";
import * as tenants from "./terminal/tenants.ts";
import * as updates from "./terminal/updates.ts";
import * as trainingPlans from "./trainingPlans/operations.ts";
import * as vouchers from "./vouchers/operations.ts";

/**
 * Members are optional, so the table may leave some unanswered, but a name that is answered must
 * hold an operation. `never` as the argument type lets operations with any argument fit, since a
 * function's parameters are compared in the opposite direction to its result.
 */
type Answering<Members> = { [Member in keyof Members]?: Operation<never, unknown> };

/**
 * Every operation under the bridge member that it answers. An area adds its modules here
 * (`...categories`), and the page can then call them with their types.
 */
export const operations = {
  api: {
    ...categories,
    ...taxes,
    ...products,
    ...packages,
    ...parties,
    ...members,
    ...trainingPlans,
    ...leads,
    ...vouchers,
    ...payments,
    savePosOrder,
    ...memberships,
    ...reports,
    ...dashboards,
    ...metrics,
    forceSyncPendingItems,
    ...tenants,
    ...sequences,
    ...signIn,
    ...device,
    ...lookups,
    ...labels,
    ...sampleData,
    ...imports,
  },
  ele: { ...desktop, ...receipts, ...importHistory, ...importNotices, downloadImportFile, getAppStatus },
  config: { ...updates, ...localData },
  sync,
  syncStatus,
  log: { ...logs },
  notificationHistory,
  network,
  internal: { ...clearData },
} satisfies { [Name in keyof BridgeTable]?: Answering<BridgeTable[Name]> } & {
  /**
   * Unlike the bridge members above, this group must be present. Its member names come from the
   * `internalMembers` value, hence the `typeof`.
   */
  internal: Answering<typeof internalMembers>;
};

/**
 * Derived from the value, so a new operation shows up here without being listed twice. This relies
 * on `satisfies` above: a type annotation on the table would widen each entry to the general
 * operation type and lose its argument and result.
 */
export type Operations = typeof operations;
