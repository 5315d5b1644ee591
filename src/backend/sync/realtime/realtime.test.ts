/*
 * Checks the pure parsing functions of the realtime connection: which socket settings make a
 * usable endpoint, where channels are authorised, and which events are read or dropped. Nothing is
 * mocked, since none of these functions needs a database or a network.
 */
import { expect, test } from "vitest";
import { parseBusinessNotification, parseNotification } from "./notifications.ts";
import { resolveAuthEndpoint, resolveSocketEndpoint } from "./socketSettings.ts";

// Each row overrides some of the valid settings in the test body, and null marks a setting that
// must be refused. The port 123456 fails for having six digits.
test.each([
  [{ scheme: "WSS:" }, { key: "k", host: "socket.example", port: 443, isEncrypted: true }],
  [{ scheme: "http" }, { key: "k", host: "socket.example", port: 443, isEncrypted: false }],
  [{ scheme: "ftp" }, null],
  [{ host: "0.0.0.0" }, null],
  [{ port: 123456 }, null],
  [{ key: "" }, null],
])("socket settings with %j", (fields, endpoint) => {
  const settings = { key: "k", host: " socket.example ", port: "443", scheme: "https", ...fields };
  expect(resolveSocketEndpoint(settings)).toEqual(endpoint);
});

test("channels are authorised at the server's root", () => {
  // The set folds equal results together, so the test passes only if all three spellings give the
  // same address.
  const addresses = ["https://x.example/api/", "https://x.example/api", "https://x.example/"].map(resolveAuthEndpoint);
  expect(new Set(addresses)).toEqual(new Set(["https://x.example/broadcasting/auth"]));
});

test.each([
  ['{"type":"auth.logout"}', { type: "auth.logout" }],
  [
    { tenant_id: "4", resources: "party, voucher,", ids: [1] },
    { resources: ["party", "voucher"], ids: ["1"] },
  ],
  [
    { type: "import.complete", ids: [1], success_count: "2" },
    { ids: [], success_count: 2 },
  ],
])("the business's event %j is read", (data, notification) => {
  expect(parseNotification(data, 4, "sync.changed")).toMatchObject(notification);
});

test("events for someone else are dropped", () => {
  // The text "{" is not valid JSON, so it must give null although the event name alone would be an
  // accepted type.
  for (const data of [{ tenant_id: 5 }, { type: "other" }, "{"]) {
    expect(parseNotification(data, 4, "sync.changed")).toBeNull();
  }
  const receiver = { tenant_id: 4, terminal_id: 2, userId: 9 };
  const event = { type: "low_stock", tenant_id: "4", target_user_id: 9, origin_terminal: 3 };
  expect(parseBusinessNotification(JSON.stringify(event), receiver)).toEqual(event);
  // Each override breaks one condition of an event that was just accepted. The origin "2" is text
  // while the terminal is the number 2, and they must still match.
  for (const fields of [{ tenant_id: undefined }, { target_user_id: 8 }, { origin_terminal: "2" }]) {
    expect(parseBusinessNotification({ ...event, ...fields }, receiver)).toBeNull();
  }
});
