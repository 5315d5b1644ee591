import { matchKey } from "../values/identifiers.ts";

/** A given name as it sounds, as far as people write it in several ways. Initials stand for other names. */
function givenNameOf(name: string | null | undefined): string {
  const [given = ""] = matchKey(name).match(/[\p{L}\p{M}]{2,}/gu) ?? [];
  const vowels = given.replaceAll("ee", "i").replaceAll("oo", "u");
  return vowels.replace(/(?<=.)[aeiouhy](?=.)/g, "").replace(/(.)\1+/g, "$1");
}

/** Whether two names are of relatives who share the first one, such as Shaik Imran and Shaik Salma: each lacks a word of the other. */
export function areRelatives(one: string, other: string): boolean {
  const wordsOf = (name: string) => (matchKey(name).match(/[\p{L}\p{M}]{2,}/gu) ?? []).slice(1);
  const hasOwnWord = (name: string, others: string) =>
    wordsOf(name).some((word) => !wordsOf(others).some((held) => isLikeName(word, held)));
  return hasOwnWord(one, other) && hasOwnWord(other, one);
}

/** Whether two names can be one person's, such as Kavitha, Kavita Rao and S. Kavita. A child has another given name. */
export const isLikeName = (one: string | null | undefined, other: string | null | undefined) =>
  givenNameOf(one) === givenNameOf(other);
