import { join } from "node:path";
import { addMember } from "#server/businesses/businesses.ts";
import { Database } from "#server/frame/database.ts";
import type { Permission } from "#shared/permissions.ts";
import type { TestClient } from "#testing/server.ts";
import { type Business, clientWithin, serverUser } from "./business.ts";
import { changeAccounts, type LocalServer } from "./localServer.ts";

export const STAFF_PHONE = "9000000001";

/** Invites Asha, the user of `STAFF_PHONE`, with the rights that the role staff brings. */
export const inviteStaff = ({ owner }: Business) =>
  owner.call("POST tenants/invite-user", { name: "Asha", phone: STAFF_PHONE, role_id: 3 });

/** Makes the user of `STAFF_PHONE` a staff member of the business. */
export async function addStaff(server: LocalServer, { tenantId }: Business, permissions: Permission[]): Promise<void> {
  await serverUser(server, STAFF_PHONE);
  changeAccounts(server, (accounts) => {
    const { id } = accounts.one<{ id: number }>("SELECT id FROM users WHERE phone = ?", STAFF_PHONE);
    addMember(accounts, { tenantId, userId: id, role: "staff", permissions });
  });
}

/** A client of the server that speaks for a member of the business. */
export async function memberClient(
  server: LocalServer,
  { tenantId }: Business,
  phone = STAFF_PHONE,
): Promise<TestClient> {
  return clientWithin(server, tenantId, await serverUser(server, phone));
}

/**
 * Makes the server fail to store any record, or those that meet an SQL condition, so that a connected terminal keeps its
 * changes queued. Answers the cure.
 */
export function breakStorage(server: LocalServer, { tenantId }: Business, condition = "true"): () => void {
  const db = new Database(join(server.dataDir, "server", "businesses", `${tenantId}.db`));
  db.run(`CREATE TRIGGER broken BEFORE INSERT ON records WHEN ${condition}
    BEGIN SELECT raise(ABORT, 'The disk is full'); END`);
  return () => {
    db.run("DROP TRIGGER broken");
    db.close();
  };
}
