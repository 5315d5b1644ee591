/*
 * Tests over HTTP who may do what on the server: signing in by code, rights on each listed route,
 * pages of other origins, terminals and settings, and also what happens when a database file is
 * lost. Each test talks to a freshly started server through clients that carry a token and
 * headers, and checks mostly statuses and error types. Some tests reach behind the interface,
 * changing the accounts database directly, moving the clock, or stopping the server to alter its
 * files before it resumes.
 */
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { permissions } from "#shared/permissions.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { listenAs } from "#testing/listening.ts";
import { type Access, routeRights } from "#testing/routeRights.ts";
import {
  createClient,
  OWNER_PHONE,
  saveSettings,
  startTestServer,
  type TestClient,
  type TestServer,
} from "#testing/server.ts";
import { areas } from "./areas.ts";
import type { Row } from "./frame/database.ts";
import { terminalCode } from "./terminals/terminals.ts";

/**
 * Replaced before each test, so the helpers below must read it when called and not keep an earlier
 * one.
 */
let server: TestServer;
beforeEach(async () => {
  server = await startTestServer();
});
afterEach(async () => {
  // Several tests move the clock with `setSystemTime`; left moved, it would carry over into the
  // next test.
  vi.useRealTimers();
  await server.close();
});

/**
 * Turns the rows of key and value into one object, so that a test can name just the settings it
 * cares about.
 */
async function settingsOf(client: TestClient) {
  const { data } = await client.call<{ data: { key: string; value: unknown }[] }>("GET setting");
  return Object.fromEntries(data.map(({ key, value }) => [key, value]));
}

describe("sign-in", () => {
  const phone = "9000011111";
  // Only the last address in the header varies; the tests below expect the server to tell machines
  // apart by it.
  const from = (machine = "127.0.0.1") => ({ "X-Forwarded-For": `127.0.0.1, ${machine}` });
  const ask = (machine?: string) => server.anonymous.request("POST auth/login", { phone }, from(machine));
  // The default code is looked up anew at each call, so `verify()` after a new `ask()` uses the
  // code known at that moment.
  const verify = async (otp = server.codeFor(phone), machine?: string) =>
    (await server.anonymous.request("POST auth/verify-otp", { phone, otp }, from(machine))).status;

  test("a code works once, expires, and dies after five wrong tries", async () => {
    await ask();
    // The two calls run one after the other, because the second element is evaluated only when the
    // first has been awaited.
    expect([await verify(), await verify()]).toEqual([200, 422]);

    await ask();
    // The results of the wrong tries are ignored; what counts is that the right code is refused
    // afterwards.
    for (let tries = 0; tries < 5; tries++) await verify("wrong");
    expect(await verify()).toBe(422);

    await ask();
    // Six minutes later the correct code, not yet tried, is refused because of its age alone.
    vi.setSystemTime(Date.now() + 6 * 60_000);
    expect(await verify()).toBe(422);
  });

  test("codes cannot be asked for without end", async () => {
    for (let requests = 0; requests < 10; requests++) await ask();
    expect(await ask()).toMatchObject({ status: 429, body: { type: "auth.throttled" } });
  });

  test("another machine can neither use a code, nor void it by asking", async () => {
    await ask();
    const code = server.codeFor(phone);
    // Eleven requests go past the limit that the test above sets for one machine, yet the first
    // machine's code still works. So neither the new codes nor the throttling of one machine touch
    // another's code.
    for (let requests = 0; requests < 11; requests++) await ask("192.168.1.66");
    expect([await verify(code, "192.168.1.66"), await verify(code)]).toEqual([422, 200]);
  });

  test("a number bears twenty wrong tries a day from each machine of the shop, and as many from all others", async () => {
    // Each round asks for a new code, because five wrong tries use one up; `guess(machine, 4)`
    // therefore makes 20 wrong tries.
    const guess = async (machine: string, codes: number) => {
      for (let code = 0; code < codes; code++) {
        await ask(machine);
        for (let tries = 0; tries < 5; tries++) await verify("wrong", machine);
      }
    };
    // Asks for a code from each machine without guessing, so looking at the limits adds no wrong
    // tries. The statuses come back in the order of `machines`, with the server's own machine
    // first.
    const answers = async () => {
      const machines = [undefined, "192.168.1.66", "192.168.1.7", "203.0.113.1", "203.0.113.2"];
      return Promise.all(machines.map(async (machine) => (await ask(machine)).status));
    };
    // 4 codes of 5 tries reach the limit of 20 for this shop machine alone, so its neighbour still
    // gets 200.
    await guess("192.168.1.66", 4);
    // 3 codes make 15 wrong tries from outside, which is still below 20.
    await guess("203.0.113.1", 3);
    expect(await answers()).toEqual([200, 429, 200, 200, 200]);
    // 5 more from a second outside address bring the shared count to 20, and both outside
    // addresses are refused, although neither made 20 alone.
    await guess("203.0.113.2", 1);
    expect(await answers()).toEqual([200, 429, 200, 429, 429]);
    // 25 hours later the day's count has lapsed for all five.
    vi.setSystemTime(Date.now() + 25 * 60 * 60_000);
    expect(await answers()).toEqual([200, 200, 200, 200, 200]);
  });

  test("a token survives a restart, stands in no file, and ends with the sign-out", async () => {
    // Latin-1 turns each byte into one character, so plain text can be searched for even in a
    // binary file.
    const file = (name: string) => readFileSync(join(server.dataDir, name), "latin1");
    const accountFiles = readdirSync(server.dataDir).filter((name) => name.startsWith("accounts"));
    // Finding the phone number proves that the search does see stored data; only then does the
    // absence of the token mean anything.
    expect(accountFiles.map(file).join()).toContain(OWNER_PHONE);
    expect(accountFiles.map(file).join()).not.toContain(server.owner.token);

    await server.stop();
    await server.resume();
    // The sign-out is sent with the token issued before the restart, and the request after it
    // shows that the same token has ended.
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
    clerk.request("PUT update-business-setting", rename),
    clerk.request("POST auth/logout-device", [{ id: terminal.terminalId }]),
    clerk.request("GET setting", undefined, { "X-Terminal-Number": String(terminal.terminalId) }),
    clerk.request("GET setting"),
  ]);
  // In the order of the requests: two from the stranger, then the clerk's two without the right,
  // then the clerk naming the terminal installed above, and last the same request with the clerk's
  // own headers, which passes.
  expect(answers.map(({ status }) => status)).toEqual([403, 403, 403, 403, 401, 200]);

  // Written straight into the accounts while the server runs, so the clerk's existing token must
  // meet the change at its next request. A deactivated member may still ask for their own status.
  server.withAccounts((accounts) => accounts.run("UPDATE memberships SET is_active = 0 WHERE role = 'staff'"));
  expect((await clerk.request("POST tenants/init-install", { device_id: "d" })).body.type).toBe("auth.deactive");
  expect(await clerk.call(`GET tenant-users/get-user-status/${clerk.user.phone}`)).toEqual({ active_status: 0 });
});

describe("every route", () => {
  // The list is kept in groups; here they are merged into one map from an address such as "GET
  // setting" to its access.
  const listed = Object.assign({}, ...Object.values(routeRights)) as Record<string, Access>;

  test("stands in the list of rights, src/testing/routeRights.ts", () => {
    // Registered paths begin with a slash and listed ones do not, hence `slice(1)`. The comparison
    // goes both ways: a new route without rights fails, and so does a listed one that no longer
    // exists.
    const registered = areas.flatMap(({ routes }) => routes.map(({ method, path }) => `${method} ${path.slice(1)}`));
    const unlisted = registered.filter((address) => !(address in listed));
    const gone = Object.keys(listed).filter((address) => !registered.includes(address));
    expect({ unlisted, gone }).toEqual({ unlisted: [], gone: [] });
  });

  /** For the routes that check a right only after their body. */
  const requiredFields = { sequence: [], document_sequence: [], code: "guess", business_name: "Mine" };

  /** A request that gets as far as being found incomplete, or its record missing, was let in. */
  async function isLetIn(client: TestClient, address: string, id: number): Promise<boolean> {
    const [method, path = ""] = address.split(" ");
    // Each path parameter, with its pattern in braces if it has one, becomes the id:
    // `terminals/user/:id` turns into `terminals/user/900001`. The tenant header is set last and
    // replaces the client's own, so the owner of another business asks for this one.
    const response = await fetch(server.url + path.replace(/:\w+(\{.*?\})?/g, String(id)), {
      method,
      headers: { ...client.headers, "X-Tenant": String(server.tenantId) },
      body: method === "GET" ? undefined : JSON.stringify({ id, ...requiredFields }),
    });
    const text = await response.text();
    // A crash would otherwise pass as being let in, since only 401, 403 and the staff message
    // count as a refusal.
    expect(response.status, address).not.toBe(500);
    return response.status !== 401 && response.status !== 403 && !text.includes("Staff may not");
  }

  test("lets in those whom the list names, and nobody else", async () => {
    // Each caller comes with a rule that works out from a route's access words whether it should
    // be admitted. Staff with all rights, for example, pass everywhere except where a word
    // reserves the route for others.
    const callers: [name: string, client: TestClient, admitted: (words: string[]) => boolean][] = [
      ["a stranger", server.anonymous, () => false],
      ["another business", (await server.createBusiness({}, "9111111111")).owner, () => false],
      [
        "staff without rights",
        await server.addUser([]),
        (words) => words.includes("member") && !words.includes("notStaff"),
      ],
      [
        "staff with all rights",
        await server.addUser([...permissions]),
        (words) => !words.some((word) => ["owner", "self", "code", "notStaff"].includes(word)),
      ],
    ];
    // One admin for each right shows that a route accepts exactly the rights it names: an admin
    // with one right must be refused where only another is listed.
    for (const right of permissions) {
      const admin = await server.addUser([right], "admin");
      callers.push([`an admin with ${right}`, admin, (words) => words.includes("member") || words.includes(right)]);
    }

    // Mistakes are collected and not thrown at once, so one run names all the routes that are
    // wrong.
    const wrong: string[] = [];
    // A fresh id each time, so that no request meets the record of another.
    let id = 900_000;
    for (const [address, access] of Object.entries(listed)) {
      // The access may be a single word or a list; this makes it a list in both cases.
      const words = [access].flat();
      // A signed-in user is not tried on these: one of them signs out.
      const tried = access === "anyone" || access === "user" ? callers.slice(0, 1) : callers;
      // The callers of one route are tried together. `++id` runs before the first await in each
      // callback, so they still get different ids.
      const verdicts = tried.map(async ([name, client, admitted]) => {
        const expected = access === "anyone" || admitted(words);
        if ((await isLetIn(client, address, ++id)) === expected) return;
        wrong.push(`${address} ${expected ? "refuses" : "lets in"} ${name}`);
      });
      await Promise.all(verdicts);
    }
    expect(wrong).toEqual([]);
  }, 60_000);

  test("asks even the owner for an open terminal, but for the way in and what a lost device may ask", async () => {
    const signIn = await server.signIn();
    // A single word is compared as it stands, while a list of several words joins into a text with
    // commas and so stays among the guarded routes.
    const guarded = Object.keys(listed).filter(
      (address) => !["anyone", "code", "user"].includes(String(listed[address])),
    );
    // The user's own id is sent, so a refusal cannot come from asking about somebody else.
    const verdicts = await Promise.all(guarded.map((address) => isLetIn(signIn, address, signIn.user.id)));
    // The expected routes stand in the order of the list of rights, which `filter` keeps.
    expect(guarded.filter((_, index) => verdicts[index])).toEqual([
      "GET authentication/get-tenants/:id",
      "GET tenant-users/get-user-status/:phone",
      "POST tenants/init-install",
      "GET terminals/user/:id",
    ]);
  });
});

// The rows run in order and build on each other. Repeating the same product is accepted, but a
// changed price or name for a stored record is refused. The trainer may change the subscribable
// product 4 from 900 to 950, yet not turn the stored tea into one.
test("a sale brings its new product, party and category, but changes no stored one", async () => {
  const cashier = await server.installTerminal(await server.addUser(["voucher"]));
  const trainer = await server.installTerminal(await server.addUser(["subscription"]));
  const tea = { id: 1, name: "Tea", sale_price: 50 };
  const pushes = [
    [cashier, "POST catalog/products", tea, 200],
    [cashier, "POST catalog/products", tea, 200],
    [cashier, "POST parties", { id: 2, name: "Asha" }, 200],
    [cashier, "POST category", { id: 3, name: "Drinks" }, 200],
    [cashier, "POST category", { id: 3, name: "Mine" }, 403],
    [cashier, "POST catalog/products", { ...tea, sale_price: 1 }, 403],
    [trainer, "POST subscriptions/product", { ...tea, sale_price: 1, is_subscribable: 1 }, 403],
    [trainer, "POST subscriptions/product", { id: 4, is_subscribable: 1, sale_price: 900 }, 200],
    [trainer, "POST subscriptions/product", { id: 4, is_subscribable: 1, sale_price: 950 }, 200],
    [cashier, "POST category", { id: Number.MAX_SAFE_INTEGER }, 422],
    [cashier, "POST voucher", { id: 5, type: "quote", voucher_items: [{ id: "abc" }] }, 422],
    [cashier, "POST parties", { id: 6, party_addresses: [{ id: Number.MAX_SAFE_INTEGER }] }, 422],
  ] as const;
  for (const [client, address, record, status] of pushes) {
    expect((await client.request(address, record)).status, JSON.stringify(record)).toBe(status);
  }
  // The match also fixes the length of the array: tea still costs 50, and no refused row has left
  // a third product.
  expect((await cashier.call("GET sync/products")).data).toMatchObject([tea, { sale_price: 950 }]);
});

test.each([
  ["http://127.0.0.1:5173", true],
  ["file://", true],
  ["https://localhost.example", false],
  ["null", false],
  ["chrome-extension://abc", false],
])("a page of %s may call the server: %s", async (Origin, isAllowed) => {
  const headers = { Origin, "Access-Control-Request-Method": "PUT" };
  const preflight = await fetch(`${server.url}setting`, { method: "OPTIONS", headers });
  expect(preflight.headers.has("Access-Control-Allow-Origin")).toBe(isAllowed);

  // A browser sends some requests without a preflight, so the refusal must also keep the request
  // from taking effect: no code may be issued for a refused origin.
  await server.anonymous.request("POST auth/login", { phone: "9000011111" }, { Origin });
  expect(server.codeFor("9000011111") !== undefined).toBe(isAllowed);
});

describe("a file of the server's that is lost is named, and none is made up in its place", () => {
  const zeros = Buffer.alloc(20_000);
  // Without `left` the file is removed; otherwise its whole content is replaced.
  const lose = (path: string, left?: Buffer) => (left ? writeFileSync(path, left) : rmSync(path));

  test.each([
    ["missing", undefined],
    ["damaged", Buffer.alloc(0)],
    ["damaged", zeros],
  ])("a business's, which is %s", async (state, left) => {
    const file = join("businesses", `${server.tenantId}.db`);
    // The file is changed only while the server is stopped, so that it meets the loss when it
    // opens the file again.
    await server.stop();
    lose(join(server.dataDir, file), left);
    await server.resume();
    expect(await server.owner.request("GET sync/vouchers")).toMatchObject({
      status: 503,
      body: { type: "storage.missing", message: expect.stringContaining(`${file} is ${state}`) },
    });
    // The server must neither create the missing file nor remove the damaged one, which may still
    // be of use to someone restoring it.
    expect(existsSync(join(server.dataDir, file))).toBe(left !== undefined);
  });

  test("a business's, which breaks while the server runs", async () => {
    const path = join(server.dataDir, "businesses", `${server.tenantId}.db`);
    await server.stop();
    // The first 4096 bytes stay as they were and zeros follow, so a look at the beginning of the
    // file alone finds nothing wrong.
    writeFileSync(path, Buffer.concat([readFileSync(path).subarray(0, 4096), Buffer.alloc(400_000)]));
    await server.resume();
    expect(await server.owner.request("GET sync/vouchers")).toMatchObject({ status: 503 });
  });

  test.each([[undefined], [Buffer.alloc(0)], [zeros]])("the accounts'", async (left) => {
    const path = join(server.dataDir, "accounts.db");
    await server.stop();
    const whole = readFileSync(path);
    lose(path, left);
    // Without its accounts the server does not start at all, whereas a lost business file lets it
    // start and answer 503 for that business.
    await expect(server.resume()).rejects.toThrow("accounts.db");
    // With the file put back the server starts and accepts the old token, so the failed start has
    // left nothing behind that stands in the way.
    writeFileSync(path, whole);
    await server.resume();
    expect((await server.owner.request("GET setting")).status).toBe(200);
  });
});

describe("terminals", () => {
  const install = (device_id: string) => server.owner.call("POST tenants/init-install", { device_id });

  test("a device keeps its number, 100 is skipped, and no two codes are alike", async () => {
    expect(await install("a")).toMatchObject({ terminal_id: 1, acl: { role: { name: "owner" } } });
    // Moving the first terminal to 99 makes 100 the next number in line. The new device gets 101,
    // and the old one is recognised by its device id and keeps 99.
    server.withAccounts((accounts) => accounts.run("UPDATE terminals SET id = 99 WHERE id = 1"));
    expect([(await install("b")).terminal_id, (await install("a")).terminal_id]).toEqual([101, 99]);

    // A set drops duplicates, so 1023 codes of two characters remain only if the numbers 1 to 1023
    // all give different ones.
    const codes = new Set(Array.from({ length: 1023 }, (_, index) => terminalCode(index + 1)));
    expect([...codes].filter((code) => code.length === 2)).toHaveLength(1023);
  });

  test("a device signed out from afar can learn of it, and nothing else", async () => {
    const lost = await server.installTerminal();
    await server.owner.call("POST auth/logout-device", [{ id: lost.terminalId }]);

    // The closed terminal is still let in on this one route, where `is_open: 0` tells it that it
    // was signed out.
    const { terminal } = await lost.call<{ terminal: Row[] }>(`GET terminals/user/${lost.user.id}`);
    expect(terminal.find(({ id }) => id === lost.terminalId)).toMatchObject({ is_open: 0 });
    // Leaving out the terminal number must not help the lost device: its token alone is refused
    // too.
    const withoutTerminal = { Authorization: `Bearer ${lost.token}`, "X-Tenant": String(server.tenantId) };
    expect(await server.anonymous.request("GET setting", undefined, withoutTerminal)).toMatchObject({ status: 401 });
  });

  test("a sign-in without a terminal learns no device's id, and ends when its user enters a business", async () => {
    const till = await server.installTerminal();
    const signIn = await server.signIn();
    // This client has entered no terminal; it only adds the business to the headers of a bare
    // sign-in.
    const waiting = createClient(server.url, { ...signIn.headers, "X-Tenant": String(server.tenantId) });
    // Naming a terminal that exists, be it the till's or the server's own, does not make it the
    // caller's.
    for (const number of [till.terminalId, SERVER_TERMINAL]) {
      const answer = await waiting.request("GET setting", undefined, { "X-Terminal-Number": String(number) });
      expect(answer.body.type).toBe("auth.logout");
    }
    expect(JSON.stringify(await waiting.call(`GET terminals/user/${till.user.id}`))).not.toContain(till.deviceId);

    // Listening starts before the owner claims the till's device, so the empty result shows that
    // the earlier listener is cut off from the change saved after it.
    const heard = await listenAs(till);
    await install(till.deviceId);
    await saveSettings(server, { business_name: "Kaveri Traders" });
    expect(await heard()).toEqual([]);
    for (const client of [waiting, till]) {
      // This route is open to a sign-in without a terminal, so the 401 here means that the session
      // itself has ended.
      expect((await client.request("POST tenants/init-install", { device_id: "phone" })).status).toBe(401);
    }
  });

  test("users take turns on a device, but staff cannot take it from one who is signed in", async () => {
    const counter = await server.installTerminal();
    const clerk = await server.addUser([]);
    // The test hands the clerk the device id directly, so the refusal rests on the signed-in user
    // and not on the id being unknown.
    const claim = () => clerk.request("POST tenants/init-install", { device_id: counter.deviceId });

    expect(JSON.stringify(await clerk.call("GET terminals"))).not.toContain(counter.deviceId);
    expect((await claim()).status).toBe(403);
    // The refused claim must not have disturbed the session of the one who is signed in.
    await counter.call("GET setting");

    await counter.call("POST auth/logout");
    expect((await claim()).body.terminal_id).toBe(counter.terminalId);
    // The clerk has not signed out, but the owner may take the device over all the same; its
    // number stays the same throughout.
    expect((await install(counter.deviceId)).terminal_id).toBe(counter.terminalId);
  });

  test("sequences come back as they were backed up", async () => {
    const terminal = await server.installTerminal();
    const document_sequence = [{ resource_name: "sales_invoice", sequence: 12 }];
    // The backup is addressed by user id, but it is read back by terminal id, so the server must
    // store it under the terminal that sent it.
    await terminal.call(`PUT terminals/update-resources/${terminal.user.id}`, { sequence: [], document_sequence });
    expect(await terminal.call(`GET terminals/resources/${terminal.terminalId}`)).toMatchObject({ document_sequence });
  });
});

test("settings start from the form, and an update is stored whole or not at all", async () => {
  // With no state given, the place of supply comes from the GSTIN, whose first two digits are the
  // state code: 29.
  const { owner } = await server.createBusiness({ state: undefined, gstin: "29ABCDE1234F1Z5" });
  expect(await settingsOf(owner)).toMatchObject({ place_of_supply: 29, gst_enable: "1", currency: "₹" });
  const unregistered = await settingsOf((await server.createBusiness({ gstin: "" }, "9000000055")).owner);
  // The pattern looks ahead over the whole text to rule out CESS, and then requires the "GST_40"
  // entry.
  expect(unregistered).toMatchObject({ gst_enable: "0", tax: expect.stringMatching(/^(?!.*CESS).*"GST_40"/) });

  const businessData = [
    { key: "business_name", value: "Kaveri Traders" },
    { key: "units", value: ["KGS"], is_json: true },
    { key: "reward_point", value: "10" },
    { key: "rp_per_ruppee", value: "5" },
  ];
  // The valid entries come before the invalid one, so storing them one by one would already have
  // changed the name checked below.
  const refused = await owner.request("PUT update-business-setting", { businessData: [...businessData, { key: "" }] });
  expect(refused).toMatchObject({ status: 422, body: { type: "validation" } });
  expect((await settingsOf(owner)).business_name).toBe("Kaveri Stores");

  await owner.call("PUT update-business-setting", { businessData });
  // The exchange rate is derived from two settings of the same update: 5 divided by 10 gives 0.5.
  // The list of units comes back as JSON text.
  expect(await settingsOf(owner)).toMatchObject({ units: '["KGS"]', rp_exchange_rate: 0.5 });
  // The same owner has both businesses, and the new name must appear only on the second.
  expect(await owner.call(`GET authentication/get-tenants/${owner.user.id}`)).toMatchObject({
    tenants: [{ business_name: "Kaveri Stores" }, { business_name: "Kaveri Traders" }],
  });
});
