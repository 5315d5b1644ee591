import type { Dayjs } from "dayjs";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import { admitsOn, hasEnded } from "#shared/memberships/status.ts";
import type { LightMembership, MemberAttendance } from "#shared/records/index.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toNumber } from "#shared/values/money.ts";

export interface AutoCheckout {
  hours: number;
  minutes: number;
}

export function autoCheckoutOf(settings: BusinessSettings): AutoCheckout | undefined {
  if (!isFlagOn(settings.auto_checkout_enable)) return undefined;
  const whole = (figure: BusinessSettings["auto_checkout_hours"]) => Math.trunc(toNumber(figure));
  return { hours: whole(settings.auto_checkout_hours), minutes: whole(settings.auto_checkout_minutes) };
}

/** The one that admits a member, who keeps those that have run out; or else a member's only one. */
export function usualMembership<Membership extends Pick<LightMembership, "status" | "start_date">>(
  memberships: readonly Membership[],
): Membership | undefined {
  const admitting = memberships.filter((membership) => admitsOn(membership));
  const [usual, ...others] = admitting.length > 0 ? admitting : memberships;
  return others.length === 0 ? usual : undefined;
}

type Standing = Pick<LightMembership, "status" | "bill_total" | "bill_paid" | "next_bill_date" | "cycle_end_date">;

/** Why it admits nobody, as a status: one that was suspended for an unpaid bill waits for its payment, not for a sale. */
export function refusalOf(membership: Standing): LightMembership["status"] {
  const { status, bill_total, bill_paid } = membership;
  const isSuspended = status === "inactive" && !hasEnded(membership, today());
  return isSuspended && paymentStatus(bill_total, bill_paid) !== "Paid" ? "pending" : status;
}

type Visit = Pick<MemberAttendance, "member_id" | "attendance_date" | "time_in" | "time_out">;

/**
 * Whether a member is in, by their last visit. With `forgotten`, it was left open on an earlier day: they may have stayed past
 * midnight, or have come again.
 */
export function presenceOf(visits: readonly Visit[], memberId: number): "in" | "out" | "forgotten" {
  const arrivalOf = ({ attendance_date, time_in }: Visit) => `${attendance_date} ${time_in}`;
  const last = visits
    .filter(({ member_id }) => member_id === memberId)
    .sort((a, b) => arrivalOf(a).localeCompare(arrivalOf(b)))
    .at(-1);
  if (last?.time_out !== null) return "out";
  return last.attendance_date < today() ? "forgotten" : "in";
}

/** The day and times of an entry, all on the local clock. A checkout past midnight keeps the day of the arrival. */
export function visitTimes(now: Dayjs, auto: AutoCheckout | undefined) {
  return {
    attendance_date: now.format("YYYY-MM-DD"),
    time: now.format("HH:mm:ss"),
    time_out: auto ? now.add(auto.hours * 60 + auto.minutes, "minute").format("HH:mm:ss") : null,
  };
}
