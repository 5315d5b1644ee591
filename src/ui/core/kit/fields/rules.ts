import { translate } from "#ui/i18n/index.ts";

/** A form rule for a field that may stay empty, but must have the given form once it is filled. */
export function optionalMatch(pattern: RegExp, { message }: { message: string }) {
  return (text: string | null | undefined) => (!text || pattern.test(text) ? null : translate(message));
}
