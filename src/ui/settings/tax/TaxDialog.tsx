/*
 * Adds a tax, or edits the one it is given, in a single form. On submit the fields are validated,
 * their figures turned into numbers and the result sent through `createTax` or `editTax`; only
 * after success does the dialog notify and close.
 */
import { SimpleGrid, TextInput } from "@mantine/core";
import { isNotEmpty, useForm } from "@mantine/form";
import { toNumber } from "#shared/values/money.ts";
import type { TaxEntry } from "#ui/catalogue/index.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { belowHundred } from "#ui/core/kit/fields/rules.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { createTax, editTax } from "./actions.ts";

export function TaxDialog({ tax, onClose }: { tax?: TaxEntry; onClose(): void }) {
  const dispatch = useAppDispatch();
  // `??` replaces only a missing value, so a saved rate of 0 is shown as 0 and not as an empty
  // field.
  const form = useForm({
    initialValues: {
      code: tax?.code ?? "",
      label: tax?.label ?? "",
      rate: tax?.rate ?? "",
      cess_rate: tax?.cess_rate ?? "",
    },
    validate: {
      code: isNotEmpty(translate("Please enter tax code")),
      label: isNotEmpty(translate("Please enter tax label")),
      // Only the empty text counts as missing, so a rate of 0 goes on to `belowHundred`. The cess
      // rate has no such check and may stay empty.
      rate: (rate) => (rate === "" ? translate("Please enter tax rate") : belowHundred(rate)),
      cess_rate: belowHundred,
    },
    validateInputOnChange: ["rate", "cess_rate"],
  });

  async function save() {
    if (form.validate().hasErrors) return;
    // Both the initial and the present values pass through this, so that 18 and "18" do not count
    // as a change.
    const fieldsOf = ({ rate, cess_rate, ...texts }: typeof form.values) => ({
      ...texts,
      rate: toNumber(rate),
      cess_rate: toNumber(cess_rate),
    });
    const fields = fieldsOf(form.values);
    // Only fields that differ from those at opening. `editTax` reads the tax afresh and lays these
    // over it, so a rate changed elsewhere survives an edit of the label alone.
    const changes = changedFields(fieldsOf(form.getInitialValues()), fields);
    // `unwrap` throws when the action failed, which skips the success notice and leaves the dialog
    // open with its input. The code is taken from `tax`, as its field is disabled during an edit.
    await (tax ? dispatch(editTax({ code: tax.code, changes })) : dispatch(createTax(fields))).unwrap();
    notify.success(tax ? "Tax updated successfully" : "Tax added successfully");
    onClose();
  }

  return (
    <FormDialog
      title={tax ? "Edit Tax" : "Add Tax"}
      submitLabel={tax ? "Update" : "Add"}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <TextInput
        label={translate("Code")}
        placeholder={translate("Enter the Code")}
        withAsterisk
        disabled={Boolean(tax)}
        data-autofocus={!tax || undefined}
        {...form.getInputProps("code")}
      />
      <TextInput
        label={translate("Label")}
        placeholder={translate("Enter the Label")}
        withAsterisk
        {...form.getInputProps("label")}
      />
      <SimpleGrid cols={2}>
        <FigureInput
          label={translate("Rate (%)")}
          placeholder={translate("Enter the Rate %")}
          withAsterisk
          isPercentage
          {...form.getInputProps("rate")}
        />
        <FigureInput
          label={translate("CESS Rate")}
          placeholder={translate("Enter the Cess Rate")}
          isPercentage
          {...form.getInputProps("cess_rate")}
        />
      </SimpleGrid>
    </FormDialog>
  );
}
