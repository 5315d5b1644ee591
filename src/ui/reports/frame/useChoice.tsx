import { createContext, Fragment, useMemo, useState } from "react";
import { useLocation } from "react-router";
import { type ChosenPeriod, usePeriodOf, usualPeriods } from "#ui/core/kit/period/usePeriod.ts";
import type { Choice, FilterSet, ReportFilter, ReportPeriods } from "./report.ts";

const fromThisWeek: ReportPeriods = { ...usualPeriods, initial: "current-week" };

/** With which period the other tabs open. */
export const PeriodOnTabs = createContext<ChosenPeriod | undefined>(undefined);

/** The state of a report's action bar: its period and its own filters. */
export function useChoice<Filters>(filterSet?: FilterSet<Filters>, periods = fromThisWeek) {
  const fromLastTab: ChosenPeriod | undefined = useLocation().state?.period;
  // What is owed now, for one, is owed at all times. Such a report keeps to its own period, and hands on the others'.
  const isShared = periods === fromThisWeek;
  const period = usePeriodOf(periods, periods.initial, isShared ? fromLastTab : undefined);
  const periodOnTabs = isShared ? { key: period.key, custom: period.custom } : fromLastTab;
  const entries = useMemo(() => Object.entries<ReportFilter<unknown>>(filterSet ?? {}), [filterSet]);
  const [values, setValues] = useState(() => Object.fromEntries(entries.map(([name, { initial }]) => [name, initial])));

  const choice = useMemo((): Choice<Filters> => {
    const missing = entries.find(([name, { prompt }]) => prompt && !values[name]);
    const prompt = missing?.[1].prompt ?? (period.isComplete ? undefined : "Select dates");
    return { period: period.key, bounds: period.bounds, filters: values as Filters, prompt };
  }, [entries, period, values]);

  const controls = entries.map(([name, filter]) => (
    <Fragment key={name}>
      {filter.draw({ value: values[name], onChange: (value) => setValues((others) => ({ ...others, [name]: value })) })}
    </Fragment>
  ));

  function reset() {
    period.reset();
    setValues(
      Object.fromEntries(entries.map(([name, filter]) => [name, filter.survivesReset ? values[name] : filter.initial])),
    );
  }

  return { choice, period, periodOnTabs, controls, reset };
}
