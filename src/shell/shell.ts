import type { EventChannel, EventPayload } from "#shared/bridge/events.ts";

/** What the back end needs of the desktop. Each host implements it; the back end never learns which one it runs in. */
export interface Shell {
  /** The per-user data folder. */
  readonly dataDir: string;
  readonly version: string;
  readonly isPackaged: boolean;
  /** Protects secrets at rest. Sealed text can be opened only by this user on this machine. */
  readonly secrets: {
    seal(text: string): string;
    open(sealed: string): string;
  };
  /** Sends an event to the main window's page, if there is one. */
  send<C extends EventChannel>(channel: C, ...payload: EventPayload<C>): void;
  notify(notice: DesktopNotice): void;
}

export interface DesktopNotice {
  title: string;
  body: string;
  onClick?: () => void;
}
