import type Joi from "joi";
import type { Knex } from "knex";
import { errorMessage } from "#shared/errors.ts";
import { pickColumns } from "../../db/helpers/columns.ts";
import { Refusal } from "../../helpers/operation.ts";
import type { Transaction } from "../../helpers/transaction.ts";

/** The answers that most writes of vouchers and payments share. */
export const saveTexts = { success: "Successfully saved to db", failure: "Error while saving order to db!" };

/** Refuses a payload with the list of all its faults, which the screens show. */
export function check(validator: Joi.Schema, payload: unknown): void {
  const { error } = validator.validate(payload, { abortEarly: false });
  if (error) throw new Refusal(saveTexts.failure, error.details);
}

/** Runs one step of a save. Its failure is logged as it is and answered in words that name the step. */
export async function step<Result>(
  tx: Transaction,
  { logAs, failure }: { logAs: string; failure: string | ((reason: string) => string) },
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    return await work();
  } catch (cause) {
    tx.logger.error(logAs, cause);
    throw new Error(typeof failure === "string" ? failure : failure(errorMessage(cause)), { cause });
  }
}

/** What a table stores of a form's record. A field left empty is null: no number, date or choice can be empty text. */
export async function formColumns(db: Knex, table: string, record: object): Promise<Record<string, unknown>> {
  const columns = await pickColumns(db, table, record);
  return Object.fromEntries(Object.entries(columns).map(([name, value]) => [name, value === "" ? null : value]));
}
