/*
 * Lists, invites, changes and deletes the users of a business. A person has an account, known here
 * as zentrova_id, and a membership that holds their role, name and superior in this business. The
 * address of a change or deletion carries the record id, so otherUser translates it and turns away
 * callers who aim at themselves. Putting a user out also closes their access: updateUser calls
 * dismissUser, and deleteUser calls closeTerminalsOf after the removal.
 */
import { z } from "zod";
import { type StaffUser, staffRoles } from "#shared/records/staff.ts";
import { accountOf } from "../accounts/accounts.ts";
import { addMember, noteActivity } from "../businesses/businesses.ts";
import { requireRight } from "../frame/access.ts";
import { idField, phoneField } from "../frame/fields.ts";
import { forbidden, invalid, notFound } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { closeTerminalsOf, dismissUser } from "../terminals/terminals.ts";
import { nameText, optionalId } from "./fields.ts";
import { findStaffUser, removeUser, staffUsers } from "./users.ts";

/**
 * Only the roles 2 and 3 can be given, so no invitation or change can make somebody an owner.
 */
const placement = z.object({ role_id: idField.pipe(z.literal([2, 3])), name: nameText, reports_to: optionalId });
const invitation = placement.extend({ phone: phoneField, tenant_id: optionalId });
/**
 * The transform matters for the text "0", which would be truthy and pass as active in updateUser.
 */
const update = placement.extend({ is_active: z.literal([0, 1, "0", "1"]).transform(Number) });

function invite(call: BusinessCall & { body: z.output<typeof invitation> }) {
  const { accounts, member, body } = call;
  const role = staffRoles[body.role_id];
  // The route asks only for the "setting" right, which admins have too; this keeps the making of
  // further admins to the owner.
  if (role === "admin") requireRight(member, "owner");
  if (body.tenant_id !== null && body.tenant_id !== member.tenantId) throw forbidden();
  if (staffUsers(call).some(({ phone }) => phone === body.phone)) throw invalid("Staff number already exists.");
  // An id that is not a user of this business gives undefined, falls back on 3 and is refused just
  // like a staff member.
  if (body.reports_to !== null && (findStaffUser(call, body.reports_to)?.role_id ?? 3) === 3) {
    throw invalid("A new user reports to the owner or to an admin.");
  }
  // This comes after all the checks, so a refused invitation leaves no account behind.
  const userId = accountOf(accounts, body.phone, body.name).id;
  addMember(accounts, {
    tenantId: member.tenantId,
    userId,
    role,
    // The name of an existing account is not this business's to learn.
    name: body.name || body.phone,
    reportsTo: body.reports_to,
  });
  return { message: "User invited successfully", data: findStaffUser(call, userId) };
}

/** The user of the record that the address names, who is never the caller. */
function otherUser(call: BusinessCall): StaffUser {
  const recordId = call.pathId();
  const user = staffUsers(call).find(({ id }) => id === recordId);
  if (!user) throw notFound("User");
  if (user.zentrova_id === call.user.id) throw forbidden("You cannot change or delete your own user.");
  return user;
}

function updateUser(call: BusinessCall & { body: z.output<typeof update> }) {
  const { zentrova_id: userId, phone } = otherUser(call);
  const { role_id, name, reports_to, is_active } = call.body;
  // Null means that the user reports to nobody. Unlike in invite, the superior may be of any role,
  // but not the user themselves.
  if (reports_to !== null && (reports_to === userId || !findStaffUser(call, reports_to))) {
    throw invalid("A user reports to another user of this business.");
  }
  call.accounts.run(
    `UPDATE memberships
     SET role = :role, name = :name, reports_to = :reports_to, is_active = :is_active
     WHERE tenant_id = :tenantId AND user_id = :userId`,
    {
      role: staffRoles[role_id],
      name: name || phone,
      reports_to,
      is_active,
      tenantId: call.member.tenantId,
      userId,
    },
  );
  noteActivity(call.accounts, { tenantId: call.member.tenantId, userId }, is_active === 1);
  // The membership is already marked inactive when the user is dismissed.
  if (!is_active) dismissUser(call, userId);
  return { message: "User updated successfully", data: findStaffUser(call, userId) };
}

function deleteUser(call: BusinessCall) {
  // The account id has to be read before the removal, as both calls below need it.
  const { zentrova_id: userId } = otherUser(call);
  removeUser(call, userId);
  closeTerminalsOf(call, userId);
  return { message: "User deleted successfully" };
}

export const userRoutes = [
  businessRoute("GET tenant-users/all", {}, staffUsers),
  businessRoute("GET tenant-users/tenant-all-users", {}, staffUsers),
  // Records name their people from this one.
  businessRoute("GET tenant-users/all-users-details", {}, (call) => staffUsers(call, { withDeleted: true })),
  businessRoute("GET tenant-users/all-trainers-details", {}, (call) =>
    staffUsers(call).filter((user) => user.is_active),
  ),
  businessRoute("POST tenants/invite-user", { needs: "setting", body: invitation }, invite),
  businessRoute("PUT tenant-users/:id", { needs: "owner", body: update }, updateUser),
  businessRoute("DELETE tenant-users/:id", { needs: "owner" }, deleteUser),
];
