/*
 * Shows the form of a lead and saves it, as an edit when a lead was given and as a new one
 * otherwise. Saving validates, trims the name, sends either the changes or all fields, and closes
 * only after success. A mobile number that is already taken comes back as an error on its field,
 * with the form still open. `openLeadForm` shows the form as a dialog, while `CreateLeadPage`
 * mounts it directly.
 */
import { Select, TextInput } from "@mantine/core";
import { isNotEmpty, matches, useForm } from "@mantine/form";
import { errorMessage } from "#shared/errors.ts";
import type { LeadFields, LeadGraph, ProductRow } from "#shared/records/index.ts";
import { today } from "#shared/time/dates.ts";
import { membershipPackages } from "#ui/catalogue/index.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { phoneInput } from "#ui/core/kit/fields/inputFilters.ts";
import { leadOn } from "#ui/core/kit/fields/leadOn.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { followUpDay } from "./followUps.ts";
import { leadStatuses } from "./LeadStatusTag.tsx";
import { createLead, editLead } from "./store.ts";

const packageKind: PickerKind<Pick<ProductRow, "id" | "name" | "code">> = {
  labelOf: ({ name }) => name,
  // The code can be searched too, although the label shows only the name.
  keywordsOf: ({ name, code }) => [name, code],
  empty: "Please create new package.",
};

/** Edits the lead, or makes a new one. */
export function LeadDialog({ lead, onClose }: { lead?: LeadGraph; onClose(): void }) {
  const dispatch = useAppDispatch();
  const { data: packages, error: packagesError } = useQuery(membershipPackages);
  // The stored number is trimmed because a space around it would fail the pattern below. That
  // pattern accepts an empty number and up to ten digits; an eleventh digit or a letter is
  // refused.
  const form = useForm({
    initialValues: {
      name: lead?.name ?? "",
      mobile: lead?.mobile?.trim() ?? "",
      product_id: lead?.product_id ?? null,
      followup_date: (lead && followUpDay(lead)) || null,
      lead_status: lead?.lead_status ?? "new",
    } satisfies Partial<LeadFields>,
    validate: {
      name: isNotEmpty(translate("Name is required")),
      mobile: matches(/^\d{0,10}$/, translate("Invalid phone number")),
    },
  });
  // An imported lead may name any product.
  const product = [...(packages ?? []), lead?.product].find((entry) => entry?.id === form.values.product_id);
  // A status that is not offered stays in the list if the lead already has it, or the field would
  // have no option for its own value. A lead that is "open" gets New, Open, Interested and Not
  // Interested; a new lead gets the same without Open.
  const statuses = leadStatuses.filter(({ value, isOffered }) => isOffered || value === lead?.lead_status);

  async function save() {
    if (form.validate().hasErrors) return;
    const fields = { ...form.values, name: form.values.name.trim() };
    // Compared after the trimming, so a space typed behind the name does not count as a change.
    const changed = changedFields(form.getInitialValues(), fields);
    try {
      // `unwrap` turns a failed action into a throw. Without it the catch would not run, and a
      // refused save would still report success and close the form.
      await (lead ? dispatch(editLead({ id: lead.id, fields: changed })) : dispatch(createLead(fields))).unwrap();
    } catch (error) {
      // The back end tests a new or changed number against the other open leads.
      if (!errorMessage(error).startsWith("Lead with mobile number")) throw error;
      // Returning here skips the notice and `onClose`, so what was typed stays. Other errors are
      // thrown on to the form dialog, which called `save`.
      return form.setFieldError("mobile", translate("This mobile number already exists in leads."));
    }
    notify.success(lead ? "Lead Updated Successfully" : "Lead Created Successfully");
    onClose();
  }

  // The picker's options stay undefined until the packages are read, and become an empty list if
  // the reading failed, with the error shown at the field. Clearing the picker stores null as the
  // product.
  return (
    <FormDialog title={lead ? "Edit Lead" : "Create Lead"} isDirty={form.isDirty()} onSubmit={save} onClose={onClose}>
      <TextInput
        label={translate("Name")}
        placeholder={translate("Enter name")}
        withAsterisk
        data-autofocus
        onKeyDown={(event) => {
          // A save would leave out the number that is typed next.
          if (chordOf(event) === "Enter" && !form.values.mobile && leadOn(event.currentTarget)) event.preventDefault();
        }}
        {...form.getInputProps("name")}
      />
      <TextInput
        label={translate("Mobile")}
        placeholder={translate("Enter mobile number")}
        {...phoneInput(form.getInputProps("mobile"))}
      />
      <Picker
        kind={packageKind}
        label={translate("Select Product")}
        placeholder={translate("Search by Name")}
        options={packages ?? (packagesError ? [] : undefined)}
        value={product}
        error={packagesError && translate(packagesError)}
        clearable
        onChange={(chosen) => form.setFieldValue("product_id", chosen?.id ?? null)}
      />
      <DateField
        label={translate("Follow-up Date")}
        placeholder={translate("Select Date")}
        minDate={today()}
        clearable
        {...form.getInputProps("followup_date")}
      />
      <Select
        label={translate("Lead Status")}
        data={translateOptions(statuses)}
        {...form.getInputProps("lead_status")}
      />
    </FormDialog>
  );
}

export const openLeadForm = (lead?: LeadGraph) => openDialog((close) => <LeadDialog lead={lead} onClose={close} />);
