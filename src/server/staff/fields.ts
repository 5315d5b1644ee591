import { z } from "zod";
import type { DayRange } from "#shared/periods.ts";
import { dayField, idField, optionalText } from "../frame/fields.ts";

/** A field that may be left out or sent empty, which both read as null. */
const orNone = <Value>(schema: z.ZodType<Value>) =>
  z.preprocess((value) => (value === "" ? null : value), schema.nullable()).default(null);

export const optionalId = orNone(idField);
export const nameText = optionalText.pipe(z.string().max(100));
export const noteText = optionalText.pipe(z.string().max(1000));

/** The screens send a bound with or without a time of day. */
const bound = orNone(
  z
    .string()
    .transform((text) => text.slice(0, 10))
    .pipe(dayField),
);

/** A period that lacks a bound is open at that end. */
export const periodQuery = z
  .object({ start_date: bound, end_date: bound, zentrova_id: optionalId })
  .refine(({ start_date, end_date }) => !start_date || !end_date || start_date <= end_date, "Invalid date range.");

export type PeriodQuery = z.output<typeof periodQuery>;

export function daysAskedFor({ start_date, end_date }: PeriodQuery): DayRange {
  return { firstDay: start_date ?? "2000-01-01", lastDay: end_date ?? "2099-12-31" };
}
