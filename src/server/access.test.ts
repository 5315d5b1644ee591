import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { OWNER_PHONE, startTestServer, type TestClient, type TestServer } from "#testing/server.ts";
import { terminalCode } from "./terminals/terminals.ts";

let server: TestServer;
beforeEach(async () => {
  server = await startTestServer();
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

async function settingsOf(client: TestClient) {
  const { data } = await client.call<{ data: { key: string; value: unknown }[] }>("GET setting");
  return Object.fromEntries(data.map(({ key, value }) => [key, value]));
}

describe("sign-in", () => {
  const phone = "9000011111";
  const ask = () => server.anonymous.request("POST auth/login", { phone });
  const verify = async (otp = server.codeFor(phone)) =>
    (await server.anonymous.request("POST auth/verify-otp", { phone, otp })).status;

  test("a code works once, expires, and dies after five wrong tries", async () => {
    await ask();
    expect([await verify(), await verify()]).toEqual([200, 422]);

    await ask();
    for (let tries = 0; tries < 5; tries++) await verify("wrong");
    expect(await verify()).toBe(422);

    await ask();
    vi.setSystemTime(Date.now() + 6 * 60_000);
    expect(await verify()).toBe(422);
  });

  test("codes cannot be asked for without end", async () => {
    for (let requests = 0; requests < 10; requests++) await ask();
    expect(await ask()).toMatchObject({ status: 429, body: { type: "auth.throttled" } });
  });

  test("a token survives a restart, stands in no file, and ends with the sign-out", async () => {
    const file = (name: string) => readFileSync(join(server.dataDir, name), "latin1");
    const accountFiles = readdirSync(server.dataDir).filter((name) => name.startsWith("accounts"));
    expect(accountFiles.map(file).join()).toContain(OWNER_PHONE);
    expect(accountFiles.map(file).join()).not.toContain(server.owner.token);

    await server.stop();
    await server.resume();
    await server.owner.call("POST auth/logout");
    expect(await server.owner.request("GET setting")).toEqual({
      status: 401,
      body: { message: "Please log in again.", type: "auth.invalid" },
    });
  });
});

test("a request is checked for its business, its terminal and its rights", async () => {
  const stranger = (await server.createBusiness({}, "9111111111")).owner;
  const clerk = await server.addUser(["voucher"]);
  const terminal = await server.installTerminal();
  const rename = { businessData: [{ key: "business_name", value: "Mine" }] };

  const answers = await Promise.all([
    stranger.request("GET setting", undefined, { "X-Tenant": String(server.tenantId) }),
    stranger.request(`GET authentication/get-tenants/${server.owner.user.id}`),
    stranger.request("POST logs/report-issue", { tenant_id: server.tenantId, issue: "Hello" }),
    clerk.request("PUT update-business-setting", rename),
    clerk.request("POST auth/logout-device", [{ id: terminal.terminalId }]),
    clerk.request("GET setting", undefined, { "X-Terminal-Number": String(terminal.terminalId) }),
    clerk.request("GET setting"),
  ]);
  expect(answers.map(({ status }) => status)).toEqual([403, 403, 403, 403, 403, 401, 200]);

  server.withAccounts((accounts) => accounts.run("UPDATE memberships SET is_active = 0 WHERE role = 'staff'"));
  expect((await clerk.request("POST tenants/init-install", { device_id: "d" })).body.type).toBe("auth.deactive");
  expect(await clerk.call(`GET tenant-users/get-user-status/${clerk.user.phone}`)).toEqual({ active_status: 0 });
});

test("the page may call the server, a web site may not", async () => {
  const allowed = async (origin: string) => {
    const headers = { Origin: origin, "Access-Control-Request-Method": "PUT" };
    const answer = await fetch(`${server.url}setting`, { method: "OPTIONS", headers });
    return answer.headers.get("Access-Control-Allow-Origin") === origin;
  };
  expect([await allowed("http://127.0.0.1:5173"), await allowed("https://localhost.example")]).toEqual([true, false]);
});

describe("terminals", () => {
  const install = (device_id: string) => server.owner.call("POST tenants/init-install", { device_id });

  test("a device keeps its number, 100 is skipped, and no two codes are alike", async () => {
    expect(await install("a")).toMatchObject({ terminal_id: 1, acl: { role: { name: "owner" } } });
    server.withAccounts((accounts) => accounts.run("UPDATE terminals SET id = 99"));
    expect([(await install("b")).terminal_id, (await install("a")).terminal_id]).toEqual([101, 99]);

    const codes = new Set(Array.from({ length: 1023 }, (_, index) => terminalCode(index + 1)));
    expect([...codes].filter((code) => code.length === 2)).toHaveLength(1023);
  });

  test("a device signed out from afar can learn of it, and nothing else", async () => {
    const lost = await server.installTerminal();
    await server.owner.call("POST auth/logout-device", [{ id: lost.terminalId }]);

    expect(await lost.call(`GET terminals/user/${lost.user.id}`)).toMatchObject({ terminal: [{ is_open: 0 }] });
    const withoutTerminal = { Authorization: `Bearer ${lost.token}`, "X-Tenant": String(server.tenantId) };
    expect(await server.anonymous.request("GET setting", undefined, withoutTerminal)).toMatchObject({ status: 401 });
  });

  test("sequences come back as they were backed up", async () => {
    const terminal = await server.installTerminal();
    const document_sequence = [{ resource_name: "sales_invoice", sequence: 12 }];
    await terminal.call(`PUT terminals/update-resources/${terminal.user.id}`, { sequence: [], document_sequence });
    expect(await terminal.call(`GET terminals/resources/${terminal.terminalId}`)).toMatchObject({ document_sequence });
  });
});

test("settings start from the form, and an update is stored whole or not at all", async () => {
  const { owner } = await server.createBusiness({ state: undefined, gstin: "29ABCDE1234F1Z5" });
  expect(await settingsOf(owner)).toMatchObject({ place_of_supply: 29, gst_enable: "1", currency: "₹" });

  const businessData = [
    { key: "business_name", value: "Kaveri Traders" },
    { key: "units", value: ["KGS"], is_json: true },
    { key: "reward_point", value: "10" },
    { key: "rp_per_ruppee", value: "5" },
  ];
  const refused = await owner.request("PUT update-business-setting", { businessData: [...businessData, { key: "" }] });
  expect(refused).toMatchObject({ status: 422, body: { type: "validation" } });
  expect((await settingsOf(owner)).business_name).toBe("Kaveri Stores");

  await owner.call("PUT update-business-setting", { businessData });
  expect(await settingsOf(owner)).toMatchObject({ units: '["KGS"]', rp_exchange_rate: 0.5 });
  expect(await owner.call(`GET authentication/get-tenants/${owner.user.id}`)).toMatchObject({
    tenants: [{ business_name: "Kaveri Stores" }, { business_name: "Kaveri Traders" }],
  });
});
