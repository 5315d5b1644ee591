/*
 * Lists the profit made on each bill, with the net profit above the table. The billWiseReport rows
 * feed one column list, which the CSV extends by a column of its own.
 */
import { Text } from "@mantine/core";
import { toFixed2 } from "#shared/values/money.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { FigureText } from "../frame/Figures.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { totalOf } from "../frame/totals.ts";
import { billWiseReport } from "../slices.ts";

type Bill = ApiData<"getBillWiseReport">[number];

const { text, date, money } = columnsOf<Bill>();

const columns = [
  date("Date", "date", { csvHeader: "DATE", write: written.dayFirst }),
  text("Invoice No", "invNo", { csvHeader: "INVOICE NO." }),
  text("Party Name", "partyName", { csvHeader: "PARTY NAME" }),
  money("INVOICE AMOUNT", "InvoiceVal"),
  money("SALES AMOUNT", "sale_total"),
  money("PURCHASE AMOUNT", "cost_total"),
  money("PROFIT", "profit", {
    // Shows profit and percentage in one cell. The inline-block is needed for the minimum width to
    // take effect, which keeps short and long percentages equally wide.
    cell: ({ profit, profitPercentage }) => (
      <>
        <FigureText value={profit} color="bySign" />{" "}
        <Text span size="xs" c="dimmed" display="inline-block" miw={58}>
          ({toFixed2(profitPercentage)}%)
        </Text>
      </>
    ),
  }),
];

export default reportScreen({
  title: "Bill Wise Profit",
  ...rowsFrom(billWiseReport),
  figures: [{ label: "Net Profit", value: (bills) => totalOf(bills, "profit"), color: "bySign" }],
  columns,
  csv: {
    baseName: "Bill_wise_report",
    // The total is taken from the exported bills, by the same sum as the Net Profit figure.
    filterTexts: (choice, bills) => [...periodTexts(choice), `Total Profit: ${totalOf(bills, "profit")}`],
    columns: [...columns, money("PROFIT PERCENTAGE (%)", "profitPercentage")],
  },
});
