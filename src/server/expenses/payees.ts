import type { BusinessCall } from "../frame/route.ts";

/** The names of the business's users by record id, which is what an expense names. One who has left stays its payee. */
export function payeeNames({ accounts, member }: BusinessCall): Map<number | null, string> {
  const users = accounts.all<{ record_id: number; name: string }>(
    "SELECT record_id, name FROM memberships WHERE tenant_id = ?",
    member.tenantId,
  );
  return new Map(users.map(({ record_id, name }) => [record_id, name]));
}
