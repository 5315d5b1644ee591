/*
 * Lists the combos in a searchable table and opens the clicked one in a dialog. The same actions
 * component serves both places, as icons in a row and as named buttons in the dialog. Only the id
 * of the open combo is kept in state, and the record is looked up in the query's data on each
 * render. Item texts also need the products, which load separately from the combos.
 */
import { Group, Text } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import type { Combo } from "#shared/records/combos.ts";
import { CreateButton, DeleteButton, IconButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { actionsColumn, type Column, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { selectProductsById, useProducts } from "../products/store.ts";
import { ComboDialog } from "./ComboDialog.tsx";
import { componentsOf, componentsText } from "./comboFigures.ts";
import { deleteCombo, useCombos } from "./store.ts";

/**
 * Staff can edit but get no delete button. `named` switches both buttons to the form used in the
 * dialog.
 */
function ComboActions({ combo: { id }, named }: { combo: Combo; named?: boolean }) {
  const navigate = useNavigate();
  const isStaff = useAppSelector(selectIsStaff);
  const EditButton = named ? ToolButton : IconButton;
  return (
    <>
      <EditButton label="Edit" icon={IconPencil} onClick={() => navigate(`/catalog/combos/edit/${id}`)} />
      {!isStaff && <DeleteButton named={named} action={() => deleteCombo(id)} message="Combo deleted successfully" />}
    </>
  );
}

/**
 * A component and not a plain cell function, because it needs hooks to read the products.
 */
function ComponentList({ combo }: { combo: Combo }) {
  const products = useAppSelector(selectProductsById);
  // Until the products arrive nothing is shown, since each item would otherwise appear as a
  // deleted one, such as "#1 x2". A combo without items shows "-".
  const isLoading = !useProducts().data;
  return isLoading ? null : componentsText(componentsOf(combo, products)) || "-";
}

const columns: Column<Combo>[] = [
  textColumn("Name", (combo) => combo.name, { width: 240 }),
  textColumn("Code", (combo) => combo.code, { width: 140 }),
  moneyColumn("Sale Price", (combo) => combo.sale_price, { width: 120 }),
  { header: "Items", cell: (combo) => <ComponentList combo={combo} /> },
  actionsColumn((combo) => <ComboActions combo={combo} />, "Actions"),
];

export default function ComboListPage() {
  const navigate = useNavigate();
  const query = useCombos();
  const table = useTable(query.data, columns);
  const [openId, setOpenId] = useState<number>();
  // Looking the combo up by id means the dialog shows the current record after a reload, and
  // disappears once the combo is no longer in the data, as after a deletion.
  const opened = query.data?.find(({ id }) => id === openId);
  return (
    <Page
      title="Combos"
      actions={<CreateButton label="New Combo" onClick={() => navigate("/catalog/combos/create")} />}
    >
      <Group justify="space-between">
        <Text fw={600}>{translate("Combo Products")}</Text>
        <SearchInput w={240} placeholder="Search combos..." value={table.search} onChange={table.setSearch} />
      </Group>
      <DataTable
        label="Combos"
        table={table}
        query={query}
        empty="No combo products found. Please create a new combo."
        onRowClick={({ id }) => setOpenId(id)}
        fill
      />
      {opened && (
        <ComboDialog
          combo={opened}
          actions={<ComboActions named combo={opened} />}
          onClose={() => setOpenId(undefined)}
        />
      )}
    </Page>
  );
}
