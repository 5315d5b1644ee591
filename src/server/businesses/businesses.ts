import { randomInt } from "node:crypto";
import type { Flavor } from "#shared/editions.ts";
import type { Permission } from "#shared/permissions.ts";
import { nowTimestamp, today } from "#shared/time/dates.ts";
import type { Member } from "../frame/access.ts";
import type { Database } from "../frame/database.ts";
import type { BusinessForm, Storage } from "../frame/storage.ts";

interface Tenant {
  id: number;
  business_name: string;
  business_address: string;
  flavor: Flavor;
  currency: string;
  founded_at: string;
}

/** A business as its user's list shows it. */
export interface TenantEntry extends Tenant {
  business_id: string;
  pivot: { tenant_id: number; user_id: number; is_owner: number; is_invited: number };
}

export function businessesOf(accounts: Database, userId: number): TenantEntry[] {
  return accounts
    .all<Tenant & { is_owner: number }>(
      `SELECT id, business_name, business_address, flavor, currency, tenants.created_at AS founded_at,
         role = 'owner' AS is_owner
       FROM memberships JOIN tenants ON id = tenant_id WHERE user_id = ? AND NOT is_deleted
       ORDER BY memberships.rowid`,
      userId,
    )
    .map(({ is_owner, ...tenant }) => ({
      ...tenant,
      business_id: `ZT${tenant.id}`,
      pivot: { tenant_id: tenant.id, user_id: userId, is_owner, is_invited: 1 - is_owner },
    }));
}

interface NewMember {
  tenantId: number;
  userId: number;
  role: Member["role"];
  /** By default what the role may do. */
  permissions?: readonly Permission[];
  /** By default the name of the user's account. */
  name?: string;
  reportsTo?: number | null;
}

type Membership = Pick<NewMember, "tenantId" | "userId">;

/** Notes the day on which a user is put out of a business or taken back. On both they still count as active. */
export function noteActivity(accounts: Database, { tenantId, userId }: Membership, isActive: boolean): void {
  const values = { tenantId, userId, day: today() };
  const open = "tenant_id = :tenantId AND user_id = :userId AND until_day IS NULL";
  if (isActive) accounts.run(`UPDATE inactive_spells SET until_day = :day WHERE ${open}`, values);
  else
    accounts.run(
      `INSERT INTO inactive_spells (tenant_id, user_id, from_day)
       SELECT :tenantId, :userId, :day WHERE NOT EXISTS (SELECT 1 FROM inactive_spells WHERE ${open})`,
      values,
    );
}

/** Gives the user the business's next record, or back the one that they had before they were deleted. */
export function addMember(accounts: Database, { name, permissions, reportsTo = null, ...member }: NewMember): void {
  accounts.run(
    `INSERT INTO memberships (tenant_id, user_id, role, permissions, reports_to, joined_at, name, record_id)
     VALUES (
       :tenantId, :userId, :role, :permissions, :reportsTo, :now,
       coalesce(:name, (SELECT name FROM users WHERE id = :userId)),
       (SELECT coalesce(max(record_id), 0) + 1 FROM memberships WHERE tenant_id = :tenantId)
     )
     ON CONFLICT (user_id, tenant_id) DO UPDATE SET
       role = :role, permissions = :permissions, reports_to = :reportsTo, name = coalesce(:name, name),
       is_active = 1, is_deleted = 0`,
    {
      ...member,
      permissions: permissions && JSON.stringify(permissions),
      name: name || null,
      reportsTo,
      now: nowTimestamp(),
    },
  );
  noteActivity(accounts, member, true);
}

/** Terminals name their files by this id. Drawn at random, it does not meet a file left from another server. */
function freshTenantId(accounts: Database): number {
  const id = randomInt(10_000_000, 100_000_000);
  return accounts.get("SELECT 1 FROM tenants WHERE id = ?", id) ? freshTenantId(accounts) : id;
}

export function createBusiness(storage: Storage, ownerId: number, flavor: Flavor, form: BusinessForm): number {
  const { accounts } = storage;
  const tenantId = freshTenantId(accounts);
  accounts.run(
    "INSERT INTO tenants (id, business_name, business_address, flavor, created_at) VALUES (?, ?, ?, ?, ?)",
    tenantId,
    form.business_name,
    form.business_address,
    flavor,
    nowTimestamp(),
  );
  addMember(accounts, { tenantId, userId: ownerId, role: "owner" });
  storage.createBusiness(tenantId, form);
  return tenantId;
}
