import { join } from "node:path";
import { addMember } from "#server/businesses/businesses.ts";
import { Database } from "#server/frame/database.ts";
import type { Permission } from "#shared/permissions.ts";
import { type Business, serverUser } from "./business.ts";
import type { LocalServer } from "./localServer.ts";

export const STAFF_PHONE = "9000000001";

/** Direct access to the server's accounts, for states that no route brings about. */
export function changeAccounts(server: LocalServer, change: (accounts: Database) => unknown): void {
  const accounts = new Database(join(server.dataDir, "server", "accounts.db"));
  change(accounts);
  accounts.close();
}

/** Makes the user of `STAFF_PHONE` a staff member of the business. */
export async function addStaff(server: LocalServer, { tenantId }: Business, permissions: Permission[]): Promise<void> {
  await serverUser(server, STAFF_PHONE);
  changeAccounts(server, (accounts) => {
    const { id } = accounts.one<{ id: number }>("SELECT id FROM users WHERE phone = ?", STAFF_PHONE);
    addMember(accounts, { tenantId, userId: id, role: "staff", permissions });
  });
}
