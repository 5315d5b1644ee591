import { randomInt } from "node:crypto";
import { nowTimestamp } from "#shared/dates.ts";
import type { Flavor } from "#shared/editions.ts";
import type { Permission } from "#shared/permissions.ts";
import type { BusinessForm } from "../frame/area.ts";
import type { Database } from "../frame/database.ts";
import type { Storage } from "../frame/storage.ts";

interface Tenant {
  id: number;
  business_name: string;
  business_address: string;
  flavor: Flavor;
  currency: string;
}

/** A business as its user's list shows it. */
export interface TenantEntry extends Tenant {
  business_id: string;
  pivot: { tenant_id: number; user_id: number; is_owner: number; is_invited: number };
}

export function businessesOf(accounts: Database, userId: number): TenantEntry[] {
  return accounts
    .all<Tenant & { is_owner: number }>(
      `SELECT id, business_name, business_address, flavor, currency, role = 'owner' AS is_owner
       FROM memberships JOIN tenants ON id = tenant_id WHERE user_id = ? ORDER BY memberships.rowid`,
      userId,
    )
    .map(({ is_owner, ...tenant }) => ({
      ...tenant,
      business_id: `ZT${tenant.id}`,
      pivot: { tenant_id: tenant.id, user_id: userId, is_owner, is_invited: 1 - is_owner },
    }));
}

export function addMember(
  accounts: Database,
  member: { tenantId: number; userId: number; role: string; permissions: readonly Permission[] },
): void {
  accounts.run(
    "INSERT INTO memberships (tenant_id, user_id, role, permissions) VALUES (:tenantId, :userId, :role, :permissions)",
    { ...member, permissions: JSON.stringify(member.permissions) },
  );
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
  addMember(accounts, { tenantId, userId: ownerId, role: "owner", permissions: [] });
  storage.createBusiness(tenantId, form);
  return tenantId;
}
