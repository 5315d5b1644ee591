import type { RoleId, StaffUser } from "#shared/records/staff.ts";
import { noteActivity } from "../businesses/businesses.ts";
import { hasRight, type Need } from "../frame/access.ts";
import { forbidden } from "../frame/refusal.ts";
import type { BusinessCall } from "../frame/route.ts";

type InBusiness = Pick<BusinessCall, "accounts" | "member">;

const roleIds: Record<string, RoleId> = { owner: 1, admin: 2 };

/** The users of the business, with the owner and the inactive ones, in the order of their records. */
export function staffUsers({ accounts, member }: InBusiness, { withDeleted = false } = {}): StaffUser[] {
  return accounts
    .all<Omit<StaffUser, "role" | "role_id"> & { role: string }>(
      `SELECT record_id AS id, user_id AS zentrova_id, memberships.name, phone, role, is_active,
         coalesce(reports_to, '') AS reports_to, joined_at AS created_at
       FROM memberships JOIN users ON users.id = user_id WHERE tenant_id = ? AND is_deleted <= ? ORDER BY record_id`,
      member.tenantId,
      Number(withDeleted),
    )
    .map((user) => ({ ...user, role_id: roleIds[user.role] ?? 3, role: { name: user.role } }));
}

export function findStaffUser(call: InBusiness, userId: number): StaffUser | undefined {
  return staffUsers(call).find((user) => user.zentrova_id === userId);
}

/** The membership stays as a hidden row, which keeps the user's name on their records. */
export function removeUser({ accounts, member }: InBusiness, userId: number): void {
  const ids = { tenantId: member.tenantId, userId };
  accounts.run(
    "UPDATE memberships SET is_active = 0, is_deleted = 1 WHERE tenant_id = :tenantId AND user_id = :userId",
    ids,
  );
  noteActivity(accounts, ids, false);
  accounts.run("UPDATE memberships SET reports_to = NULL WHERE tenant_id = :tenantId AND reports_to = :userId", ids);
}

/** What a user is called in this business, also after they were deleted from it. */
export function staffName({ accounts, member }: InBusiness, userId: number | null): string | null {
  const sql = "SELECT name FROM memberships WHERE tenant_id = ? AND user_id = ?";
  return accounts.get<{ name: string }>(sql, member.tenantId, userId)?.name ?? null;
}

/** The rights with which one reads other people's attendance and leave. */
export const overseeing: Need = ["setting", "reports"];

/** Whose attendance or leave a list holds: the user asked for, else everybody's (null) or only the caller's own. */
export function visibleUser({ member, user }: BusinessCall, asked: number | null = null): number | null {
  if (hasRight(member, overseeing)) return asked;
  if (asked !== null && asked !== user.id) throw forbidden();
  return user.id;
}
