/*
 * Runs the bridge builder in a separate global object and checks what a page would find there.
 * Calls through the exposed members land in a mocked request and events go in through publish, so
 * both directions are seen without a real host.
 */
import { runInNewContext } from "node:vm";
import { expect, test, vi } from "vitest";
import { bridgeTable } from "#shared/bridge/table.ts";
import { exposeBridge } from "./exposeBridge.ts";
import { createSubscriptions } from "./transport.ts";

/** From the function's source alone, as Electron does it. */
function openPage() {
  const { subscribe, publish } = createSubscriptions();
  const request = vi.fn(async (channel: string) => {
    if (channel === "update-app") throw new Error("Refused");
    return "answer";
  });
  // Any reference to this module's scope would throw in the new context. The target falls back to
  // that context's own global object, which the script then returns as the page.
  const page = runInNewContext(`(${exposeBridge})(...args); globalThis`, {
    args: [bridgeTable, { flavor: "zentrova" }, { request, subscribe }],
  });
  return { page, request, publish };
}

test("members forward one argument or none, and a message never fails", async () => {
  const { page, request } = openPage();
  expect(await page.api.getProductById(5, "extra")).toBe("answer");
  await page.api.hasCurrentTenant("dropped");
  expect(page.config.updateApp()).toBeUndefined();
  expect(request.mock.calls).toEqual([
    ["get-product-by-id", 5],
    ["has-current-tenant", undefined],
    ["update-app", undefined],
  ]);
  expect(Reflect.set(page.api, "getProductById", null)).toBe(false);
});

test("ending a subscription leaves the others alone", () => {
  const { page, publish } = openPage();
  const heard = vi.fn();
  const remove = page.syncStatus.onStatus(heard);
  page.syncStatus.onStatus(heard);
  page.api.onImportVoucherStatus(heard);
  page.api.onImportPartyStatus(heard);
  remove();
  page.api.offImportVoucherStatus(heard);
  page.api.offImportPartyStatus(() => {});

  // The callback was subscribed to sync-status twice and one subscription ended, so it hears that
  // channel once.
  for (const channel of ["sync-status", "import-voucher-status", "import-party-status"]) publish(channel, channel);
  expect(heard.mock.calls).toEqual([["sync-status"], ["import-party-status"]]);
});
