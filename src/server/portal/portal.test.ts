/*
 * Runs the account page and its routes against a test server, started anew for each test. A
 * signed-in user fetches a code through the API, and that code alone, sent by a caller who is not
 * signed in, then opens the page or carries a change to the business.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { startTestServer, type TestServer, type TestUser } from "#testing/server.ts";

let server: TestServer;

beforeEach(async () => {
  // The name holds a tag, quotes and an ampersand, so a page that leaves them unescaped fails the
  // first test.
  server = await startTestServer({ business_name: `<b>"Kaveri" & Sons</b>` });
});
afterEach(() => server.close());

const codeOf = async ({ call, user }: TestUser) =>
  (await call<{ code: string }>(`GET authentication/get-authenticate/${user.id}`)).code;
const visit = (code: string) => fetch(`${server.url}account/?flavor=zentrova&code=${code}`);

test("a code shows its user's businesses, escaped, until the sign-in ends", async () => {
  const code = await codeOf(server.owner);
  const page = await (await visit(code)).text();
  expect(page).toContain("&lt;b&gt;&quot;Kaveri&quot; &amp; Sons");
  expect(page).not.toContain("<b>");

  expect((await visit("")).status).toBe(401);
  await server.owner.call("POST auth/logout", {});
  // The same code was accepted above, so it is the logout that ends it.
  expect((await visit(code)).status).toBe(401);
});

test("only the owner changes a business, and deletes it only by its name", async () => {
  const address = `account/businesses/${server.tenantId}`;
  const staff = await server.addUser(["setting"]);
  const send = async (method: string, user: TestUser, business_name: string) =>
    (await server.anonymous.request(`${method} ${address}`, { code: await codeOf(user), business_name })).status;

  // Otherwise staff could fetch a code in the owner's name and pass the checks below.
  expect((await staff.request(`GET authentication/get-authenticate/${server.owner.user.id}`)).status).toBe(403);
  expect(await send("PUT", staff, "Mine")).toBe(403);
  expect(await send("PUT", server.owner, "Kaveri Traders")).toBe(200);
  expect((await staff.call<{ data: unknown[] }>("GET setting")).data).toContainEqual({
    key: "business_name",
    value: "Kaveri Traders",
  });

  expect(await send("DELETE", staff, "Kaveri Traders")).toBe(403);
  // The name must match in full, and it is the one that the PUT has just set.
  expect(await send("DELETE", server.owner, "Kaveri")).toBe(422);
  expect(await send("DELETE", server.owner, "Kaveri Traders")).toBe(200);
  expect((await staff.request("GET setting")).status).toBe(403);
});
