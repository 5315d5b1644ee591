/*
 * Turns the text fields and query bounds of the staff routes into checked values. A summary query
 * passes summaryQuery first, which refuses a start after the end; daysAskedFor then fills an
 * absent bound from ALL_DAYS, so callers work with a complete period.
 */
import { z } from "zod";
import { ALL_DAYS, type DayRange } from "#shared/time/periods.ts";
import { boundField, idField, optionalText, orNull } from "../frame/fields.ts";

export const optionalId = orNull(idField);
export const nameText = optionalText.pipe(z.string().max(100));
export const noteText = optionalText.pipe(z.string().max(1000));

const bound = orNull(boundField);

/** A period that lacks a bound is open at that end. */
export const summaryQuery = z
  .object({ start_date: bound, end_date: bound, zentrova_id: optionalId })
  .refine(({ start_date, end_date }) => !start_date || !end_date || start_date <= end_date, "Invalid date range.");

export type SummaryQuery = z.output<typeof summaryQuery>;

/**
 * With start_date 2026-03-01 and no end_date, the period runs from that day to the last day of
 * ALL_DAYS.
 */
export function daysAskedFor({ start_date, end_date }: SummaryQuery): DayRange {
  return { firstDay: start_date ?? ALL_DAYS.firstDay, lastDay: end_date ?? ALL_DAYS.lastDay };
}
