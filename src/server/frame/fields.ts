import { z } from "zod";
import { isFlagOn } from "#shared/values/flags.ts";
import { PHONE_PATTERN, phoneDigits } from "#shared/values/identifiers.ts";

/** Ids travel as numbers in bodies and as digits in addresses and headers. */
export const idField = z.union([z.number(), z.string().regex(/^\d+$/).transform(Number)]).pipe(z.int().positive());

/** A mobile number, with or without its prefix and blanks. */
export const phoneField = z.coerce
  .string()
  .transform(phoneDigits)
  .pipe(z.string().regex(PHONE_PATTERN, "Enter a 10-digit mobile number"));

/** A calendar day as YYYY-MM-DD, within the years that books are kept for. */
export const dayField = z.iso.date().regex(/^20/, "Enter a day of this century");

/** An end of a period. Whole days count, whatever time follows them. */
export const boundField = z
  .string()
  .transform((bound) => bound.slice(0, 10))
  .pipe(dayField);

/** Text that may be missing or null, which both read as empty. */
export const optionalText = z
  .union([z.string(), z.number().transform(String)])
  .nullish()
  .transform((text) => text?.trim() ?? "");

/** A switch in a query, off when it is left out. */
export const flagField = z.unknown().transform(isFlagOn).default(false);

/** A number, which a form may send as text. */
export const numberField = z.union([z.number(), z.string().transform(Number)]).pipe(z.number());

/** The limit of a price, a quantity and the amount of a line. */
export const LARGEST_FIGURE = 1e10;

/** A value that may be sent empty, which reads as null. */
export const emptyOr = <Value>(schema: z.ZodType<Value>) => z.preprocess((value) => value || null, schema.nullable());

/** A value that may also be left out. */
export const orNull = <Value>(schema: z.ZodType<Value>) => emptyOr(schema).default(null);

/** A value that is sent as JSON text, as the fields of a form are. */
export function jsonText<Value>(schema: z.ZodType<Value>) {
  return z
    .string()
    .transform((text, context): unknown => {
      try {
        return JSON.parse(text);
      } catch {
        context.addIssue({ code: "custom", message: "Must be valid JSON" });
        return z.NEVER;
      }
    })
    .pipe(schema);
}
