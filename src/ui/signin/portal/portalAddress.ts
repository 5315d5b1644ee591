/*
 * Builds the portal's address, with each value encoded so that it stays within its own query
 * field.
 */
import type { User } from "#ui/core/session/authSlice.ts";

interface Visit {
  user: User;
  /** The access code that the server issued for this visit. */
  code: string;
  tenantId: number | undefined;
  flavor: string;
}

export function portalAddress(base: string, { user, code, tenantId, flavor }: Visit): string {
  const email = user.email === "null" ? "" : user.email;
  const fields = { id: user.id, name: user.name, phone: user.phone, code, currentTenant: tenantId, email, flavor };
  // A missing value still gets its field: without a business the query has "currentTenant=".
  const query = Object.entries(fields).map(([key, value]) => `${key}=${encodeURIComponent(value ?? "")}`);
  return `${base}?${query.join("&")}`;
}
