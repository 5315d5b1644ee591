/*
 * Turns a stored job into the values that a form edits, and those values back into the body that
 * the server takes. Opening goes through `jobValues` and saving through `toJobPayload`.
 * `jobChanges` puts the opened and the edited values through that same conversion, so they are
 * compared in the server's shape.
 */
import dayjs from "dayjs";
import { parseCustomAttributes } from "#shared/customAttributes.ts";
import type { ServiceJob } from "#shared/records/index.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { momentOf } from "#ui/core/kit/fields/moment.ts";
import { expectedAt, orderedAt, writeMoment } from "../times.ts";

const USUAL_DAYS = 7;

/** The form of a job, or of a new one, whose times nobody has chosen. */
export function jobValues(job?: ServiceJob) {
  return {
    ordered: job ? momentOf(orderedAt(job)) : null,
    expected: job ? momentOf(expectedAt(job)) : null,
    party: job ? { id: job.party_id, name: job.party?.name ?? "", phone_number: null as string | null } : null,
    product_id: job?.product_id ?? null,
    assigned_to: job?.assigned_to ?? null,
    in_warranty: isFlagOn(job?.in_warranty),
    custom_attributes: JSON.stringify(parseCustomAttributes(job?.custom_attributes)),
  };
}

export type JobValues = ReturnType<typeof jobValues>;

/**
 * Fills only a time that is still null, so a chosen one stays. A form opened on 3 March proposes
 * 10 March as the expected day.
 */
export const withUsualTimes = (values: JobValues, openedAt: number) => ({
  ...values,
  ordered: values.ordered ?? momentOf(openedAt),
  expected: values.expected ?? momentOf(dayjs(openedAt).add(USUAL_DAYS, "day").valueOf()),
});

export function toJobPayload({ ordered, expected, party, ...values }: JobValues, job?: ServiceJob) {
  return {
    ...values,
    party_id: party?.id,
    ordered_date: writeMoment(ordered),
    ordered_time: to12HourTime(ordered?.time),
    expected_delivery_date: writeMoment(expected) ?? "",
    expected_delivery_time: to12HourTime(expected?.time),
    internal_status: job?.internal_status || "diagnosis",
    ...(job && { status: job.status || "pending", reference_number: job.reference_number }),
  };
}

export type JobPayload = ReturnType<typeof toJobPayload>;

/**
 * Both sides are converted without a job. Status and reference number are therefore in neither,
 * and `internal_status` is "diagnosis" in both, so none of them can turn up as a change.
 */
export function jobChanges(opened: JobValues, edited: JobValues): Partial<JobPayload> {
  return changedFields(
    toJobPayload(opened),
    toJobPayload(edited),
    ["ordered_date", "ordered_time"],
    ["expected_delivery_date", "expected_delivery_time"],
  );
}
