/*
 * Lists the categories in a table that can be filtered, exported and refreshed, with buttons to
 * create, edit and delete. The rows come from the `categories` query, and `useTable` pairs them
 * with the columns. Creating and editing share one dialog, which saves by itself, so the page
 * ignores what it returns. Deleting first counts the products that would be affected.
 */
import { Group } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import type { CategoryRow } from "#shared/records/catalogue.ts";
import { toNumber } from "#shared/values/money.ts";
import {
  CreateButton,
  DeleteButton,
  ExportButton,
  IconButton,
  RefreshButton,
  ResetButton,
} from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { exportRowsAsCsv, withExportStamp } from "#ui/core/kit/download.ts";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { actionsColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { SyncStatusCell } from "#ui/core/kit/table/SyncStatusCell.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { products } from "../products/store.ts";
import { CategoryDialog } from "./CategoryDialog.tsx";
import { categories, categoryTypes, deleteCategory } from "./store.ts";

/**
 * Without a category the dialog makes a new one; with a category it edits that one.
 */
const openCategory = (category?: CategoryRow) =>
  openDialog<CategoryRow>((close) => <CategoryDialog category={category} onClose={close} />);

/**
 * Hands `DeleteButton` an action that is not yet dispatched, together with a note worked out on
 * demand, so listing the rows costs no product lookup.
 */
function DeleteCategoryButton({ category }: { category: CategoryRow }) {
  const dispatch = useAppDispatch();
  async function note() {
    // `unwrap` makes a failed fetch reject, so it can't pass for a count of zero.
    const catalogue = await dispatch(products.fetch()).unwrap();
    // `toNumber` comes first because `===` would not match an id held as text. If three products
    // carry category 4, deleting it gives a note ending in 3; with no such products the note is
    // empty.
    const count = catalogue.products.filter(({ category_id }) => toNumber(category_id) === category.id).length;
    return count > 0 ? `${translate("Products that lose their category:")} ${count}` : "";
  }
  return <DeleteButton action={() => deleteCategory(category)} message="Category deleted successfully" note={note} />;
}

/**
 * Kept outside the component so that the array stays the same one between renders.
 */
const columns = [
  textColumn<CategoryRow>("Name", (category) => category.name, {
    filter: { kind: "text", placeholder: "Enter a Category Name" },
  }),
  textColumn<CategoryRow>("Category Type", (category) => category.type, {
    // The row holds a value such as "expense", and the cell shows its label, "Expense".
    cell: (category) => labelOf(categoryTypes, category.type),
    filter: { kind: "select", placeholder: "Choose a Category Type", options: categoryTypes },
  }),
  actionsColumn<CategoryRow>(
    (category) => (
      <SyncStatusCell row={category}>
        <IconButton label="Edit" icon={IconPencil} onClick={() => openCategory(category)} />
        <DeleteCategoryButton category={category} />
      </SyncStatusCell>
    ),
    "Actions",
  ),
];

export default function CategoriesPage() {
  const query = useQuery(categories);
  const table = useTable(query.data, columns);

  function exportRows() {
    // Picks the fields to export, so the CSV carries the stored type value and not the label seen
    // in the table.
    const records = table.rows.map(({ id, name, type }) => ({ id, name, type }));
    exportRowsAsCsv(records, withExportStamp("category"));
  }

  return (
    <Page
      title="Categories"
      beside={<RefreshButton onClick={query.refresh} />}
      actions={<CreateButton label="Create Category" onClick={() => openCategory()} />}
    >
      <Group gap="sm">
        <ResetButton onClick={table.resetFilters} />
        <ExportButton onClick={exportRows} />
      </Group>
      <DataTable label="Categories" table={table} query={query} fill />
    </Page>
  );
}
