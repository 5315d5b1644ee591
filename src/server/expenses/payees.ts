import type { BusinessCall } from "../frame/route.ts";

/** The names of the business's users, also of those who have left. */
function userNames({ accounts, member }: BusinessCall, key: "record_id" | "user_id"): Map<number | null, string> {
  const users = accounts.all<{ id: number; name: string }>(
    `SELECT ${key} AS id, name FROM memberships WHERE tenant_id = ?`,
    member.tenantId,
  );
  return new Map(users.map(({ id, name }) => [id, name]));
}

/** An expense names its payee by their record id, and whoever entered it by their user id. */
export const payeeNames = (call: BusinessCall) => userNames(call, "record_id");
export const authorNames = (call: BusinessCall) => userNames(call, "user_id");
