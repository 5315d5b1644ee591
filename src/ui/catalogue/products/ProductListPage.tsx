/*
 * Lists the products of one type in a table that can be filtered, with a dialog for the row that
 * is clicked. The page component reads the type from the path, and ProductList narrows the shared
 * product query to it. Only the clicked product's id is kept in state; the product itself is
 * looked up in the query's data on each render, so an open dialog follows a refresh or an edit.
 */
import { Group } from "@mantine/core";
import { IconBarcode } from "@tabler/icons-react";
import { useMemo, useState } from "react";
import { Navigate, useLocation, useNavigate } from "react-router";
import type { ProductGraph, ProductType } from "#shared/records/index.ts";
import { formatDateTime } from "#shared/time/dates.ts";
import { CreateButton, RefreshButton, ResetButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { RecordDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { byDay, dateColumn, moneyColumn, nameColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { SyncStatusCell } from "#ui/core/kit/table/SyncStatusCell.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { translate } from "#ui/i18n/index.ts";
import { useProductDetails } from "./details/productDetails.tsx";
import { openProductDialog } from "./form/openProductDialog.tsx";
import { InventorySummaryStrip } from "./InventorySummaryStrip.tsx";
import { ProductsTabs } from "./ProductsTabs.tsx";
import { stockOf, stockText } from "./stock.ts";
import { useProducts } from "./store.ts";

/**
 * Both the check whether the user may open the screen and the button's navigation use this path,
 * so the two cannot drift apart.
 */
const BARCODE_GENERATOR = "/catalog/products/barcode-generator";

/**
 * `as const` keeps the kind as the literal "text"; as a plain string it would not fit a column's
 * filter type.
 */
const filter = { kind: "text" } as const;

const columns = [
  nameColumn<ProductGraph>("Name", (product) => product.name, { filter }),
  textColumn<ProductGraph>("Code", (product) => product.code, { filter, width: 120 }),
  textColumn<ProductGraph>("Type", ({ type }) => translate(type === "service" ? "service" : "goods"), {
    filter,
    width: 80,
  }),
  moneyColumn<ProductGraph>("Cost", (product) => product.cost_price, { filter, width: 100 }),
  moneyColumn<ProductGraph>("Price", (product) => product.sale_price, { filter, width: 100 }),
  textColumn<ProductGraph>("Category", (product) => product.category_product?.name, {
    filter: { kind: "select" },
    width: 165,
  }),
  numberColumn<ProductGraph>("Quantity", stockOf, {
    filter: { kind: "beginning", placeholder: "Search" },
    width: 100,
    // No stock shows as a bare 0, other amounts in the wording of stockText.
    cell: (product) => (stockOf(product) ? stockText(product) : "0"),
  }),
  dateColumn<ProductGraph>("Created At", (product) => product.created_at, {
    ...byDay,
    width: 190,
    cell: (product) => <SyncStatusCell row={product}>{formatDateTime(product.created_at)}</SyncStatusCell>,
  }),
];

/**
 * A component of its own, because useProductDetails is a hook and may not be called only when a
 * row is open. Closing also serves as what follows a deletion, so the dialog does not outlive its
 * product.
 */
function ProductDetailsDialog({ product, onClose }: { product: ProductGraph; onClose(): void }) {
  return <RecordDialog {...useProductDetails(product, onClose)} onClose={onClose} />;
}

function ProductList({ type }: { type: ProductType }) {
  const navigate = useNavigate();
  const mayOpen = useMayOpen();
  const query = useProducts();
  // The same array is handed to the table until the data or the type change. It is undefined, not
  // empty, while there is no data.
  const rows = useMemo(() => query.data?.filter((product) => product.type === type), [query.data, type]);
  // The newest come first; `header` has to match the heading of a column above.
  const table = useTable(rows, columns, { header: "Created At", descending: true });
  const [openId, setOpenId] = useState<number>();
  // Looked up among all products, not just the rows. Once the product is gone from the data this
  // is undefined, and the dialog goes with it.
  const opened = openId && query.data?.find(({ id }) => id === openId);

  const tools = (
    <Group gap="sm" wrap="nowrap">
      <ResetButton onClick={table.resetFilters} />
      {mayOpen(BARCODE_GENERATOR) && (
        <ToolButton label="Barcode Generator" icon={IconBarcode} onClick={() => navigate(BARCODE_GENERATOR)} />
      )}
    </Group>
  );
  return (
    <Page
      title="Products"
      beside={<RefreshButton onClick={query.refresh} />}
      actions={<CreateButton label="Create Product" onClick={() => openProductDialog({ type })} />}
    >
      <ProductsTabs action={tools} />
      <InventorySummaryStrip productType={type} />
      <DataTable
        label="Products"
        table={table}
        query={query}
        empty="No Products found. Please create a new Product."
        onRowClick={({ id }) => setOpenId(id)}
        fill
      />
      {opened && <ProductDetailsDialog product={opened} onClose={() => setOpenId(undefined)} />}
    </Page>
  );
}

export default function ProductListPage() {
  const { pathname } = useLocation();
  // `replace` keeps the old path out of the history; otherwise Back would return to it and be sent
  // on again.
  if (pathname === "/catalog/goods") return <Navigate to="/catalog/products" replace />;
  // Every path but the service one shows goods.
  const type = pathname === "/catalog/service" ? "service" : "goods";
  // Both tabs render this same component, so without the key React would keep its state between
  // them. With it, switching tabs starts afresh, with no row opened.
  return <ProductList key={type} type={type} />;
}
