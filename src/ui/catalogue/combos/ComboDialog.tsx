/*
 * Shows one combo in a dialog: its details and items for everyone, and its sales figures, party
 * report and transactions for users who are not staff. `componentsOf` joins the combo's items with
 * the products in the store, and the result feeds the badge, the details and the items table. One
 * sales query feeds both the summary cards and the transactions table. The caller supplies the
 * action buttons and decides when the dialog closes.
 */
import { Badge, SimpleGrid } from "@mantine/core";
import { type ReactNode, useMemo } from "react";
import { formatHsn } from "#shared/gst/hsn.ts";
import type { Combo } from "#shared/records/combos.ts";
import { formatDateTime } from "#shared/time/dates.ts";
import { formatAmount, formatFixedAmount, sumMoney } from "#shared/values/money.ts";
import { RecordDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { dateColumn, moneyColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { PriceWithTaxMode } from "../PriceWithTaxMode.tsx";
import { ProductPartywiseReport } from "../products/details/reportTabs.tsx";
import { selectProductsById } from "../products/store.ts";
import { selectActiveTaxList, taxLabel } from "../taxes/store.ts";
import { type ComboTransaction, type Component, comboStats, componentsOf } from "./comboFigures.ts";
import { comboSales } from "./store.ts";

/**
 * These read the joined `Component` rows from `componentsOf`, not the combo's raw items, which
 * hold just a product id and a quantity.
 */
const itemColumns = [
  textColumn<Component>("Product", (item) => item.name),
  textColumn<Component>("Code", (item) => item.code, { width: 160 }),
  moneyColumn<Component>("Unit Price", (item) => item.unitPrice, { width: 140 }),
  numberColumn<Component>("Qty", (item) => item.quantity, { width: 100 }),
  moneyColumn<Component>("Amount", (item) => item.amount, { width: 140 }),
];

const transactionColumns = [
  dateColumn<ComboTransaction>("Date", (sale) => sale.voucher_date),
  textColumn<ComboTransaction>("Voucher No", (sale) => sale.voucher_number, { width: 160 }),
  textColumn<ComboTransaction>("Party", (sale) => sale.partyName),
  numberColumn<ComboTransaction>("Qty", (sale) => sale.totalQty, { width: 100 }),
  moneyColumn<ComboTransaction>("Amount", (sale) => sale.salesAmount, { width: 150 }),
];

/**
 * Takes the components ready-made from `ComboDialog`, so the details and the items tab show the
 * same figures.
 */
function ComboDetails({ combo, components }: { combo: Combo; components: Component[] }) {
  const taxList = useAppSelector(selectActiveTaxList);
  // Adds up quantities, while "Item Types" counts rows: two components with quantities 2 and 1
  // give 2 item types and 3 total units. For a combo without components both details get an empty
  // value (`null` or `false`) in place of a zero.
  const units = components.reduce((sum, { quantity }) => sum + quantity, 0);
  return (
    <SimpleGrid cols={2} spacing="sm">
      <DetailPanel title="General Details">
        <Detail label="Combo Name">{combo.name}</Detail>
        <Detail label="Code">{combo.code}</Detail>
        <Detail label="Created At">{formatDateTime(combo.created_at)}</Detail>
      </DetailPanel>
      <DetailPanel title="Pricing Details">
        <Detail label="Sale Price">
          <PriceWithTaxMode price={combo.sale_price} included={combo.is_tax_included} />
        </Detail>
        <Detail label="Tax Rate">{taxLabel(taxList, combo.tax_code)}</Detail>
        <Detail label="HSN">{formatHsn(combo.hsn)}</Detail>
        <Detail label="Item Types">{components.length || null}</Detail>
        <Detail label="Total Units">{units > 0 && formatAmount(units)}</Detail>
        <Detail label="Component Base Value">
          <PriceText price={sumMoney(components.map(({ amount }) => amount))} />
        </Detail>
      </DetailPanel>
    </SimpleGrid>
  );
}

/**
 * `lifetimeSales` is the number of transactions and `unitsSold` the sum of their quantities, so
 * neither is an amount of money; only the profit is shown as a price.
 */
function ComboStats({ transactions }: { transactions: ComboTransaction[] }) {
  const stats = comboStats(transactions);
  return (
    <SummaryStrip>
      <MetricCard label="Lifetime Sales" value={formatAmount(stats.lifetimeSales)} />
      <MetricCard label="Units Sold" value={formatFixedAmount(stats.unitsSold)} />
      <MetricCard label="Total Profit" value={<PriceText price={stats.profit} />} />
      <MetricCard label="Units Per Day" value={formatFixedAmount(stats.unitsPerDay)} />
    </SummaryStrip>
  );
}

export function ComboDialog({ combo, actions, onClose }: { combo: Combo; actions: ReactNode; onClose(): void }) {
  const isStaff = useAppSelector(selectIsStaff);
  const products = useAppSelector(selectProductsById);
  // Worked out again only when the combo or the product map changes, so the items table gets the
  // same array on other renders.
  const components = useMemo(() => componentsOf(combo, products), [combo, products]);
  // Hooks can't be called conditionally, so for staff the query still runs through `useQuery` but
  // with `skip`. Sales are looked up by the combo's code and name, not by its id.
  const sales = useQuery(comboSales, isStaff ? skip : { code: combo.code ?? "", name: combo.name });
  const itemTable = useTable(components, itemColumns);
  // `sales.data` is undefined until the query answers. The table also gets `query` itself, while
  // the summary falls back to an empty list and so shows zeros in the meantime.
  const salesTable = useTable(sales.data, transactionColumns);

  const items = <DataTable label="Items" table={itemTable} empty="No items added to this combo." fill />;
  const transactions = (
    <DataTable
      label="Transactions"
      table={salesTable}
      query={sales}
      empty="No sales transactions found for this combo."
      fill
    />
  );
  const parties = <ProductPartywiseReport productId={combo.id} showPurchase={false} />;
  // These elements are created for everyone but reach `RecordDialog` only for users who are not
  // staff. React does not render an element that is left out, so for staff the party report never
  // mounts.
  const tradeTabs = [
    { key: "partywise-report", title: "Partywise Report", component: parties },
    { key: "transactions", title: "Transactions", component: transactions },
  ];
  return (
    <RecordDialog
      title={combo.name}
      badge={components.length > 0 && <Badge color="green">{`${components.length} ${translate("Items")}`}</Badge>}
      actions={actions}
      summary={!isStaff && <ComboStats transactions={sales.data ?? []} />}
      tabs={[
        { key: "info", title: "Details", component: <ComboDetails combo={combo} components={components} /> },
        { key: "items", title: "Items", component: items },
        ...(isStaff ? [] : tradeTabs),
      ]}
      onClose={onClose}
    />
  );
}
