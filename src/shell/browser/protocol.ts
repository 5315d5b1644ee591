import type { EnvVars } from "#shared/bridge/table.ts";
import { type Outcome, outcomeOf, unwrap } from "../bridge/transport.ts";
import type { MenuRole } from "../host.ts";
import type { DesktopNotice, MessageBox, PrintOptions, SaveDialog } from "../shell.ts";

export const BRIDGE_PATH = "/host/bridge";
export const START_DATA_ID = "host-start-data";
export const KEY_FRAGMENT = "#key=";
/** The close code of a page whose place another has taken. */
export const REPLACED = 4000;

/** A menu entry without a role is carried out by the back end. */
export interface MenuModel {
  label: string;
  items: { label: string; role?: MenuRole }[];
}

/** What the host writes into the page's document. Anyone on the machine can read it, so it holds no secret. */
export interface StartData {
  envVars: EnvVars;
  menus: MenuModel[];
  splash: boolean;
}

/** What the page may ask of the host. */
export interface HostCalls {
  request(call: { channel: string; argument?: unknown }): unknown;
  ready(): void;
  chooseMenuItem(choice: { menu: string; item: string }): void;
  requestClose(): void;
}

export type PageNotice = { id: string } & Pick<DesktopNotice, "title" | "body" | "mustBeSeenMs" | "hiddenBody">;

/** What the host may ask of its script in the page. */
export interface PageCalls {
  publish(event: { channel: string; payload?: unknown }): void;
  endSplash(): void;
  reload(): void;
  evaluate(script: string): unknown;
  openLink(url: string): void;
  /** Answers whether the notice was clicked. */
  notify(notice: PageNotice): Promise<boolean>;
  withdrawNotice(id: string): void;
  showMessageBox(box: MessageBox): Promise<number>;
  showSaveDialog(dialog: SaveDialog): Promise<string | null>;
  print(job: { html: string; options: PrintOptions }): Promise<void>;
}

type Calls<Side> = Record<keyof Side, (argument: never) => unknown>;
type Frame = { id: number; name: string; argument?: unknown } | ({ id: number } & Outcome);

export interface Peer<Remote extends Calls<Remote>> {
  call<Name extends keyof Remote & string>(
    name: Name,
    ...argument: Parameters<Remote[Name]>
  ): Promise<Awaited<ReturnType<Remote[Name]>>>;
  receive(text: string): Promise<void>;
  /** Fails the calls that are waiting, and all later ones. */
  close(reason: string): void;
}

/** One end of the socket: calls the other end's functions and answers calls of its own. */
export function createPeer<Remote extends Calls<Remote>>(local: object, send: (text: string) => void): Peer<Remote> {
  const answering = new Map(Object.entries(local));
  const waiting = new Map<number, (outcome: Outcome) => void>();
  let lastId = 0;
  let closedBecause: string | undefined;

  async function answer(id: number, name: string, argument: unknown): Promise<void> {
    // An answer that cannot be written as JSON is a failure of its call like any other.
    const outcome = await outcomeOf(async () => JSON.stringify({ id, value: await answering.get(name)(argument) }));
    if (!closedBecause) send("error" in outcome ? JSON.stringify({ id, ...outcome }) : String(outcome.value));
  }

  return {
    async call(name, ...[argument]) {
      if (closedBecause) throw new Error(closedBecause);
      const id = ++lastId;
      send(JSON.stringify({ id, name, argument }));
      return unwrap(await new Promise<Outcome>((resolve) => waiting.set(id, resolve))) as never;
    },
    async receive(text) {
      const frame: Frame = JSON.parse(text);
      if ("name" in frame) return answer(frame.id, frame.name, frame.argument);
      waiting.get(frame.id)?.(frame);
      waiting.delete(frame.id);
    },
    close(reason) {
      closedBecause = reason;
      for (const settle of waiting.values()) settle({ error: reason });
      waiting.clear();
    },
  };
}
