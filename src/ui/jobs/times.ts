import type { LightJob } from "#shared/records/index.ts";
import { to24HourTime } from "#shared/time/clockTime.ts";
import { formatDate, toLocalTime } from "#shared/time/dates.ts";
import type { Moment } from "#ui/core/kit/fields/moment.ts";

// A job's dates are on the shop's own clock, where `toLocalTime` would take the same text for UTC. These give milliseconds.

function timeOf(local: string | null | undefined): number | null {
  const time = local ? new Date(local.replace(" ", "T")).getTime() : Number.NaN;
  return Number.isNaN(time) ? null : time;
}

export const orderedAt = (job: LightJob) => timeOf(job.ordered_date) ?? toLocalTime(job.created_at)?.valueOf() ?? null;

export function expectedAt({ expected_delivery_date: date, expected_delivery_time: time }: LightJob): number | null {
  const clock = time && to24HourTime(time);
  return timeOf(date && clock ? `${date.slice(0, 10)} ${clock}` : date);
}

export const deliveredAt = (job: LightJob) => timeOf(job.actual_delivery_date);

export const formatJobDateTime = (time: number | null) => formatDate(time, "DD/MM/YYYY hh:mm A") || "-";

/** As the server takes it; nothing without a day. */
export const writeMoment = (at: Moment | null) => (at?.day ? `${at.day} ${at.time || "00:00"}:00` : undefined);
