import type { Expense, ExpenseSummary } from "#shared/records/index.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/values/money.ts";

/** What the cards show. Spending less is the good news, so a fall is green. */
export function expenseFigures(summary: ExpenseSummary) {
  const [total, count] = [toNumber(summary.current_total), toNumber(summary.current_count)];
  const previous = toNumber(summary.previous_total);
  const saved = subtractMoney(previous, total);
  const isCompared = count > 0 || previous > 0;
  const [arrow, color] = saved > 0 ? ["↓", "#16845B"] : saved < 0 ? ["↑", "#DC2626"] : ["—", "#0B3D91"];
  const percent = previous ? `${Math.abs((saved / previous) * 100).toFixed(2)}%` : "0%";
  return {
    total,
    count,
    average: count > 0 ? total / count : null,
    previous,
    saved,
    isCompared,
    mark: isCompared ? `${arrow} ${percent}` : "0%",
    color,
  };
}

/** What the cards show of the expenses that the column filters leave. Those of the period before are not known. */
export const figuresOfRows = (rows: readonly Expense[]) =>
  expenseFigures({
    current_total: sumMoney(rows.map(({ amount }) => amount)),
    current_count: rows.length,
    previous_total: 0,
  });
