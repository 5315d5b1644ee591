/*
 * Renders three read-only views of one product: its stock movements, its trade with each party and
 * its edit history. Each component takes a product id, reads the matching query of store.ts
 * through useQuery and passes the result on to a shared table component. The column sets and edit
 * rules are built once at module level, so each render hands over the same objects.
 */
import { voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import { formatQuantity, toNumber } from "#shared/values/money.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { taxModeText } from "#ui/core/kit/history/changes.ts";
import { EditHistoryTable } from "#ui/core/kit/history/EditHistoryTable.tsx";
import { dateColumn, moneyColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { remarkOptions } from "../form/StockAdjustmentDialog.tsx";
import { partyWiseReport, productEdits, type StockLogEntry, stockReport } from "./store.ts";

/**
 * An entry without a type hands back that empty value itself, so voucherTypeLabel is not called
 * with null.
 */
const stockColumns = [
  dateColumn<StockLogEntry>("Date", (entry) => entry.created_at),
  textColumn<StockLogEntry>("Voucher Type", (entry) => entry.type && translate(voucherTypeLabel(entry.type))),
  numberColumn<StockLogEntry>("Quantity", (entry) => entry.quantity, {
    width: 120,
    // The quantity may be null, so it goes through toNumber before it is formatted. The accessor
    // above still returns the raw figure.
    cell: (entry) => formatQuantity(toNumber(entry.quantity)),
  }),
  textColumn<StockLogEntry>("Remarks", (entry) => labelOf<string | null>(remarkOptions, entry.remarks)),
];

export function ProductStockReport({ productId }: { productId: number }) {
  const query = useQuery(stockReport, { id: productId });
  const table = useTable(query.data, stockColumns);
  return <DataTable label="Stock Report" table={table} query={query} empty="No stock report for this product.." fill />;
}

/**
 * The row type follows what getPartyReport returns, so a renamed field there fails to compile
 * here.
 */
type PartyRow = ApiData<"getPartyReport">[number];

/**
 * The side picks the fields by name: "sales" reads sales_count and sales_unit, "purchase" reads
 * purchase_count and purchase_unit.
 */
const quantityColumn = (header: string, side: "sales" | "purchase") =>
  numberColumn<PartyRow>(header, (row) => row[`${side}_count`], {
    // A row without a unit gets an empty text after the figure, as the template would otherwise
    // print "null" or "undefined".
    cell: (row) => `${formatQuantity(toNumber(row[`${side}_count`]))} ${row[`${side}_unit`] ?? ""}`,
  });

const salesColumns = [
  textColumn<PartyRow>("Party Name", (row) => row.party_value?.name),
  quantityColumn("Sales Quantity", "sales"),
  moneyColumn<PartyRow>("Sales Amount", (row) => row.sales_total),
];

/**
 * Begins with the sales columns themselves, so a change to those shows in both variants of the
 * report.
 */
const tradeColumns = [
  ...salesColumns,
  quantityColumn("Purchase Quantity", "purchase"),
  moneyColumn<PartyRow>("Purchase Amount", (row) => row.purchase_total),
];

export function ProductPartywiseReport({
  productId,
  showPurchase = true,
}: {
  productId: number;
  showPurchase?: boolean;
}) {
  const query = useQuery(partyWiseReport, productId);
  // Only the columns depend on showPurchase. The query is the same either way, so hiding the
  // purchases does not narrow down the rows.
  const table = useTable(query.data, showPurchase ? tradeColumns : salesColumns);
  return (
    <DataTable
      label="Partywise Report"
      table={table}
      query={query}
      empty="No transactions available for selected item"
      fill
    />
  );
}

const editRules = { texts: { is_tax_included_for_purchase: taxModeText } };

export function ProductEditHistory({ productId }: { productId: number }) {
  return <EditHistoryTable query={useQuery(productEdits, productId)} rules={editRules} />;
}
