import { spawn } from "node:child_process";
import type { Readable, Writable } from "node:stream";

export interface AppWindow {
  focus(): Promise<void>;
  close(): Promise<void>;
  /** Resolves when the browser has ended. */
  closed: Promise<void>;
}

interface Answers {
  "Target.getTargets": { targetInfos: { type: string; targetId: string }[] };
  "Target.setDiscoverTargets": unknown;
  "Target.activateTarget": unknown;
  "Browser.close": unknown;
}

/** Speaks the browser's control protocol over its private pipes: JSON messages, each ended by a zero byte. */
function connect(toBrowser: Writable, fromBrowser: Readable, onEvent: (name: string) => void) {
  const waiting = new Map<number, (result: never) => void>();
  let lastId = 0;
  let unfinished = "";

  // A broken pipe means that the browser has ended, which its exit reports.
  for (const pipe of [toBrowser, fromBrowser]) pipe.on("error", () => {});
  fromBrowser.setEncoding("utf8").on("data", (text: string) => {
    const messages = (unfinished + text).split("\0");
    unfinished = messages.pop() ?? "";
    for (const { id, method, result } of messages.map((message) => JSON.parse(message))) {
      if (method) onEvent(method);
      waiting.get(id)?.(result as never);
      waiting.delete(id);
    }
  });

  return <Method extends keyof Answers>(method: Method, params = {}) =>
    new Promise<Answers[Method] | undefined>((resolve) => {
      waiting.set(++lastId, resolve);
      toBrowser.write(`${JSON.stringify({ id: lastId, method, params })}\0`);
    });
}

/** Opens an address as an application window, in a browser process and profile of its own. */
export function openAppWindow(browser: string, profileDir: string, url: string): AppWindow {
  const child = spawn(
    browser,
    [
      `--app=${url}`,
      `--user-data-dir=${profileDir}`,
      "--window-size=1280,780",
      // The browser also ends when these pipes close, so that the window cannot outlive the program.
      "--remote-debugging-pipe",
      "--no-first-run",
      "--no-default-browser-check",
      "--hide-crash-restore-bubble",
      "--disable-background-networking",
      "--disable-component-update",
      "--disable-sync",
      "--disable-features=Translate",
      // The browser refuses to start as root with its sandbox on.
      ...(process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : []),
    ],
    { stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"] },
  );
  const closed = new Promise<void>((resolve) => child.on("exit", () => resolve()).on("error", () => resolve()));

  const command = connect(child.stdio[3] as Writable, child.stdio[4] as Readable, async (event) => {
    // On macOS the browser would stay when its last window has gone.
    if (event === "Target.targetDestroyed" && !(await findPage())) await close();
  });

  async function findPage() {
    return (await command("Target.getTargets"))?.targetInfos.find(({ type }) => type === "page");
  }

  function close(): Promise<void> {
    command("Browser.close");
    return closed;
  }

  command("Target.setDiscoverTargets", { discover: true, filter: [{ type: "page" }] });
  return {
    closed,
    close,
    async focus() {
      const page = await findPage();
      if (page) await command("Target.activateTarget", { targetId: page.targetId });
    },
  };
}
