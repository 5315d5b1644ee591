/** Rules for the fields of a form's record. Each names its field in the message that the user is shown. */
import Joi from "joi";
import { readText } from "#shared/values/texts.ts";
import { Refusal } from "./operation.ts";

const required = (label: string) => ({ "any.required": `${label} is required` });

export const numberField = (label: string, message = `${label} must be a number`) =>
  Joi.number().messages({ "number.base": message, ...required(label) });

/** Stored composed, so that the server and the searches in SQL find it from every keyboard. */
export const textField = (label: string, message = `${label} must be a string`) =>
  Joi.string()
    .normalize()
    .messages({ "string.base": message, ...required(label) });

/** A product's code or a member's number is stored as a scanner can type it. */
export const asScanned = (code: unknown) => (typeof code === "string" ? readText(code) : code);

/** Passes an ISO date on as it was written. */
export const dateField = (label: string, fullStop = "") =>
  Joi.date()
    .iso()
    .raw()
    .messages({
      "date.base": `${label} must be a valid date${fullStop}`,
      "date.format": `${label} must be in ISO format${fullStop}`,
    });

export const blankableNumber = (label: string, message?: string) => numberField(label, message).allow("", null);

/** A weight, a length or a count. */
export const blankableMeasure = (label: string) => blankableNumber(label).min(0);

export const blankableText = (label: string, message?: string) => textField(label, message).allow("", null);

/**
 * The columns that an edit may change: every field that a record has a rule for, but the `kept` ones. So a field that is
 * taken as it comes needs a rule too, `Joi.any()`.
 */
export function editableFields<Field extends string, Kept extends Field>(
  rules: Record<Field, Joi.Schema>,
  kept: readonly Kept[],
): Exclude<Field, Kept>[] {
  const isKept = new Set<string>(kept);
  return Object.keys(rules).filter((name): name is Exclude<Field, Kept> => !isKept.has(name));
}

/** An operation's answer to an invalid record: the given message, with the list of faults as data. */
export const listingFaults = (message: string) => (error: Joi.ValidationError) => new Refusal(message, error.details);

/** A record's custom attributes, with "{}" in place of an empty value. */
export function customAttributes(value: unknown): unknown {
  const isEmpty = value === "" || value === 0 || value === false || (Array.isArray(value) && value.length === 0);
  return isEmpty ? "{}" : value;
}
