/*
 * Shows what customers owe, spread over columns by age in days, with totals in the footer. It is
 * undated, so rows come from the slice without a period to choose.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { translate } from "#ui/i18n/index.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { receivableAgeing } from "../slices.ts";

const { text, summed } = columnsOf<ApiData<"getReceivableAgeingReport">[number]>();
/**
 * Shared by the age columns and TOTAL so that their amounts are written alike, with a zero written
 * out as well.
 */
const amount = { write: written.twoDecimalsOrZero };

export default reportScreen({
  title: "Receivable Ageing Report",
  ...rowsFrom(receivableAgeing),
  isUndated: true,
  columns: [
    text("CUSTOMER NAME", "partyName", { footer: () => translate("Total") }),
    summed("1-15 DAYS", "last1To15Days", amount),
    summed("16-30 DAYS", "last16To30Days", amount),
    summed("31-45 DAYS", "last31To45Days", amount),
    summed("MORE THAN 45 DAYS", "moreThan45Days", amount),
    summed("TOTAL", "totalAmount", amount),
  ],
  subtext:
    "TOTAL also holds what is not yet due, which stands in no column. Opening balances and advances are not in this report.",
  pageSize: 100,
  csv: { baseName: "Receivable_ageing_report" },
});
