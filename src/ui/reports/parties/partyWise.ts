/*
 * Lists what is to be collected from and paid to each party, with both totals above the table.
 * Rows come straight from the slice, and the totals are added up from those same rows, so figures
 * and table agree.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { usualPeriods } from "#ui/core/kit/period/usePeriod.ts";
import { columnsOf } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { categoryFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { totalOf } from "../frame/totals.ts";
import { partyWiseOutstanding } from "../slices.ts";

const { text, money } = columnsOf<ApiData<"getPartyWise">[number]>();

/**
 * The initial period must come after the spread of the usual periods, or their own would replace
 * "all-time".
 */
export default reportScreen({
  title: "Party Wise Outstanding",
  ...rowsFrom(partyWiseOutstanding),
  periods: { ...usualPeriods, initial: "all-time" },
  filters: { categoryData: categoryFilter("party") },
  figures: [
    { label: "To Collect", value: (parties) => totalOf(parties, "toCollect"), color: "green" },
    { label: "To Pay", value: (parties) => totalOf(parties, "toPay"), color: "red" },
  ],
  columns: [
    text("NAME", "PartyName"),
    text("CATEGORY", "category"),
    text("CONTACT NUMBER", "PhoneNo"),
    money("To Collect", "toCollect", { csvHeader: "COLLECT" }),
    money("To Pay", "toPay", { csvHeader: "PAY" }),
    money("AMOUNT", "amount"),
  ],
  subtext: "All Time shows what is owed now. A shorter period counts only what was billed and paid in it.",
  csv: {
    baseName: "Party_wise",
    // An empty category filter is written as "All Categories".
    filterTexts: (choice) => [...periodTexts(choice), `Category: ${choice.filters.categoryData || "All Categories"}`],
  },
});
