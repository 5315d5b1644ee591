import { useMemo, useState } from "react";
import { type PeriodBounds, type PeriodKey, periodLabels, reportPeriodRange } from "#shared/time/periods.ts";
import { useToday } from "../calendar/useChosenDay.ts";

/** The periods on offer, in the order of the select. `custom` is the one whose days the user picks. */
export interface PeriodSet<Key extends string> {
  labels: Record<Key | "custom", string>;
  boundsOf(key: Key | "custom"): PeriodBounds;
  /** The calendar of the custom range offers the days to come. */
  allowsFuture?: boolean;
  /** What the custom range holds after a period is chosen, given what it held. Nothing by default. */
  nextCustom?(held: PeriodBounds): PeriodBounds;
}

export const usualPeriods: PeriodSet<PeriodKey> = {
  labels: periodLabels,
  boundsOf: (reportPeriod) => reportPeriodRange({ reportPeriod }),
};

export interface Period<Key extends string = PeriodKey> {
  key: Key | "custom";
  labels: PeriodSet<Key>["labels"];
  allowsFuture?: boolean;
  /** What to send to the back end. Empty for all time, and for a custom range that lacks a day. */
  bounds: PeriodBounds;
  /** False while a custom range lacks a day: nothing should be read then. */
  isComplete: boolean;
  /** The days of the custom range as picked so far. */
  custom: PeriodBounds;
  choose(key: Key | "custom"): void;
  setCustom(days: PeriodBounds): void;
  reset(): void;
}

export type ChosenPeriod<Key extends string = string> = Pick<Period<Key>, "key" | "custom">;

/** For a screen with periods of its own. It may open with what was `chosen` on another one. */
export function usePeriodOf<Key extends string>(
  periods: PeriodSet<Key>,
  initial: Key,
  chosen?: ChosenPeriod<Key>,
): Period<Key> {
  const [{ key, custom }, setChoice] = useState<ChosenPeriod<Key>>(chosen ?? { key: initial, custom: {} });
  const hasBothDays = Boolean(custom.startDate && custom.endDate);
  // "Today" moves on when a screen is left open overnight.
  useToday();
  const { startDate, endDate } = key === "custom" && hasBothDays ? custom : periods.boundsOf(key);
  return useMemo(
    () => ({
      key,
      labels: periods.labels,
      allowsFuture: periods.allowsFuture,
      custom,
      bounds: startDate || endDate ? { startDate, endDate } : {},
      isComplete: key !== "custom" || hasBothDays,
      choose: (next) => setChoice({ key: next, custom: periods.nextCustom?.(custom) ?? {} }),
      setCustom: (days) => setChoice({ key: "custom", custom: days }),
      reset: () => setChoice({ key: initial, custom: {} }),
    }),
    [key, custom, hasBothDays, startDate, endDate, initial, periods],
  );
}

/** The period that a list, report or dashboard shows. */
export const usePeriod = (initial: PeriodKey = "current-month"): Period => usePeriodOf(usualPeriods, initial);
