import type Joi from "joi";
import { Refusal } from "../frame/operation.ts";

/** The answers that most writes of vouchers and payments share. */
export const saveTexts = { success: "Successfully saved to db", failure: "Error while saving order to db!" };

/** Refuses a payload with the list of all its faults, which the screens show. */
export function check(validator: Joi.Schema, payload: unknown): void {
  const { error } = validator.validate(payload, { abortEarly: false });
  if (error) throw new Refusal(saveTexts.failure, error.details);
}
