/** The browser host's script. It runs in the page before the page's own code. */
import { bridgeTable } from "#shared/bridge/table.ts";
import { editions, toFlavor } from "#shared/editions.ts";
import { handleClearData } from "../../bridge/clearData.ts";
import { exposeBridge } from "../../bridge/exposeBridge.ts";
import { createSubscriptions, type Transport } from "../../bridge/transport.ts";
import { splashMarkup } from "../../splash.ts";
import { type PageCalls, START_DATA_ID, type StartData } from "../protocol.ts";
import { connect } from "./connection.ts";
import { showDisconnected, showMessageBox, showSaveDialog } from "./dialogs.ts";
import { element, layer, mountLayer } from "./layer.ts";
import { drawMenuBar } from "./menuBar.ts";
import { notify, withdrawNotice } from "./notices.ts";
import { print } from "./print.ts";

const {
  envVars,
  menus,
  splash: showsSplash,
}: StartData = JSON.parse(document.getElementById(START_DATA_ID)?.textContent ?? "");
const flavor = toFlavor(envVars.flavor);
const splash = element("div", { innerHTML: splashMarkup(flavor, `/icons/${flavor}/logo.svg`) });
const subscriptions = createSubscriptions();
let asksBeforeClosing = matchMedia("(display-mode: standalone)").matches;

/** Once the data is cleared or the back end is gone, nothing can be saved, so no screen may hold the page back. */
let mustUnload = false;
addEventListener("beforeunload", (event) => {
  if (mustUnload) event.stopImmediatePropagation();
});

const pageCalls: PageCalls = {
  publish: ({ channel, payload }) => subscriptions.publish(channel, payload),
  endSplash: () => splash.remove(),
  reload() {
    mustUnload = true;
    location.reload();
  },
  // biome-ignore lint/security/noGlobalEval: running the back end's script is this call's job
  evaluate: (script) => globalThis.eval(script),
  openLink: (url) => void open(url, "_blank", "noopener"),
  notify,
  withdrawNotice,
  showMessageBox,
  showSaveDialog,
  print,
};

const host = connect(pageCalls, (replaced) => {
  mustUnload = true;
  splash.remove();
  showDisconnected(editions[flavor].title, replaced);
});

const transport: Transport = {
  request: (channel, argument) => host.call("request", { channel, argument }),
  subscribe: subscriptions.subscribe,
};

/** The window's own close button cannot be held back for our question, so the browser asks its own. */
function guardWindowClose(): void {
  navigation.addEventListener("navigate", ({ navigationType }) => {
    if (navigationType === "reload") asksBeforeClosing = false;
  });
  addEventListener("beforeunload", (event) => {
    if (asksBeforeClosing) event.preventDefault();
  });
}

exposeBridge(bridgeTable, envVars, transport);
handleClearData(transport);
if (asksBeforeClosing) guardWindowClose();
if (showsSplash) layer.append(splash);
drawMenuBar(menus, host);
mountLayer();
// A failure here is a lost connection, which has its own message.
addEventListener("DOMContentLoaded", () => host.call("ready").catch(() => {}));
