/*
 * Shows one price list in a dialog, with its general details above the products it applies to. The
 * list comes in ready from the caller, but the product rows are worked out here from the list and
 * the product catalogue in the store. Editing leads to another route, whereas deleting and closing
 * are left to the caller. The two text helpers are exported so that other views can word the type
 * and the rate in the same way.
 */
import { Badge, SimpleGrid, Stack, Title } from "@mantine/core";
import { IconPencil, IconTrash } from "@tabler/icons-react";
import { useMemo } from "react";
import { useNavigate } from "react-router";
import type { PriceList } from "#shared/records/priceLists.ts";
import { formatDate } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toNumber } from "#shared/values/money.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { RecordDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { selectProductsById, useProducts } from "../products/store.ts";
import { appliedProducts } from "./items.ts";

/**
 * Any type other than "product" reads as a package.
 */
export const typeText = ({ type }: PriceList) => (type === "product" ? translate("Product") : translate("Package"));
export const rateText = ({ discount_rate }: PriceList) => `${toNumber(discount_rate)}%`;

function PriceListGeneralDetails({ list }: { list: PriceList }) {
  // Without the flag both days stay blank, even if the record holds some.
  const isTimeBased = isFlagOn(list.is_time_based);
  return (
    <>
      <Title order={3} fz="md">
        {translate("General Details")}
      </Title>
      <SimpleGrid cols={6}>
        <Detail label="Name">{list.name}</Detail>
        <Detail label="Code">{list.code}</Detail>
        <Detail label="Type">{typeText(list)}</Detail>
        <Detail label="Discount rate">{rateText(list)}</Detail>
        <Detail label="Start Date">{isTimeBased && formatDate(list.start_date)}</Detail>
        <Detail label="End Date">{isTimeBased && formatDate(list.end_date)}</Detail>
      </SimpleGrid>
    </>
  );
}

type Applied = ReturnType<typeof appliedProducts>[number];

const columns = [
  textColumn<Applied>("Product Name", (row) => row.name),
  textColumn<Applied>("Code", (row) => row.code),
];

function PriceListAppliedProducts({ list }: { list: PriceList }) {
  const products = useProducts();
  const catalogue = useAppSelector(selectProductsById);
  // The same array is kept until the list or the catalogue changes, so other renders do not work
  // the rows out again.
  const rows = useMemo(() => appliedProducts(list, catalogue), [list, catalogue]);
  // Rows are held back until the products have loaded. Until then the catalogue may be incomplete,
  // and the table would show too few products or claim that none are applied.
  const table = useTable(products.data && rows, columns);
  return (
    <>
      <Title order={3} fz="md">
        {translate("Applied Products")}
      </Title>
      <DataTable label="Applied Products" table={table} query={products} empty="No products applied" fill />
    </>
  );
}

export function PriceListDetails({ list, onDelete, onClose }: { list: PriceList; onDelete(): void; onClose(): void }) {
  const navigate = useNavigate();
  // Staff get no Delete button. This only hides the action here, and the caller's `onDelete` does
  // not check the role.
  const isStaff = useAppSelector(selectIsStaff);
  const actions = (
    <>
      <ToolButton label="Edit" icon={IconPencil} onClick={() => navigate(`/catalog/priceList/edit/${list.id}`)} />
      {!isStaff && <ToolButton label="Delete" icon={IconTrash} color="red" onClick={onDelete} />}
    </>
  );
  // Both parts sit in a column with a minimum height of zero, which lets the column shrink to the
  // dialog so that the table can fill what is left.
  const details = (
    <Stack gap="sm" flex={1} mih={0}>
      <PriceListGeneralDetails list={list} />
      <PriceListAppliedProducts list={list} />
    </Stack>
  );
  return (
    <RecordDialog
      title={list.name}
      badge={<Badge>{typeText(list)}</Badge>}
      actions={actions}
      tabs={[{ key: "details", title: "Details", component: details }]}
      onClose={onClose}
    />
  );
}
