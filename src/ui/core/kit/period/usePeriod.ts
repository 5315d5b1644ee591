import { useMemo, useState } from "react";
import { type PeriodBounds, type PeriodKey, reportPeriodRange } from "#shared/periods.ts";

export interface Period {
  key: PeriodKey;
  /** What to send to the back end. Empty for all time, and for a custom range that lacks a day. */
  bounds: PeriodBounds;
  /** False while a custom range lacks a day: nothing should be read then. */
  isComplete: boolean;
  /** The days of the custom range as picked so far. */
  custom: PeriodBounds;
  choose(key: PeriodKey): void;
  setCustom(days: PeriodBounds): void;
  reset(): void;
}

/** The period that a list, report or dashboard shows. */
export function usePeriod(initial: PeriodKey = "current-month"): Period {
  const [{ key, custom }, setChoice] = useState({ key: initial, custom: {} as PeriodBounds });
  return useMemo(() => {
    const hasBothDays = Boolean(custom.startDate && custom.endDate);
    return {
      key,
      custom,
      bounds: hasBothDays ? custom : reportPeriodRange({ reportPeriod: key }),
      isComplete: key !== "custom" || hasBothDays,
      choose: (chosen) => setChoice({ key: chosen, custom: {} }),
      setCustom: (days) => setChoice({ key: "custom", custom: days }),
      reset: () => setChoice({ key: initial, custom: {} }),
    };
  }, [key, custom, initial]);
}
