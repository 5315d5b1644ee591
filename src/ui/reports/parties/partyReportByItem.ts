/*
 * Compares what was bought from and sold to each party, narrowed by product or party category. The
 * table shows the two amounts, while the CSV file adds the quantities and puts sales before
 * purchases.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { categoryFilter, productFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { partyReportByItem } from "../slices.ts";

const { text, money, quantity } = columnsOf<ApiData<"getPartyReportByItem">[number]>();

/**
 * These three columns are constants because the screen and the file both use them, in a different
 * order.
 */
const party = text("Party Name", "PartyName", { csvHeader: "PARTY NAME" });
const purchases = money("PURCHASE AMOUNT", "purchaseAmount");
const sales = money("SALES AMOUNT", "saleAmount");

export default reportScreen({
  title: "Party Report By Item",
  ...rowsFrom(partyReportByItem),
  filters: { productData: productFilter, categoryData: categoryFilter("party") },
  columns: [party, purchases, sales],
  csv: {
    baseName: "Part_report_by_item",
    columns: [
      party,
      sales,
      quantity("SALES QUANTITY", "saleQuantity", { write: written.orZero }),
      purchases,
      quantity("PURCHASE QUANTITY", "purchaseQuantity", { write: written.orZero }),
    ],
  },
});
