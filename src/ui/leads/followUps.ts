import type { LightLead } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { matchKey } from "#shared/values/identifiers.ts";

type FollowUp = Pick<LightLead, "followup_date" | "lead_status">;

/** The day written at the start of a follow-up date, whatever time and zone come after it. Empty without one. */
export function followUpDay({ followup_date: date }: Pick<FollowUp, "followup_date">): string {
  return /^\d{4}-\d{2}-\d{2}/.exec(date ?? "")?.[0] ?? localDay(date);
}

const unwanted = ["converted", "not_interested"];

/** Whether the calendar shows a lead: also a closed one, of which no reminder comes any more. */
const isShown = ({ lead_status }: FollowUp) => !unwanted.includes(matchKey(lead_status));

/** The leads that the calendar shows in the month of a day, by the day of their follow-up. */
export function followUpsOfMonth<Lead extends FollowUp>(leads: readonly Lead[], day: string): Map<string, Lead[]> {
  const month = day.slice(0, 7);
  return Map.groupBy(
    leads.filter((lead) => followUpDay(lead).startsWith(month) && isShown(lead)),
    followUpDay,
  );
}

/** Either bound may be missing. With any bound at all, a lead needs a follow-up date. */
export function followUpsWithin<Lead extends FollowUp>(leads: readonly Lead[], { startDate, endDate }: PeriodBounds) {
  if (!startDate && !endDate) return leads;
  const [first, last] = [startDate?.slice(0, 10) || "0", endDate?.slice(0, 10) || "9"];
  return leads.filter((lead) => {
    const day = followUpDay(lead);
    return first <= day && day <= last;
  });
}
