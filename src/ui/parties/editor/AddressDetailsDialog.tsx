/*
 * Edits one address in a form of its own and hands the result back through `onClose`, without
 * storing anything itself. The dialog component owns the form and passes it to the block of
 * address fields, where a full pincode starts `fillPlace` on that same form. Saving first awaits
 * `placeFilled`, then validates and reads the values, so the order of these steps decides what the
 * caller receives.
 */
import { Checkbox, SimpleGrid, Textarea, TextInput } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { fillPlace, placeFilled } from "#ui/core/kit/fields/fillPlace.ts";
import { digitInput, limited, phoneInput } from "#ui/core/kit/fields/inputFilters.ts";
import { StateSelect } from "#ui/core/kit/fields/StateSelect.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { AddressForm } from "./partyForm.ts";
import { phoneFault } from "./rules.ts";

function AddressFields({ form }: { form: UseFormReturnType<AddressForm> }) {
  // Replaces the form's own change handler for the pincode, so it has to store the text itself
  // before anything else.
  function changePincode(pincode: string) {
    form.setFieldValue("pincode", pincode);
    // Runs only at the sixth digit: "60000" just stores the text, "600001" also calls `fillPlace`.
    if (pincode.length === 6) fillPlace(form, pincode);
  }

  return (
    <>
      <Textarea
        label={translate("Address")}
        placeholder={translate("Enter billing address")}
        rows={2}
        withAsterisk
        {...form.getInputProps("address")}
      />
      <SimpleGrid cols={3} spacing="sm">
        <TextInput
          label={translate("Pincode")}
          placeholder={translate("Enter Pincode")}
          withAsterisk
          {...limited(digitInput({ ...form.getInputProps("pincode"), onChange: changePincode }), 6)}
        />
        <TextInput label={translate("City")} placeholder={translate("Enter City")} {...form.getInputProps("city")} />
        <StateSelect label={translate("State")} {...form.getInputProps("state")} />
      </SimpleGrid>
    </>
  );
}

interface AddressDetailsDialogProps {
  address: AddressForm;
  /** Stands in for the number of an address that has none of its own. */
  partyPhone: string;
  /**
   * Gets the form's values after a save, and nothing after a cancel.
   */
  onClose(saved?: AddressForm): void;
}

/** Works on a copy, so Cancel leaves the party's addresses and its default as they were. */
export function AddressDetailsDialog({ address, partyPhone, onClose }: AddressDetailsDialogProps) {
  // An empty number is checked as the party's number, yet it stays empty in the saved address.
  const form = useForm<AddressForm>({
    initialValues: address,
    validate: { phone_number: (phone) => phoneFault(phone || partyPhone) },
  });

  async function save() {
    // Has to come before `getValues`, or the address could be handed back without what is still
    // being filled in.
    await placeFilled();
    if (form.validate().hasErrors) return;
    const saved = form.getValues();
    // Neither field has a rule in `validate`, so they are checked here. An address of blanks alone
    // counts as empty. Throwing keeps `onClose` from being reached.
    if (!saved.address.trim() || !saved.pincode) throw new Error(translate("Please Fill The Details"));
    onClose(saved);
  }

  return (
    <FormDialog
      title="Address Details"
      size={620}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={() => onClose()}
      actions={
        <Checkbox label={translate("Mark as Default")} {...form.getInputProps("status", { type: "checkbox" })} />
      }
    >
      <SimpleGrid cols={3} spacing="sm">
        <TextInput
          label={translate("Name")}
          placeholder={translate("Enter Name")}
          data-autofocus
          {...form.getInputProps("name")}
        />
        <TextInput
          label={translate("Mobile Number")}
          placeholder={translate("Enter Mobile Number")}
          {...phoneInput(form.getInputProps("phone_number"))}
        />
        <TextInput label={translate("Label")} placeholder={translate("Enter Label")} {...form.getInputProps("label")} />
      </SimpleGrid>
      <AddressFields form={form} />
    </FormDialog>
  );
}
