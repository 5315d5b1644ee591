/*
 * Draws a row of counts for the current day, independent of the dashboard's period. The query
 * takes the day as its argument, and the cards look up their figures in its answer by name.
 */
import { IconAlertCircle, IconCircleHalf2, IconShoppingCart, IconUserPlus } from "@tabler/icons-react";
import { useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { Highlight, TodayCard, TodayRow } from "../TodayCard.tsx";
import { todayCounts } from "./store.ts";

/**
 * `figure` must match a key of the object that `todayCounts` returns.
 */
const cards = [
  { figure: "sales", label: "sale(s) recorded today.", color: "teal", icon: IconShoppingCart },
  { figure: "customers", label: "new customer(s) today.", color: "orange", icon: IconUserPlus },
  { figure: "unpaidBills", label: "unpaid bill(s) today.", color: "red", icon: IconAlertCircle },
  { figure: "partialBills", label: "partially paid bill(s).", color: "violet", icon: IconCircleHalf2 },
] as const;

export function TodayCards() {
  // While nothing is loaded the cards show "-". A count of 0 still appears as 0, because `??`
  // replaces just null and undefined.
  const { data, error } = useQuery(todayCounts, useToday());
  return (
    <TodayRow title="Today" error={error}>
      {cards.map(({ figure, label, ...look }) => (
        <TodayCard key={figure} {...look}>
          <Highlight>{data?.[figure] ?? "-"}</Highlight> {translate(label)}
        </TodayCard>
      ))}
    </TodayRow>
  );
}
