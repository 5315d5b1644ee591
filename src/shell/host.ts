import type { EnvVars } from "#shared/bridge/table.ts";
import type { Shell } from "./shell.ts";

/** A shell together with the life cycle of its process and windows, which only the start-up code drives. */
export interface Host extends Shell {
  /** The versions of the host, its script runtime and its page renderer. */
  readonly versions: { shell: string; node: string; renderer: string };
  /** False when another process has this data folder; that one's `onSecondStart` is then called. */
  requestSingleInstanceLock(onSecondStart: () => void): boolean;
  /** Resolves once windows can be opened, their pages being answered by `bridge`. */
  start(bridge: BridgeService): Promise<void>;
  /** Called at a sign-in. The page's storage hangs on its address, so the next start must serve it at the same one. */
  keepPageAddress?(): void;
  setMenu(menus: Menu[]): void;
  /** Opens the splash and, hidden behind it, the main window. */
  openWindow(events: WindowEvents): MainWindow;
  onActivate(listener: () => void): void;
  /** The process ends only after `cleanUp` has finished. */
  onWillQuit(cleanUp: () => Promise<void>): void;
  quit(): void;
}

export type Dispatch = (channel: string, argument: unknown) => Promise<unknown>;

export interface BridgeService {
  dispatch: Dispatch;
  envVars: EnvVars;
}

export interface WindowEvents {
  /** The page has loaded for the first time. */
  onReady(): void;
  /** The window stays open until it is destroyed. */
  onCloseRequest(): void;
}

export interface MainWindow {
  /** Ends the splash and shows the window. */
  show(): void;
  /** Restores the window if it is minimised and gives it the focus. */
  focus(): void;
  /** The program quits with its last window. */
  destroy(): void;
  isDestroyed(): boolean;
}

/** Entries that the host itself labels and carries out. */
export type MenuRole =
  | "close"
  | "quit"
  | "undo"
  | "redo"
  | "cut"
  | "copy"
  | "paste"
  | "selectAll"
  | "reload"
  | "forceReload"
  | "toggleDevTools"
  | "resetZoom"
  | "zoomIn"
  | "zoomOut"
  | "togglefullscreen"
  | "minimize"
  | "zoom"
  | "front";

export type MenuItem =
  { label: string; click(): void } | { role: MenuRole; accelerator?: string } | { type: "separator" };

export interface Menu {
  label: string;
  submenu: MenuItem[];
}
