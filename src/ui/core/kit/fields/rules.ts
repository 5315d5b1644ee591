import { translate } from "#ui/i18n/index.ts";

/** What the field of a figure hands on: `""` while it is empty. */
export type TypedNumber = number | "";

/** A form rule for a field that may stay empty, but must have the given form once it is filled. */
export function optionalMatch(pattern: RegExp, { message }: { message: string }) {
  return (text: string | null | undefined) => (!text || pattern.test(text) ? null : translate(message));
}

/** A form rule for a percentage. */
export const belowHundred = (rate: unknown) =>
  Number(rate) >= 100 ? translate("The rate must be less than 100%") : null;
