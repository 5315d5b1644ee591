/*
 * Offers the categories of one type in a picker whose value is a category id, and lets the user
 * create another without leaving the form. The form holds only the id; the row to show is looked
 * up in the list from `useCategories` on each render.
 */
import type { CategoryRow, CategoryType } from "#shared/records/catalogue.ts";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { translate } from "#ui/i18n/index.ts";
import { CategoryDialog } from "./CategoryDialog.tsx";
import { useCategories } from "./store.ts";

const categoryKind: PickerKind<CategoryRow> = { labelOf: (category) => category.name };

interface CategorySelectProps {
  type: CategoryType;
  label: string;
  placeholder?: string;
  value: number | null | undefined;
  onChange(id: number | null): void;
}

/** The category field of a form, from which a new category can be made on the spot. */
export function CategorySelect({ type, label, placeholder = "Select Category", value, onChange }: CategorySelectProps) {
  const options = useCategories(type);

  async function create() {
    // The promise gives no row when the dialog is cancelled, and the field then keeps its value.
    // The type is fixed, so the new category belongs in this list.
    const created = await openDialog<CategoryRow>((close) => <CategoryDialog type={type} onClose={close} />);
    if (created) onChange(created.id);
  }

  return (
    <Picker
      kind={categoryKind}
      label={translate(label)}
      placeholder={translate(placeholder)}
      options={options}
      value={options.find((category) => category.id === value)}
      onChange={(category) => onChange(category?.id ?? null)}
      clearable
      action={{ label: () => `+ ${translate("Create Category")}`, run: create }}
    />
  );
}
