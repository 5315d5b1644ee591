/*
 * Gives the plan report its screen: rows come from the plan slice, and with isUndated the period
 * filter goes and the export button stands in the title bar.
 */
import { formatAmount } from "#shared/values/money.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { planSummary } from "./slices.ts";

const { text, money, quantity } = columnsOf<ApiData<"getPlanSummary">[number]>();
/**
 * The CSV leaves a cell empty for zero as well as for a missing value, where the count cells in
 * the table show "0".
 */
const write = written.orBlank;

export default reportScreen({
  title: "Plan Summary",
  isUndated: true,
  ...rowsFrom(planSummary),
  columns: [
    text("Plan Name", (plan) => plan.product?.name, { write, csvHeader: "Plan" }),
    quantity("Subscriptions", "totalSubscriptions", { write }),
    quantity("activations", "totalActivations", { write, csvHeader: "Activations" }),
    quantity("pending", "totalPending", { write }),
    quantity("Cancellations", "totalCancellations", { write }),
    money("Revenue", "revenue", { write }),
    quantity("Churn Rate", "churnRate", { write, cell: (plan) => `${formatAmount(plan.churnRate)}%` }),
  ],
  csv: { baseName: "plan_summary" },
});
