/*
 * Connects the page to the main process from inside the window. Events arrive as JSON text and are
 * published to subscribers, requests leave as JSON text through `transport`, and notices are drawn
 * or withdrawn directly. The subscriptions and the transport are built first, since the bridge
 * exposed at the end relies on them.
 */
import { contextBridge, ipcRenderer } from "electron";
import { bridgeTable } from "#shared/bridge/table.ts";
import { handleClearData } from "../bridge/clearData.ts";
import { exposeBridge } from "../bridge/exposeBridge.ts";
import { createSubscriptions, type Transport, unwrap } from "../bridge/transport.ts";
import { attachLayer } from "../browser/page/layer.ts";
import { notify, withdrawNotice } from "../browser/page/notices.ts";
import type { PageNotice } from "../browser/protocol.ts";
import { ENV_VARS_ARGUMENT, EVENT_CHANNEL, NOTICE_CHANNEL, REQUEST_CHANNEL } from "./channels.ts";

const subscriptions = createSubscriptions();
ipcRenderer.on(EVENT_CHANNEL, (_, text: string) => {
  const { channel, payload } = JSON.parse(text);
  subscriptions.publish(channel, payload);
});

ipcRenderer.on(NOTICE_CHANNEL, (_, notice: PageNotice | string) => {
  // A bare string is the id of a notice to withdraw.
  if (typeof notice === "string") return withdrawNotice(notice);
  attachLayer();
  void notify(notice);
});

const transport: Transport = {
  request: async (channel, argument) =>
    unwrap(JSON.parse(await ipcRenderer.invoke(REQUEST_CHANNEL, JSON.stringify({ channel, argument })))),
  subscribe: subscriptions.subscribe,
};

const envArgument = process.argv.find((argument) => argument.startsWith(ENV_VARS_ARGUMENT)) ?? "";
/**
 * Reverses the encoding done when the window was created: `%7B%22A%22%3A1%7D` becomes `{"A":1}`.
 * The escaping keeps quotes and spaces out of the argument.
 */
const envVars = JSON.parse(decodeURIComponent(envArgument.slice(ENV_VARS_ARGUMENT.length)));

// Built in the page's own world, where a callback keeps the identity by which it is unsubscribed.
contextBridge.executeInMainWorld({ func: exposeBridge, args: [bridgeTable, envVars, transport] });
handleClearData(transport);
