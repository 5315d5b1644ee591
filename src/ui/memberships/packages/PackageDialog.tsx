/*
 * Asks for the name and code of a package and saves them, as a new package or as changes to the
 * stored one. The same form serves both: whether a stored package is given decides the title, the
 * action dispatched and the message. Values pass through packageRules, then toPackageFields, then
 * the store, and the saved id travels through onClose to whoever awaits openPackageDialog.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { type MembershipPackage, membershipPackages } from "#ui/catalogue/index.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { packageRules, toPackageFields } from "./packageForm.ts";
import { createPackageProduct, editPackageProduct } from "./store.ts";

function PackageDialog({ stored, onClose }: { stored?: MembershipPackage; onClose(savedId?: number): void }) {
  const dispatch = useAppDispatch();
  const { data: packages, loading } = useQuery(membershipPackages);
  // The rules compare with the loaded packages. While these are still loading the list is empty
  // and every name would seem free, so the submit button stays disabled until then.
  const form = useForm({
    initialValues: { name: stored?.name ?? "", code: stored?.code ?? "" },
    validate: packageRules(packages ?? [], stored),
  });

  async function save() {
    if (form.validate().hasErrors) return;
    const fields = toPackageFields(form.values, stored);
    // Both sides of the comparison go through toPackageFields with the same stored package. Fields
    // without an input, such as the prices, are therefore equal on both, and a blank typed after
    // the name makes no difference. A failed save throws at unwrap, so neither the message nor the
    // closing below is reached.
    const saved = await (stored
      ? dispatch(
          editPackageProduct({
            id: stored.id,
            fields: changedFields(toPackageFields(form.getInitialValues(), stored), fields),
          }),
        )
      : dispatch(createPackageProduct(fields))
    ).unwrap();
    notify.success(stored ? "Package updated successfully" : "Package created successfully");
    onClose(saved.id);
  }

  return (
    <FormDialog
      title={stored ? "Edit Package" : "Create Package"}
      isDirty={form.isDirty()}
      submitDisabled={!packages && loading}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <TextInput label={translate("Name")} withAsterisk data-autofocus {...form.getInputProps("name")} />
      <TextInput label={translate("Code")} withAsterisk {...form.getInputProps("code")} />
    </FormDialog>
  );
}

/** Creates a package or edits the given one. Resolves with its id, or with nothing when cancelled. */
export const openPackageDialog = (stored?: MembershipPackage) =>
  openDialog<number>((close) => <PackageDialog stored={stored} onClose={close} />);
