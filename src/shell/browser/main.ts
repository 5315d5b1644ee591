/*
 * Starts the program with the browser as its host: it loads the settings, creates the host and
 * boots the back end with it. A boot that yields no address is reported as a program already
 * running.
 */
import { findPackageJSON } from "node:module";
import { dirname, join } from "node:path";
import { boot } from "#backend/main.ts";
import { loadSettings } from "#backend/settings.ts";
import { editions } from "#shared/editions.ts";
import { startEmbeddedServer } from "../embeddedServer.ts";
import { createBrowserHost } from "./browserHost.ts";
import { appDataFolder } from "./system.ts";

const appDir = dirname(String(findPackageJSON(import.meta.url)));
const settings = loadSettings({ appDir, envDir: process.cwd(), appDataDir: appDataFolder() });
const host = createBrowserHost(settings, join(appDir, "dist"));
// Hooked up before the boot, so that a signal during startup also goes through quit.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, host.quit);

const apiUrl = await boot(host, settings, startEmbeddedServer);
if (apiUrl) console.log(`Server ${apiUrl}\nOpen ${host.pageAddress()}`);
else console.log(`${editions[settings.flavor].title} is already running.`);
