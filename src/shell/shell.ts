import type { DownloadProgress, EventChannel, EventPayload } from "#shared/bridge/events.ts";

/** What the back end needs of the desktop. Each host implements it; the back end never learns which one it runs in. */
export interface Shell {
  /** The per-user data folder. */
  readonly dataDir: string;
  readonly downloadsDir: string;
  readonly version: string;
  readonly isPackaged: boolean;
  readonly secrets: Secrets;
  readonly updater: Updater;
  /** Sends an event to the main window's page, if there is one. */
  send<C extends EventChannel>(channel: C, ...payload: EventPayload<C>): void;
  notify(notice: DesktopNotice): void;
  /** Brings the main window to the front, making a new one when none is left. */
  activate(): void;
  /** Loads the main window's page afresh. */
  reloadPage(): void;
  /** Runs a script in the main window's page and answers its value. Fails when there is no page. */
  runInPage(script: string): Promise<unknown>;
  /** Answers the index of the pressed button. */
  showMessageBox(box: MessageBox): Promise<number>;
  /** Answers the chosen path, or null when the user cancels. */
  showSaveDialog(dialog: SaveDialog): Promise<string | null>;
  openExternal(url: string): Promise<void>;
  getPrinters(): Promise<Printer[]>;
  /** Prints a whole document from a hidden window that runs no script. Fails only when the document cannot be loaded. */
  printPage(html: string, options: PrintOptions): Promise<PrintOutcome>;
}

/** Protects secrets at rest. Sealed text can be opened only by this user on this machine. */
export interface Secrets {
  seal(text: string): string;
  open(sealed: string): string;
}

export interface DesktopNotice {
  title: string;
  body: string;
  /**
   * The user cannot go on without it. So it stands in the page for so long, and is not left to the system's
   * notifications, which may be switched off.
   */
  mustBeSeenMs?: number;
  /** In the page, a click has this take the place of the body. */
  hiddenBody?: string;
  onClick?: () => unknown;
  /** The system could not show it. */
  onFailure?: (error: unknown) => void;
  /** Withdraws the notice. */
  signal?: AbortSignal;
}

export interface MessageBox {
  type: "info" | "question" | "warning";
  title: string;
  message: string;
  buttons: string[];
  defaultId?: number;
  /** The answer when the box is dismissed without a button. */
  cancelId: number;
}

export interface SaveDialog {
  title: string;
  defaultPath: string;
  filters: { name: string; extensions: string[] }[];
}

export interface Printer {
  name: string;
  displayName: string;
  isDefault: boolean;
}

export interface PrintOptions {
  /** Print without the system's dialog, where the host can. */
  silent: boolean;
  printBackground: boolean;
  deviceName?: string;
  /** In percent. */
  scaleFactor?: number;
  /** In micrometres; such a page has no margins. Without it the document's own page rule applies. */
  pageSize?: { width: number; height: number };
  dpi?: { horizontal: number; vertical: number };
  /** How long the loaded document is left to settle before it is printed. */
  settleMs?: number;
}

export interface PrintOutcome {
  /** The document was handed over without a known failure. It is no proof of paper: never tell the user "printed". */
  success: boolean;
  failureReason: string | null;
}

export interface Release {
  version?: string | null;
  releaseName?: string | null;
  releaseDate?: string | null;
}

export interface Updater {
  /** Answers the newer release that the feed offers, or null. */
  check(feed: { url: string; channel: string }): Promise<Release | null>;
  /** Downloads the release that the last check found. */
  download(onProgress: (progress: DownloadProgress) => void): Promise<Release>;
  /** Breaks off a check or a download, so that the next one does not wait for it. */
  cancel(): void;
  /** Quits the program and installs the download. */
  install(): Promise<void>;
}
