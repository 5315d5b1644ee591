import type { PeriodKey } from "#shared/time/periods.ts";
import { type Amount, formatAmount, subtractMoney } from "#shared/values/money.ts";
import { translate } from "#ui/i18n/index.ts";

/** Names the period that a figure is compared with; all time is compared with nothing. */
const captionLabels: Record<PeriodKey, string | null> = {
  today: "vs yesterday",
  yesterday: "vs previous day",
  "current-week": "vs last week",
  "previous-week": "vs previous week",
  "current-month": "vs last month",
  "previous-month": "vs previous month",
  "current-year": "vs last year",
  "previous-year": "vs previous year",
  "all-time": null,
  custom: "vs previous period",
};

export interface Trend {
  /** The arrow and the size of the change. */
  text: string;
  color: string;
  tooltip: string;
}

/** How a figure has moved since the period before. Pass the currency for an amount of money. */
export function trendOf(current: Amount, previous: Amount, period: PeriodKey, currency?: string): Trend | undefined {
  const caption = captionLabels[period];
  if (!caption) return undefined;
  const change = subtractMoney(current, previous);
  const size = `${currency ? `${currency} ` : ""}${formatAmount(Math.abs(change))}`;
  const [arrow, color] = change > 0 ? ["↑ ", "#16A34A"] : change < 0 ? ["↓ ", "#DC2626"] : ["± ", "#6B7280"];
  return { text: `${arrow}${size}`, color, tooltip: `${arrow}${size} ${translate(caption)}` };
}
