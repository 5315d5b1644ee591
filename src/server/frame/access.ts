import { createHash, randomBytes } from "node:crypto";
import { type Permission, permissions } from "#shared/permissions.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { Database } from "./database.ts";
import { forbidden, Refusal } from "./refusal.ts";

/** What a route asks of a member: nothing more, ownership, one permission, or any one of several. The owner always passes. */
export type Need = "member" | "owner" | Permission | readonly Permission[];

export interface User {
  id: number;
  name: string;
  phone: string;
  email: string | null;
}

export interface Session {
  user: User;
  tokenId: number;
  /** The token was withdrawn from another device. */
  revoked: boolean;
}

/** What a member may do, unless a list of their own is stored. */
const rightsOfRole = {
  owner: permissions,
  admin: permissions,
  staff: permissions.filter((right) => right !== "reports" && right !== "setting"),
};

export interface Member {
  tenantId: number;
  /** What the user is called in this business. */
  name: string;
  isOwner: boolean;
  isActive: boolean;
  role: keyof typeof rightsOfRole;
  permissions: readonly Permission[];
}

export function sha256(text: string): string {
  return createHash("sha256").update(text).digest("hex");
}

export function signedOut(): Refusal {
  return new Refusal(401, "auth.logout", "You were logged out from this device. Please log in again.");
}

/** Only the token's hash is kept. */
export function issueToken(accounts: Database, userId: number): string {
  const token = randomBytes(32).toString("base64url");
  accounts.run(
    "INSERT INTO tokens (hash, user_id, created_at) VALUES (?, ?, ?)",
    sha256(token),
    userId,
    nowTimestamp(),
  );
  return token;
}

export function findSession(accounts: Database, authorization = ""): Session {
  const row = accounts.get<User & { tokenId: number; revoked: number }>(
    `SELECT users.id, name, phone, email, tokens.id AS tokenId, revoked
     FROM tokens JOIN users ON users.id = user_id WHERE hash = ?`,
    sha256(authorization.match(/^Bearer (.+)$/)?.[1] ?? ""),
  );
  if (!row) throw new Refusal(401, "auth.invalid", "Please log in again.");
  const { tokenId, revoked, ...user } = row;
  return { user, tokenId, revoked: revoked === 1 };
}

/** The terminals that a sign-in has open, in one business or anywhere. */
export function openTerminals(accounts: Database, tokenId: number, tenantId?: number): number[] {
  return accounts
    .all<{ id: number }>(
      "SELECT id FROM terminals WHERE token_id = :tokenId AND is_open AND tenant_id = coalesce(:tenantId, tenant_id)",
      { tokenId, tenantId: tenantId ?? null },
    )
    .map(({ id }) => id);
}

function findMember(accounts: Database, tenantId: number, userId: number): Member | undefined {
  const row = accounts.get<Pick<Member, "name" | "role"> & { permissions: string | null; is_active: number }>(
    "SELECT name, role, permissions, is_active FROM memberships WHERE tenant_id = ? AND user_id = ?",
    tenantId,
    userId,
  );
  if (!row) return undefined;
  return {
    tenantId,
    name: row.name,
    isOwner: row.role === "owner",
    isActive: row.is_active === 1,
    role: row.role,
    permissions: row.permissions ? JSON.parse(row.permissions) : rightsOfRole[row.role],
  };
}

export function requireMember(accounts: Database, tenantId: number, userId: number): Member {
  const member = findMember(accounts, tenantId, userId);
  if (!member) throw forbidden("You do not have access to this business.");
  return member;
}

export function hasRight(member: Member, need: Need): boolean {
  if (need === "member") return true;
  if (member.isOwner || need === "owner") return member.isOwner;
  return [need].flat().some((permission) => member.permissions.includes(permission));
}

export function requireRight(member: Member, need: Need): void {
  if (hasRight(member, need)) return;
  throw need === "owner" ? forbidden("Only the owner of the business can do this.") : forbidden();
}

/** For addresses that name a user: nobody may ask in another's name. */
export function requireSelf(user: User, id: number): void {
  if (id !== user.id) throw forbidden();
}
