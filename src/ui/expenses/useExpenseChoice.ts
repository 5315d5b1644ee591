import { useEffect, useState } from "react";
import { formatDate, today } from "#shared/dates.ts";
import type { PeriodBounds } from "#shared/periods.ts";
import { type ExpensePeriodKey, expensePeriods } from "./periods.ts";
import type { ExpenseChoice } from "./store.ts";

const PAUSE_MS = 300;

interface Picked {
  period: ExpensePeriodKey;
  custom: PeriodBounds;
  mode?: string;
}

const initial: Picked = { period: "month", custom: {} };

const choiceOf = ({ period, custom, mode }: Picked): ExpenseChoice => ({
  period,
  days: expensePeriods[period].days(custom),
  mode,
});

/** The page's period and payment mode. What is loaded follows them after a pause, and only to a range that makes sense. */
export function useExpenseChoice() {
  const [picked, setPicked] = useState(initial);
  const [loaded, setLoaded] = useState(initial);

  useEffect(() => {
    const { period, days } = choiceOf(picked);
    if (period === "custom" && (!days || days.firstDay > days.lastDay)) return;
    const timer = setTimeout(setLoaded, PAUSE_MS, picked);
    return () => clearTimeout(timer);
  }, [picked]);

  function choosePeriod(period: ExpensePeriodKey) {
    const monthSoFar = { startDate: formatDate(today(), "YYYY-MM-01"), endDate: today() };
    const { startDate, endDate } = picked.custom;
    const custom = { startDate: startDate ?? monthSoFar.startDate, endDate: endDate ?? monthSoFar.endDate };
    setPicked({ ...picked, period, custom });
  }

  return {
    ...picked,
    days: choiceOf(picked).days,
    loaded: choiceOf(loaded),
    choosePeriod,
    setCustom: (custom: PeriodBounds) => setPicked({ ...picked, custom }),
    setMode: (mode?: string) => setPicked({ ...picked, mode }),
    reset: () => setPicked(initial),
  };
}
