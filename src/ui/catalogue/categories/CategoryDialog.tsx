/*
 * Holds the form that creates a category or edits an existing one, depending on whether `category`
 * is given. Saving validates, trims the name, dispatches the matching store action and hands the
 * saved row to `onClose`. Cancelling calls `onClose` with nothing, which is how callers tell the
 * two apart.
 */
import { Select, TextInput } from "@mantine/core";
import { isNotEmpty, useForm } from "@mantine/form";
import type { CategoryRow, CategoryType } from "#shared/records/catalogue.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { addCategory, type CategoryFields, categoryTypes, editCategory } from "./store.ts";

interface CategoryDialogProps {
  /** The category to edit; without one, a new category is made. */
  category?: CategoryRow;
  /** Fixes the type of a new category. */
  type?: CategoryType;
  onClose(saved?: CategoryRow): void;
}

export function CategoryDialog({ category, type, onClose }: CategoryDialogProps) {
  const dispatch = useAppDispatch();
  // The type comes from the edited category, then from the fixed `type`, then falls back to
  // "product". `isNotEmpty` also turns down a name made only of spaces, so trimming in `save`
  // can't leave it blank.
  const form = useForm<CategoryFields>({
    initialValues: { name: category?.name ?? "", type: category?.type ?? type ?? "product" },
    validate: { name: isNotEmpty(translate("Please Enter Category Name")) },
  });

  async function save() {
    if (form.validate().hasErrors) return;
    const fields = { ...form.values, name: form.values.name.trim() };
    // An edit sends only the fields that differ from the initial values, so `editCategory` can lay
    // them over the newest stored row. `unwrap` throws on failure, which skips the success message
    // and keeps `onClose` from being called.
    const saved = await (category
      ? dispatch(editCategory({ id: category.id, changes: changedFields(form.getInitialValues(), fields) }))
      : dispatch(addCategory(fields))
    ).unwrap();
    notify.success(category ? "Category updated successfully" : "Category created successfully");
    onClose(saved);
  }

  return (
    <FormDialog
      title={category ? "Edit Category" : "Create New Category"}
      submitLabel={category ? "Submit" : "Save"}
      isDirty={!type && form.isDirty()}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <Select
        label={translate("Category Type")}
        data={translateOptions(categoryTypes)}
        disabled={type !== undefined}
        {...form.getInputProps("type")}
      />
      <TextInput
        label={translate("Category Name")}
        placeholder={translate("Enter Category Name")}
        withAsterisk
        data-autofocus
        {...form.getInputProps("name")}
      />
    </FormDialog>
  );
}
