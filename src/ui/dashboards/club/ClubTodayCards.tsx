/*
 * Shows today's revenue, new subscriptions, dues and check-ins as sentence cards. Three figures
 * come from one query and the fourth from attendance, which is reread on a timer. The sources fail
 * apart: an error of the first stands in the row, one of the second only in its card. `FigureCard`
 * settles whether a figure is unknown, empty or worth its sentence.
 */
import { type Icon, IconAlertCircle, IconCoins, IconIdBadge2, IconUserCheck } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { formatAmount } from "#shared/values/money.ts";
import { dayAttendance } from "#ui/attendance/index.ts";
import { useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { useEvery } from "#ui/core/kit/useEvery.ts";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { Highlight, TodayCard, TodayRow } from "../TodayCard.tsx";
import { clubToday } from "./store.ts";

/** Visits are no synchronised records, so nothing announces those of another desk. */
const REREAD_VISITS_MS = 30_000;

interface FigureCardProps {
  icon: Icon;
  color: string;
  to: string;
  /**
   * Undefined means not known and is kept apart from 0: it shows the failure or a dash, never the
   * `empty` text.
   */
  figure: number | undefined;
  /** Why the figure is not known. */
  failure?: string;
  /** What the card says of a figure of 0. */
  empty: string;
  /**
   * The caller builds this before `FigureCard` decides whether to show it, so the sentence must
   * cope with an undefined figure.
   */
  children: ReactNode;
}

function FigureCard({ to, figure, failure, empty, children, ...look }: FigureCardProps) {
  const navigate = useNavigate();
  const mayOpen = useMayOpen();
  // This check must come first: `undefined <= 0` is false, so an unknown figure would otherwise
  // reach the sentence.
  if (figure === undefined) return <TodayCard {...look}>{failure ? translate(failure) : "-"}</TodayCard>;
  // Negative figures read as empty too. Such a card cannot be clicked, even if the user may open
  // its page.
  if (figure <= 0) return <TodayCard {...look}>{translate(empty)}</TodayCard>;
  return (
    <TodayCard {...look} onClick={mayOpen(to) ? () => navigate(to) : undefined}>
      {children}
    </TodayCard>
  );
}

export function ClubTodayCards({ action }: { action: ReactNode }) {
  const formatPrice = useFormatPrice();
  // Both queries take the day as their argument, so they move on together when `useToday` gives
  // another day.
  const day = useToday();
  const { data, error } = useQuery(clubToday, day);
  const visits = useQuery(dayAttendance, day);
  useEvery(REREAD_VISITS_MS, useOnlineStatus(), visits.refresh);
  // A member who checks in twice counts once: visits of members 7, 7 and 9 give 2. An error wins
  // over any visits still held in `data`, so the card tells of the failure instead of an older
  // number.
  const checkIns = visits.error ? undefined : visits.data && new Set(visits.data.map((visit) => visit.member_id)).size;

  const count = (figure?: number) => <Highlight>{formatAmount(figure)}</Highlight>;
  const money = (figure?: number) => <Highlight>{formatPrice(figure, { fixed: true })}</Highlight>;
  // The card for bills due is empty or not by the amount, while its sentence also names a count.
  return (
    <TodayRow title="Today" action={action} error={error}>
      <FigureCard
        icon={IconCoins}
        color="green"
        to="/voucher/sales_invoice"
        figure={data?.total_signups_today}
        empty="No revenue yet. Let’s get started!"
      >
        {translate("You’ve earned")} {money(data?.total_signups_today)} {translate("in revenue.")}
      </FigureCard>
      <FigureCard
        icon={IconIdBadge2}
        color="orange"
        to="/subscription/index"
        figure={data?.total_activation}
        empty="No new subscriptions yet."
      >
        {count(data?.total_activation)} {translate("new subscription(s) sold.")}
      </FigureCard>
      <FigureCard
        icon={IconAlertCircle}
        color="red"
        to="/subscription/index"
        figure={data?.total_bills_due_today}
        empty="All clear! No bills due today."
      >
        {translate("You have")} {count(data?.member_count_with_due)} {translate("bill(s) due worth")}{" "}
        {money(data?.total_bills_due_today)}.
      </FigureCard>
      <FigureCard
        icon={IconUserCheck}
        color="violet"
        to="/member/attendance"
        figure={checkIns}
        failure={visits.error && "Check-ins could not be loaded."}
        empty="No check-ins recorded so far."
      >
        {count(checkIns)} {translate("member(s) checked in.")}
      </FigureCard>
    </TodayRow>
  );
}
