import { app, dialog } from "electron";
import { boot } from "#backend/main.ts";
import { loadSettings } from "#backend/settings.ts";
import { appIdOf, editions } from "#shared/editions.ts";
import { errorMessage } from "#shared/errors.ts";
import { startEmbeddedServer } from "../embeddedServer.ts";
import { createElectronHost } from "./electronHost.ts";

const settings = loadSettings({
  appDir: app.getAppPath(),
  envDir: app.isPackaged ? process.resourcesPath : process.cwd(),
  appDataDir: app.getPath("appData"),
});
const { title } = editions[settings.flavor];

app.setPath("userData", settings.dataDir);
if (process.platform === "win32") app.setAppUserModelId(appIdOf(settings.flavor));

// Not awaited: Electron becomes ready only after this module has run to its end.
boot(createElectronHost(settings), settings, startEmbeddedServer).catch(async (error) => {
  // Linux shows no box before that.
  await app.whenReady();
  dialog.showErrorBox(`${title} could not start`, errorMessage(error));
  app.exit(1);
});
