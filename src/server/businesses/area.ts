/*
 * Sets up the tables of businesses and their members in the accounts database, and serves the
 * routes that found a business, list those of a user and tell whether a user has access to one.
 * Founding goes through createBusiness, which writes the tenant and its owner's membership before
 * the storage makes the business itself. Access is then read from the memberships through
 * businessesOf, which passes over deleted ones. The migrations build on each other, so their order
 * matters.
 */
import { z } from "zod";
import { toFlavor } from "#shared/editions.ts";
import { stateList } from "#shared/gst/states.ts";
import { requireRight, requireSelf } from "../frame/access.ts";
import type { Area } from "../frame/area.ts";
import { idField, optionalText } from "../frame/fields.ts";
import { notFound } from "../frame/refusal.ts";
import { businessRoute, userRoute } from "../frame/route.ts";
import { businessesOf, createBusiness } from "./businesses.ts";

/**
 * Only the business's name and address are required, and they are trimmed before their length is
 * tested, so blanks alone are refused.
 */
const businessForm = z.object({
  name: optionalText,
  business_name: z.string().trim().min(1, "Please enter the business name"),
  business_address: z.string().trim().min(1, "Please enter the address"),
  pincode: optionalText,
  city: optionalText,
  state: optionalText,
  gstin: optionalText,
  flavor: optionalText,
});

/** The chosen state, else the one whose code the GSTIN begins with. */
function stateCode({ state, gstin }: { state: string; gstin: string }): number | null {
  // Without a state, a GSTIN that begins with 29 gives the number 29, which is kept if the list
  // has it. Letters give NaN, which equals nothing, so the result is null. A state that is given
  // but not in the list also gives null, with no second look at the GSTIN.
  return stateList.find(({ value }) => value === Number(state || gstin.slice(0, 2)))?.value ?? null;
}

/**
 * In the second migration each existing row starts with record_id 0, so the rows are numbered
 * before the unique index is made. The owner sorts first, because role <> 'owner' is 0 for them: a
 * cashier in row 1 and the owner in row 2 get the numbers 2 and 1. In inactive_spells a null
 * until_day marks a spell that is still open.
 */
export const businessesArea: Area = {
  name: "businesses",
  accountMigrations: [
    `CREATE TABLE tenants (
       id INTEGER PRIMARY KEY,
       business_name TEXT NOT NULL,
       business_address TEXT NOT NULL,
       flavor TEXT NOT NULL,
       currency TEXT NOT NULL DEFAULT '₹',
       created_at TEXT NOT NULL
     );
     CREATE TABLE memberships (
       tenant_id INTEGER NOT NULL REFERENCES tenants ON DELETE CASCADE,
       user_id INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
       role TEXT NOT NULL,
       permissions TEXT NOT NULL,
       is_active INTEGER NOT NULL DEFAULT 1,
       UNIQUE (user_id, tenant_id)
     )`,
    // A deleted member keeps their row, inactive: their name stays on their records, and their number stays taken.
    `ALTER TABLE memberships ADD COLUMN record_id INTEGER NOT NULL DEFAULT 0;
     ALTER TABLE memberships ADD COLUMN name TEXT NOT NULL DEFAULT '';
     ALTER TABLE memberships ADD COLUMN reports_to INTEGER;
     ALTER TABLE memberships ADD COLUMN joined_at TEXT NOT NULL DEFAULT '';
     ALTER TABLE memberships ADD COLUMN is_deleted INTEGER NOT NULL DEFAULT 0;
     UPDATE memberships SET
       record_id = numbered.place,
       name = (SELECT name FROM users WHERE id = user_id),
       joined_at = (SELECT created_at FROM tenants WHERE id = tenant_id)
     FROM (
       SELECT rowid AS row, row_number() OVER (PARTITION BY tenant_id ORDER BY role <> 'owner', rowid) AS place
       FROM memberships
     ) AS numbered
     WHERE numbered.row = memberships.rowid;
     CREATE UNIQUE INDEX memberships_record ON memberships (tenant_id, record_id)`,
    `CREATE TABLE inactive_spells (
       tenant_id INTEGER NOT NULL REFERENCES tenants ON DELETE CASCADE,
       user_id INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
       from_day TEXT NOT NULL,
       until_day TEXT
     );
     INSERT INTO inactive_spells (tenant_id, user_id, from_day)
       SELECT tenant_id, user_id, date('now', 'localtime') FROM memberships WHERE NOT is_active`,
    // Each held a copy of what their role might do when they were invited.
    `ALTER TABLE memberships DROP COLUMN permissions;
     ALTER TABLE memberships ADD COLUMN permissions TEXT`,
  ],
  routes: [
    userRoute("POST tenants", { body: businessForm }, ({ body, accounts, storage, user }) => {
      const name = body.name || user.name;
      // Comes before the business is created, because addMember copies the owner's name from this
      // row when it is given none.
      accounts.run("UPDATE users SET name = ? WHERE id = ?", name, user.id);
      const form = { ...body, phone: user.phone, state: stateCode(body) };
      const tenantId = createBusiness(storage, user.id, toFlavor(body.flavor), form);
      const tenants = businessesOf(accounts, user.id);
      // The user was read before the rename, so the new name is laid over it.
      return { user: { ...user, name, tenants }, tenant: tenants.find(({ id }) => id === tenantId) };
    }),

    userRoute("GET authentication/get-tenants/:id", {}, ({ accounts, user, pathId }) => {
      requireSelf(user, pathId());
      return { tenants: businessesOf(accounts, user.id) };
    }),

    userRoute(
      "POST tenants/verify-business-access",
      { body: z.object({ tenant_id: idField }) },
      ({ body, accounts, user }) => ({
        exists: businessesOf(accounts, user.id).some(({ id }) => id === body.tenant_id),
      }),
    ),

    businessRoute(
      "GET tenant-users/get-user-status/:phone",
      { afterSignOut: true },
      ({ accounts, member, user, request }) => {
        const phone = request.param("phone");
        // Members may ask about their own number, and only an owner about another's.
        if (phone !== user.phone) requireRight(member, "owner");
        const status = accounts.get(
          `SELECT is_active AS active_status FROM memberships JOIN users ON id = user_id
           WHERE tenant_id = ? AND phone = ?`,
          member.tenantId,
          phone,
        );
        // An inactive member still has a row, so they get a status of 0 and not this refusal. It
        // is for numbers without a membership in this business.
        if (!status) throw notFound("User");
        return status;
      },
    ),
  ],
};
