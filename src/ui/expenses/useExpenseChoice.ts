import { useEffect, useState } from "react";
import { boundedDays } from "#shared/time/periods.ts";
import { usePeriodOf } from "#ui/core/kit/period/usePeriod.ts";
import { expensePeriods } from "./periods.ts";
import type { ExpenseChoice } from "./store.ts";

const PAUSE_MS = 300;

/** The page's period and payment mode. What is loaded follows them after a pause, and only to a whole range. */
export function useExpenseChoice() {
  const period = usePeriodOf(expensePeriods, "current-month");
  const [mode, setMode] = useState<string>();
  const [settled, setSettled] = useState({ period, mode });

  useEffect(() => {
    if (!period.isComplete) return;
    const timer = setTimeout(setSettled, PAUSE_MS, { period, mode });
    return () => clearTimeout(timer);
  }, [period, mode]);

  function reset() {
    period.reset();
    setMode(undefined);
  }

  const { key, bounds } = settled.period;
  const loaded: ExpenseChoice = { period: key, days: boundedDays(bounds), mode: settled.mode };
  return { period, mode, setMode, loaded, reset };
}
