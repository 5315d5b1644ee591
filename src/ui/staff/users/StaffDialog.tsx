/*
 * Shows one form for two tasks: inviting a new user, or editing an existing one when `user` is
 * given. The form's values pass through validation into `save`, which sends either a whole
 * invitation or only the changed fields. Both actions end after the user lists have been read
 * again, so the success notice and the closing come last. A failure throws out of `save` before
 * that point, and `onClose` is not called.
 */
import { Select, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { RoleId, StaffUser } from "#shared/records/staff.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { limited, phoneInput } from "#ui/core/kit/fields/inputFilters.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { selectIsOwner } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { roleName } from "./roles.ts";
import { createInviteUser, placementOf, updateInviteUser, useAllUsers } from "./store.ts";

const statuses = [
  { value: "1", label: "Active" },
  { value: "0", label: "Inactive" },
];

/**
 * Only the length is judged here: 9 or 11 characters are refused, and an empty field gets its own
 * message.
 */
function phoneFault(phone: string): string | null {
  if (phone === "") return translate("Please Enter Mobile Number");
  return phone.length === 10 ? null : translate("Enter a 10-digit mobile number");
}

interface StaffDialogProps {
  /** The user to edit; without one, a user is invited. */
  user?: StaffUser;
  /** The business's users, whose numbers cannot be invited again. */
  users: readonly StaffUser[];
  onClose(): void;
}

export function StaffDialog({ user, users, onClose }: StaffDialogProps) {
  const dispatch = useAppDispatch();
  // An owner may hand out roles 2 and 3, anybody else only role 3. The first entry is also the
  // preselected role of an invitation: 2 for an owner, 3 otherwise.
  const roles: RoleId[] = useAppSelector(selectIsOwner) ? [2, 3] : [3];
  const everybody = useAllUsers();
  // A user cannot report to themselves, so an edit leaves out the user's own record. An invitation
  // has no record yet and leaves out everybody with role 3 instead. Until the list has loaded
  // there is nothing to choose.
  const superiors = everybody.data?.filter((other) => (user ? other.id !== user.id : other.role_id !== 3)) ?? [];
  // An empty or zero `reports_to` becomes null, which the select shows as no choice. For an
  // invitation `is_active` starts as "0", but it is never sent, since only the edit branch reads
  // it.
  const form = useForm({
    initialValues: {
      name: user?.name ?? "",
      phone: user?.phone ?? "",
      role_id: user?.role_id ?? roles[0] ?? null,
      reports_to: user?.reports_to || null,
      is_active: user?.is_active === 1 ? "1" : "0",
    },
    validate: ({ phone, role_id }) => {
      // The phone is read-only in an edit, so an old number that breaks the rule must not block
      // saving. In an invitation its fault is reported first, and a missing role only once the
      // number passes.
      const fault = user ? null : phoneFault(phone);
      if (fault) return { phone: fault };
      return role_id ? {} : { role_id: translate("please enter the any of the role") };
    },
  });

  async function save() {
    const { name, phone, role_id, reports_to, is_active } = form.values;
    // The role can be cleared in an invitation, so the second test also narrows its type from null
    // for the code below.
    if (form.validate().hasErrors || !role_id) return;
    const placement = { name, role_id, reports_to: reports_to ?? ("" as const) };
    if (user) {
      // Only differences are sent on, because `updateInviteUser` lays them over the record it
      // reads anew from the server. If someone else has meanwhile changed the role and this form
      // changes only the name, that role survives.
      const changes = changedFields(placementOf(user), { ...placement, is_active: Number(is_active) });
      const saved = await dispatch(updateInviteUser({ id: user.id, changes }));
      // Dispatching a failed action does not throw, so the rejection has to be looked for. Without
      // this the success notice would follow a failed update.
      if (updateInviteUser.rejected.match(saved)) throw new Error("Error while updating user. Please try again later.");
    } else {
      // Stored numbers may carry spaces at their ends, so they are trimmed before the comparison.
      // This check sees only the users the caller passed in.
      if (users.some((other) => other.phone.trim() === phone)) throw new Error("Staff number already exists.");
      await dispatch(createInviteUser({ ...placement, phone })).unwrap();
    }
    notify.success(user ? "User updated successfully..!" : "User invited successfully..!");
    onClose();
  }

  return (
    <FormDialog
      title={user ? "Edit Staff" : "Invite New Staff"}
      submitLabel={user ? "update" : "Add"}
      isDirty={!user && form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <TextInput
        data-autofocus
        label={translate("Name")}
        placeholder={translate("Please Enter Name")}
        {...limited(form.getInputProps("name"), 100)}
      />
      <TextInput
        withAsterisk={!user}
        readOnly={Boolean(user)}
        variant={user ? "filled" : undefined}
        label={translate("Mobile Number")}
        placeholder={translate("Please Enter Mobile Number")}
        {...phoneInput(form.getInputProps("phone"))}
      />
      <Select<number>
        clearable
        label={translate("Reports To")}
        placeholder={translate("Please select the Reports To")}
        nothingFoundMessage={translate(everybody.error ?? (user ? "No User" : "No Users Found"))}
        data={superiors.map(({ zentrova_id, name, phone }) => ({ value: zentrova_id, label: name || phone }))}
        {...form.getInputProps("reports_to")}
      />
      <Select<RoleId>
        withAsterisk
        clearable={!user}
        label={translate("Role")}
        placeholder={translate("Please select the role")}
        data={roles.map((role) => ({ value: role, label: roleName(role) }))}
        {...form.getInputProps("role_id")}
      />
      {user && (
        <Select label={translate("Status")} data={translateOptions(statuses)} {...form.getInputProps("is_active")} />
      )}
    </FormDialog>
  );
}
