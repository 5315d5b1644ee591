/*
 * Runs the staff user routes, the membership migrations and the holiday rules against a real test
 * server. Each server test starts with a new server whose owner is record 1, so the users it
 * invites become records 2, 3 and so on, and the addresses rely on that order. The invite helper
 * goes the whole way from invitation through sign-in to an installed terminal and returns a client
 * for the new user. The migration test builds its own database in the server's data directory
 * instead.
 */
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { Holiday, StaffUser } from "#shared/records/staff.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { listenAs } from "#testing/listening.ts";
import { createClient, OWNER_PHONE, startTestServer, type TestClient, type TestServer } from "#testing/server.ts";
import { accountsArea } from "../accounts/area.ts";
import { businessesArea } from "../businesses/area.ts";
import { requireMember } from "../frame/access.ts";
import { Database, type Row } from "../frame/database.ts";

const ASHA = "9500000001";
const RAVI = "9500000002";

let server: TestServer;
beforeEach(async () => {
  server = await startTestServer();
});
afterEach(() => server.close());

const usersOf = (client: TestClient, list = "all") => client.call<StaffUser[]>(`GET tenant-users/${list}`);
/**
 * The fields of a test come last and override the defaults. The empty reports_to stands for
 * nobody.
 */
const invitation = (fields: Row) => ({ phone: ASHA, role_id: 3, name: "Asha", reports_to: "", ...fields });
const placement = (fields: Row) => ({ role_id: 3, is_active: 1, name: "Asha", reports_to: "", ...fields });

/**
 * The invitation and the terminal belong to the given business, but the sign-in goes through the
 * server, as one account can serve several businesses.
 */
async function invite(fields: Row = {}, business: Pick<TestServer, "owner" | "installTerminal"> = server) {
  const { data } = await business.owner.call<{ data: StaffUser }>("POST tenants/invite-user", invitation(fields));
  return business.installTerminal(await server.signIn(data.phone));
}

test("an invited user finds the business at sign-in, with the rights of their role at each change", async () => {
  const asha = await invite();
  // Rights are fetched anew at each call, so the same sign-in shows the change of role made
  // further down.
  const rights = async () => (await asha.call("PUT tenants/get-acl", { device_id: asha.deviceId })).acl;
  expect(asha.user).toMatchObject({ name: "Asha", tenants: [{ id: server.tenantId, pivot: { is_invited: 1 } }] });
  expect(await rights()).toEqual({
    role: { name: "staff" },
    permissions: ["parties", "catalog", "voucher", "subscription"],
  });

  // Asha is record 2, the first user after the owner.
  await server.owner.call("PUT tenant-users/2", placement({ role_id: 2, reports_to: server.owner.user.id }));
  expect(await rights()).toMatchObject({ role: { name: "admin" }, permissions: { length: 6 } });
  expect(await usersOf(asha)).toMatchObject([
    { id: 1, role_id: 1, name: "Meena Raman", phone: OWNER_PHONE, reports_to: "" },
    { id: 2, role_id: 2, zentrova_id: asha.user.id, reports_to: server.owner.user.id },
  ]);
});

test("users whom a server that was put back has forgotten get their ids again, whoever is invited first", async () => {
  // The backup is taken before anybody is invited, so restoring it makes the server forget both
  // accounts.
  const restore = server.backUp();
  const [asha, ravi] = [await invite(), await invite({ phone: RAVI })];
  await restore();
  // Ravi was second before and is first now, yet gets the same id: it cannot depend on the order
  // of invitations.
  expect((await invite({ phone: RAVI })).user.id).toBe(ravi.user.id);
  // Another number can lead to the same id.
  server.withAccounts((accounts) =>
    accounts.run("INSERT INTO users (id, phone, name, created_at) VALUES (?, '7', '', '')", asha.user.id),
  );
  // Asha's former id now belongs to the number 7, so she has to get an id that neither that
  // account nor Ravi holds.
  expect((await invite()).user).toMatchObject({ phone: ASHA, id: expect.not.toBeOneOf([asha.user.id, ravi.user.id]) });
});

test("what the screens do not offer is refused and changes nothing", async () => {
  // The admin becomes record 2 and the clerk record 3, which the addresses below rely on.
  const admin = await invite({ role_id: 2 });
  const clerk = await invite({ phone: RAVI });
  const other = await server.createBusiness({}, "9111111111");
  const { owner } = server;
  const before = await usersOf(owner);
  const inviting = (fields: Row) =>
    ["POST tenants/invite-user", invitation({ phone: "9500000003", ...fields })] as const;

  // Each row holds the client, the address, the body and the expected status. The refusals have
  // different sources: role 1 and the short number fail the schema, a superior from the other
  // business or of role 3 fails in invite, and an admin lacks the owner right for a PUT. The other
  // owner gets 404, because record 2 does not exist in their business.
  const attempts: [TestClient, string, Row | undefined, number][] = [
    [owner, ...inviting({ role_id: 1 }), 422],
    [owner, ...inviting({ phone: "950" }), 422],
    [owner, ...inviting({ phone: RAVI }), 422],
    [owner, ...inviting({ tenant_id: other.tenantId }), 403],
    [owner, ...inviting({ reports_to: other.owner.user.id }), 422],
    [owner, ...inviting({ reports_to: clerk.user.id }), 422],
    [admin, ...inviting({ role_id: 2 }), 403],
    [admin, "PUT tenant-users/3", placement({}), 403],
    [owner, "PUT tenant-users/2", placement({ role_id: 1 }), 422],
    [owner, "PUT tenant-users/2", placement({ reports_to: admin.user.id }), 422],
    [owner, "PUT tenant-users/1", placement({}), 403],
    [owner, "DELETE tenant-users/1", undefined, 403],
    [other.owner, "DELETE tenant-users/2", undefined, 404],
  ];
  for (const [client, address, body, status] of attempts) {
    expect((await client.request(address, body)).status, `${address} ${JSON.stringify(body)}`).toBe(status);
  }
  // The list is compared only after all the attempts, so it shows that none of them left a trace.
  expect(await usersOf(owner)).toEqual(before);
  // The same admin may invite a staff member, so the 403 above was about the role and not about
  // inviting as such.
  await admin.call(...inviting({}));
});

test("a deactivated user is put out of this business only, which alone knows them by its name", async () => {
  const other = await server.createBusiness({}, "9111111111");
  // The same number is invited into both businesses under different names, which gives one account
  // with two memberships.
  const [first, elsewhere] = [await invite(), await invite({ name: "A. Kumari" }, other)];
  // A second terminal on the same sign-in shows that deactivation reaches each terminal of the
  // user.
  const second = await server.installTerminal(first);
  // Listening starts before the change, so that the notices it causes are caught.
  const [heard, heardElsewhere] = [await listenAs(first), await listenAs(elsewhere)];

  await server.owner.call("PUT tenant-users/2", placement({ is_active: 0, name: "Asha K" }));
  expect(await heard()).toMatchObject([
    { type: "auth.deactive", target_terminal: first.terminalId },
    { type: "auth.deactive", target_terminal: second.terminalId },
  ]);
  expect(await heardElsewhere()).toEqual([]);
  expect((await first.request("GET setting")).body.type).toBe("auth.deactive");
  // The token of the deactivated user is sent with the other business in the header. It still
  // works there, so deactivation closes the membership and not the sign-in.
  const headers = { Authorization: `Bearer ${first.token}`, "X-Tenant": String(other.tenantId) };
  const sameSignIn = createClient(server.url, headers);
  await sameSignIn.call("POST tenants/init-install", { device_id: first.deviceId });
  // The owner is listed first, so the invited user is at index 1. The new name "Asha K" has not
  // reached this business.
  expect((await usersOf(sameSignIn))[1]?.name).toBe("A. Kumari");
  // A deactivated user stays in the full list and is missing only from the list of active ones.
  expect(await usersOf(server.owner)).toHaveLength(2);
  expect(await usersOf(server.owner, "all-trainers-details")).toMatchObject([{ id: 1 }]);
});

test("a deleted user keeps their name on their records, and their number for a new invitation", async () => {
  const asha = await invite();
  const day = today();
  // The request gives the user a record that outlives their membership.
  await asha.call("POST tenant-users/create-leave-request", { leave_from: day, leave_to: day, leave_days: "1" });
  const heard = await listenAs(asha);
  await server.owner.call("DELETE tenant-users/2");

  expect(await heard()).toMatchObject([{ type: "auth.deactive" }]);
  // Signing in still works, but no business is offered any more.
  expect((await server.signIn(ASHA)).user).toMatchObject({ tenants: [] });
  expect((await server.owner.call("GET tenant-users/all-leave-requests")).data).toMatchObject([
    { staff: { name: "Asha" } },
  ]);
  expect(await usersOf(server.owner)).toHaveLength(1);
  expect(await usersOf(server.owner, "all-users-details")).toMatchObject([{ id: 1 }, { name: "Asha", is_active: 0 }]);
  // Ravi becomes record 3 although 2 has left the list, since a deleted user keeps their number.
  // With the name left empty, the phone number takes its place.
  await invite({ phone: RAVI, name: "" });
  expect(await usersOf(server.owner)).toMatchObject([{ id: 1 }, { id: 3, name: RAVI }]);
  // Inviting Asha again revives record 2 with the same account id, now active and in the new role.
  await invite({ role_id: 2 });
  expect((await usersOf(server.owner))[1]).toMatchObject({
    id: 2,
    zentrova_id: asha.user.id,
    is_active: 1,
    role_id: 2,
  });
});

test("a deleted user's sign-in stays out when their number is invited anew, and works on in another business", async () => {
  const other = await server.createBusiness({}, "9111111111");
  const [dismissed, elsewhere] = [await invite(), await invite({}, other)];
  await server.owner.call("DELETE tenant-users/2");
  // The number is a member again from here on, so the 401 below can come only from the old sign-in
  // having been shut out.
  await server.owner.call("POST tenants/invite-user", invitation({}));
  const statusOf = async (...request: Parameters<TestClient["request"]>) =>
    (await dismissed.request(...request)).status;
  expect(await statusOf("GET setting")).toBe(401);
  expect(await statusOf("POST tenants/init-install", { device_id: dismissed.deviceId })).toBe(401);
  // The call throws on a refusal, so reaching the end of the test shows that the other business
  // still accepts its user.
  await elsewhere.call("GET setting");
});

test("the members of existing businesses are numbered, each owner first, and may do what their role may do now", () => {
  const accounts = new Database(join(server.dataDir, "older.db"));
  // The steps are kept in a list so that the database can first be stopped at an early state,
  // filled with rows, and then brought up to date.
  const steps = businessesArea.accountMigrations ?? [];
  accounts.migrate("accounts", accountsArea.accountMigrations ?? []);
  // Only the first step runs here, which gives the memberships the five columns that the rows
  // below fill.
  accounts.migrate("businesses", steps.slice(0, 1));
  accounts.migrate("rows", [
    `INSERT INTO users (id, phone, name, created_at) VALUES (7, '7', 'Asha', ''), (8, '8', 'Ravi', '');
     INSERT INTO tenants VALUES (1, 'A', '', 'zentrova', '₹', '2026-01-01'), (2, 'B', '', 'zentrova', '₹', '2026-02-01');
     INSERT INTO memberships VALUES (1, 7, 'staff', '[]', 1), (1, 8, 'owner', '[]', 1), (2, 7, 'owner', '[]', 1)`,
  ]);
  accounts.migrate("businesses", steps);
  // In business 1 Asha's row was inserted before the owner's, yet Ravi gets record 1 and Asha 2.
  // Record ids count per business, so Asha is 1 in her own. The joining day is the date stored
  // with the business.
  expect(accounts.all("SELECT record_id, name, joined_at FROM memberships ORDER BY rowid")).toEqual([
    { record_id: 2, name: "Asha", joined_at: "2026-01-01" },
    { record_id: 1, name: "Ravi", joined_at: "2026-01-01" },
    { record_id: 1, name: "Asha", joined_at: "2026-02-01" },
  ]);
  // The row was stored with an empty list of permissions, so these come from the role.
  expect(requireMember(accounts, 1, 7).permissions).toEqual(["parties", "catalog", "voucher", "subscription"]);
  accounts.close();
});

test("a holiday is set for a coming day, and keeps its day once that has passed", async () => {
  const { owner } = server;
  expect((await owner.request("POST holiday/", { name: "Pongal", date: today() })).status).toBe(422);
  const { data } = await owner.call<{ data: Holiday }>("POST holiday/", { name: "Pongal", date: addDays(today(), 2) });
  // The route refuses a past date, so the passing of time is imitated by writing to the database
  // file of the business directly.
  const db = new Database(join(server.dataDir, "businesses", `${server.tenantId}.db`));
  db.run("UPDATE holidays SET date = '2020-01-14'");
  db.close();

  const edit = async (date: string) =>
    (await owner.request(`PUT holiday/${data.id}`, { name: "Thai Pongal", date })).status;
  // The edits run in this order: moving the holiday to another past day is refused, then the
  // stored day goes through with a new name.
  expect([await edit("2020-01-15"), await edit("2020-01-14")]).toEqual([422, 200]);
  expect((await owner.call("GET holiday/")).data).toEqual([{ id: data.id, name: "Thai Pongal", date: "2020-01-14" }]);
});
