import type Joi from "joi";
import type { Knex } from "knex";
import { pickColumns } from "../../db/columns.ts";
import { Refusal } from "../frame/operation.ts";

/** The answers that most writes of vouchers and payments share. */
export const saveTexts = { success: "Successfully saved to db", failure: "Error while saving order to db!" };

/** Refuses a payload with the list of all its faults, which the screens show. */
export function check(validator: Joi.Schema, payload: unknown): void {
  const { error } = validator.validate(payload, { abortEarly: false });
  if (error) throw new Refusal(saveTexts.failure, error.details);
}

/** What a table stores of a form's record. A field left empty is null: no number, date or choice can be empty text. */
export async function formColumns(db: Knex, table: string, record: object): Promise<Record<string, unknown>> {
  const columns = await pickColumns(db, table, record);
  return Object.fromEntries(Object.entries(columns).map(([name, value]) => [name, value === "" ? null : value]));
}
