/*
 * Brings the program up inside a host and ties its parts to the host's life. `boot` opens the log,
 * takes the single-instance lock, finds or starts a server, builds the backend on that address and
 * only then starts the host with a dispatcher over the backend. Windows come last, as their
 * manager needs both the backend and the server's `trouble`.
 */
import type { Host } from "#shell/host.ts";
import type { Shell } from "#shell/shell.ts";
import { closeBackend, createBackend } from "./createBackend.ts";
import { createDispatcher } from "./dispatcher.ts";
import type { Logger } from "./logging/logger.ts";
import { initializeLogger } from "./logging/logger.ts";
import { addCollectorSink, addRemoteTransport } from "./session/remoteLogSinks.ts";
import type { Settings } from "./settings.ts";
import { trustSystemCertificates } from "./system/certificates.ts";
import { startNetworkChangeMonitor } from "./system/networkMonitor.ts";
import { updateChannel } from "./updates/updateManager.ts";
import { createWindowManager, type WindowManager } from "./window/windowManager.ts";

/** Supplies the server of a terminal whose settings name none. `trouble` tells why it is not running. */
type StartServer = (
  shell: Shell,
  settings: Settings,
) => Promise<{ url: string; trouble(): string | undefined; close(): Promise<void> }>;

/**
 * The host's versions are spread last, so a key among them replaces a fact of the same name.
 */
function bootLine(host: Host, settings: Settings): string {
  const facts = {
    name: settings.name,
    version: host.version,
    packageVersion: settings.version,
    flavor: settings.flavor,
    track: settings.track,
    channel: updateChannel(settings),
    packaged: host.isPackaged,
    platform: process.platform,
    arch: process.arch,
    ...host.versions,
  };
  return `[boot] ${Object.entries(facts)
    .map(([key, value]) => `${key}=${value}`)
    .join(", ")}`;
}

function logStrayFailures(logger: Logger): void {
  // With a listener here, Node logs an unhandled rejection through it and no longer ends the
  // process for it.
  process.on("unhandledRejection", (reason) => logger.error("[boot] Unhandled rejection:", reason));
  // The monitor event only observes: the exception still takes its usual course, which by default
  // ends the process.
  process.on("uncaughtExceptionMonitor", (error) => logger.error("[boot] Uncaught exception:", error));
}

async function findServer(host: Host, settings: Settings, startServer: StartServer) {
  const { apiUrl, myAccAppUrl } = settings;
  if (apiUrl) {
    trustSystemCertificates(apiUrl);
    return { apiUrl, myAccAppUrl, trouble: () => undefined, close: async () => {} };
  }
  const { url, ...server } = await startServer(host, settings);
  // The url must end in a slash for this to work: one ending in `/app/` gives `/app/account/`.
  return { apiUrl: url, myAccAppUrl: myAccAppUrl ?? `${url}account/`, ...server };
}

/** Starts the program in a host. Answers the server's address, or null when the program is already running. */
export async function boot(host: Host, settings: Settings, startServer: StartServer): Promise<string | null> {
  const { flavor, track, pageUrl, updateFeedUrl, logCollectorUrl } = settings;
  const logger = initializeLogger(host.dataDir, Boolean(pageUrl));
  if (logCollectorUrl) addCollectorSink(logger, host.dataDir, logCollectorUrl);
  logger.info(bootLine(host, settings));

  // Declared ahead of the lock because the callback reads it later. A focus request that comes
  // before the windows exist does nothing.
  let windows: WindowManager | undefined;
  if (!host.requestSingleInstanceLock(() => windows?.focus())) {
    host.quit();
    return null;
  }
  logStrayFailures(logger);

  const { apiUrl, myAccAppUrl, trouble, close: closeServer } = await findServer(host, settings, startServer);
  const backend = createBackend({ shell: host, config: { flavor, track, apiUrl, updateFeedUrl }, logger });
  // Both listeners are attached before the host starts, so events raised by its first requests
  // find them.
  backend.events.on("serverReached", (credentials) => addRemoteTransport(backend, credentials));
  backend.events.on("signedIn", () => host.keepPageAddress?.());
  await host.start({ dispatch: createDispatcher(backend), envVars: { apiUrl, pageUrl, myAccAppUrl, flavor } });

  const stopMonitor = startNetworkChangeMonitor({
    processes: backend.processes,
    onChange: () => host.send("network-changed"),
  });
  // The backend closes before the server it talks to, and each close is awaited.
  host.onWillQuit(async () => {
    stopMonitor();
    await closeBackend(backend);
    await closeServer();
  });

  windows = createWindowManager(host, backend, trouble);
  host.onActivate(windows.activate);
  windows.createWindow();
  return apiUrl;
}
