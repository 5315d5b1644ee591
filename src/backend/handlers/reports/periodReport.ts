import type Joi from "joi";
import type { Knex } from "knex";
import type { DayRange, PeriodBounds } from "#shared/time/periods.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { reportSchema } from "../frame/queries/arguments.ts";
import { daysOf } from "../frame/queries/periods.ts";

export interface ReportTexts {
  success: string;
  failure: string;
  /** A line for the log at every call. */
  announce?: string;
}

interface Report<Filters, Data> extends ReportTexts {
  filters?: Record<keyof Filters, Joi.Schema>;
  read(db: Knex, days: DayRange | null, filters: Filters): Promise<Data>;
}

/** A report over the days between two bounds, or over all time without them. */
export function periodReport<Data, Filters = unknown>({ filters, announce, read, ...texts }: Report<Filters, Data>) {
  return rejectingOperation({
    ...texts,
    schema: reportSchema(filters),
    run(args: PeriodBounds & Filters, { db, backend }) {
      if (announce) backend.logger.info(announce);
      return read(db, daysOf(args), args);
    },
  });
}
