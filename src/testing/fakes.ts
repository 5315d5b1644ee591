/*
 * Stands in for the desktop shell and the logger, keeping in memory what the code under test hands
 * to them. Events, notices and log lines are appended to plain arrays in the order of the calls,
 * and a test reads those arrays directly. Nothing clears them, so each test needs a fake of its
 * own.
 */
import { join } from "node:path";
import type { Logger } from "#backend/logging/logger.ts";
import { errorMessage } from "#shared/errors.ts";
import type { DesktopNotice, Shell } from "#shell/shell.ts";

export interface FakeShell extends Shell {
  /** The events sent to the page, oldest first. */
  sent: { channel: string; payload: unknown }[];
  notices: DesktopNotice[];
}

/** A desktop whose user cancels every question. A test replaces the members that it is about. */
export function createFakeShell(dataDir: string): FakeShell {
  const shell: FakeShell = {
    dataDir,
    version: "1.0.0",
    isPackaged: false,
    sent: [],
    notices: [],
    downloadsDir: join(dataDir, "downloads"),
    updater: { check: async () => null, download: async () => ({}), cancel() {}, install: async () => {} },
    activate() {},
    reloadPage() {},
    // Rejects instead of answering, so code that needs an open page fails here unless the test
    // replaces this member.
    runInPage: () => Promise.reject(new Error("No page is open")),
    showMessageBox: async ({ cancelId }) => cancelId,
    showSaveDialog: async () => null,
    openExternal: async () => {},
    getPrinters: async () => [],
    printPage: async () => ({ success: true, failureReason: null }),
    secrets: {
      // A reversible encoding that keeps no secret: "ab" becomes "sealed:6162", and `open` turns
      // it back. Text without the prefix throws.
      seal: (text) => `sealed:${Buffer.from(text).toString("hex")}`,
      open(sealed) {
        if (!sealed.startsWith("sealed:")) throw new Error("The text was not sealed here");
        return Buffer.from(sealed.slice("sealed:".length), "hex").toString();
      },
    },
    send: (channel, ...[payload]) => void shell.sent.push({ channel, payload }),
    notify: (notice) => void shell.notices.push(notice),
  };
  return shell;
}

export interface RecordingLogger extends Logger {
  /** What was logged, by level. An error's text follows its message after a blank. */
  lines: Record<"info" | "warn" | "error", string[]>;
}

export function createRecordingLogger(): RecordingLogger {
  const lines: RecordingLogger["lines"] = { info: [], warn: [], error: [] };
  return {
    lines,
    add() {},
    info: (message) => void lines.info.push(message),
    warn: (message) => void lines.warn.push(message),
    // Only an undefined error is left out; null would still be passed to `errorMessage`.
    error: (message, error) =>
      void lines.error.push(error === undefined ? message : `${message} ${errorMessage(error)}`),
  };
}
