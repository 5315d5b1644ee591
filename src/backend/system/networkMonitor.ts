/*
 * Keeps a command of the operating system running and calls `onChange` for those output lines that
 * report a network change. One function runs a single child and reports its failure once; the
 * other answers a failure with a timer and then a new child. The stop action reaches whichever of
 * the two exists at the time, the waiting timer or the running child.
 */
import { createInterface } from "node:readline";
import type { ProcessStarter } from "./processes.ts";

const FIRST_RESTART_MS = 1000;
const LONGEST_RESTART_MS = 30_000;

/**
 * The handlers only set an event and the loop writes the line, so changes that come before the
 * loop wakes merge into one. The flush sends each line at once instead of leaving it in a buffer.
 */
const WINDOWS_SCRIPT = `
$ErrorActionPreference = 'Stop'
Add-Type -TypeDefinition @'
using System;
using System.Net.NetworkInformation;
using System.Threading;
public static class NetworkEvents {
  public static void Run() {
    using (var changed = new AutoResetEvent(false)) {
      NetworkAddressChangedEventHandler onAddress = (sender, args) => changed.Set();
      NetworkAvailabilityChangedEventHandler onAvailability = (sender, args) => changed.Set();
      NetworkChange.NetworkAddressChanged += onAddress;
      NetworkChange.NetworkAvailabilityChanged += onAvailability;
      try {
        while (changed.WaitOne()) {
          Console.Out.WriteLine("network-changed");
          Console.Out.Flush();
        }
      } finally {
        NetworkChange.NetworkAddressChanged -= onAddress;
        NetworkChange.NetworkAvailabilityChanged -= onAvailability;
      }
    }
  }
}
'@
[NetworkEvents]::Run()
`;

interface Listener {
  command: string;
  args: string[];
  input?: string;
  /**
   * Gets the line already trimmed, so a blank line arrives as an empty string and a Windows line
   * ending does not disturb a comparison.
   */
  isChange(line: string): boolean;
}

/**
 * A platform without an entry starts no command and is not retried; its stop action does nothing.
 */
const listeners: Partial<Record<NodeJS.Platform, Listener>> = {
  linux: { command: "nmcli", args: ["--colors", "no", "monitor"], isChange: (line) => line !== "" },
  win32: {
    command: "powershell.exe",
    args: [
      "-NoLogo",
      "-NoProfile",
      "-NonInteractive",
      "-EncodedCommand",
      Buffer.from(WINDOWS_SCRIPT, "utf16le").toString("base64"),
    ],
    isChange: (line) => line === "network-changed",
  },
  darwin: {
    command: "/usr/sbin/scutil",
    args: [],
    input: "open\nn.add State:/Network/.* pattern\nn.watch\n",
    isChange: (line) => line.includes("notification callback"),
  },
};

interface MonitorOptions {
  processes: ProcessStarter;
  onChange(): void;
}

function listenForNetworkChanges({ processes, onChange }: MonitorOptions, onFailure: () => void): () => void {
  const listener = listeners[processes.platform];
  if (!listener) return () => {};

  const child = processes.spawn(listener.command, listener.args, { LC_ALL: "C" });
  const lines = createInterface({ input: child.stdout });
  let ended = false;

  function stop(): void {
    if (ended) return;
    // Set before the kill, because the exit that follows would otherwise count as a failure and
    // bring a restart.
    ended = true;
    lines.close();
    child.kill();
  }

  function fail(): void {
    // An error, an exit and a broken input can all come from one child; the first ends it and the
    // others are ignored.
    if (ended) return;
    stop();
    onFailure();
  }

  lines.on("line", (line) => {
    // `close` does not hold back lines that were read already, so `ended` is checked too.
    if (!ended && listener.isChange(line.trim())) onChange();
  });
  // Error output that nobody reads would fill the pipe and block the child, so it is discarded.
  child.stderr.resume();
  child.on("error", fail).on("exit", fail);
  // Writing to a child that is gone raises an error on its input, which would end the program if
  // nothing listened for it.
  child.stdin.on("error", fail);
  if (listener.input) child.stdin.write(listener.input);
  return stop;
}

/** Lets the operating system report network changes, restarting its listener ever more slowly. Returns the stop action. */
export function startNetworkChangeMonitor(options: MonitorOptions): () => void {
  let delay = FIRST_RESTART_MS;
  let timer: NodeJS.Timeout | undefined;
  let stopListener = () => {};

  function restart(): void {
    // `unref` keeps a waiting restart from holding the program open.
    timer = setTimeout(start, delay).unref();
    // The waits are 1, 2, 4, 8, 16 and then 30 s. The delay belongs to the monitor and not to a
    // child, so it never shrinks again.
    delay = Math.min(delay * 2, LONGEST_RESTART_MS);
  }

  function start(): void {
    try {
      // A command that cannot even be started may throw here, which is treated like a later
      // failure.
      stopListener = listenForNetworkChanges(options, restart);
    } catch {
      restart();
    }
  }

  start();
  return () => {
    clearTimeout(timer);
    stopListener();
  };
}
