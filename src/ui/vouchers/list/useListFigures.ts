/*
 * Chooses the figures above a list: the summary that came with the period, or, once filters hide
 * rows, figures counted here from the rows still shown. The profits for that count come from a
 * query of their own, so the profit is missing until it answers.
 */
import { useMemo } from "react";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { LightVoucher, PeriodFigures, VoucherPeriodSummary } from "#shared/records/index.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { sumMoney } from "#shared/values/money.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { voucherProfits } from "./store.ts";

/** What is not known is missing. */
export type ListFigures = Record<"current" | "previous", Partial<PeriodFigures>>;

function figuresOf(rows: readonly LightVoucher[], profits?: ReadonlyMap<number, number>): Partial<PeriodFigures> {
  const total = sumMoney(rows.map((row) => row.grand_total));
  // A single unknown id leaves the profit undefined, as a partial sum would pass for the whole.
  // For no rows `every` is true.
  const isEachKnown = rows.every(({ id }) => profits?.has(id));
  return {
    bills: rows.length,
    total,
    profit: isEachKnown ? sumMoney(rows.map(({ id }) => profits?.get(id))) : undefined,
    avgOrderValue: rows.length > 0 ? total / rows.length : 0,
  };
}

interface List {
  type: VoucherType;
  bounds: PeriodBounds;
  rows: readonly LightVoucher[] | undefined;
  /** The rows are all that the period holds. */
  isWhole: boolean;
  summary: VoucherPeriodSummary | null | undefined;
}

/** The figures above a list: the period's, until the column filters leave only a part (`shown`) of its rows. */
export function useListFigures(list: List, shown: readonly LightVoucher[]): ListFigures | null | undefined {
  const { type, bounds, rows, isWhole, summary } = list;
  // A filter that hides nothing keeps the period's summary.
  const isFiltered = rows !== undefined && shown.length < rows.length;
  const isCounted = isFiltered && isWhole;
  const profits = useQuery(voucherProfits, isCounted ? { ...bounds, types: [type] } : skip).data;
  const current = useMemo(() => {
    // A combined list counts only rows of the type that stands for it.
    const counted = isCounted && shown.filter((row) => row.type === type);
    return counted ? figuresOf(counted, profits) : {};
  }, [isCounted, shown, type, profits]);
  // The earlier period was not filtered, so there is nothing to compare with.
  return isFiltered ? { current, previous: {} } : summary;
}
