import { readFileSync } from "node:fs";

/** The languages that must have a text for every key. */
export const translatedLanguages = ["hi", "ta"];

export const cataloguePath = (language: string) => `src/ui/i18n/${language}.json`;

export function readCatalogue(language: string): Map<string, string> {
  return new Map(Object.entries(JSON.parse(readFileSync(cataloguePath(language), "utf8"))));
}

export function missingKeys(language: string, keys: string[]): string[] {
  const catalogue = readCatalogue(language);
  return keys.filter((key) => !catalogue.get(key)?.trim());
}

/** The entries that no code asks for, as far as `collectKeys` can tell. */
export function unaskedKeys(language: string, keys: string[]): string[] {
  const asked = new Set(keys);
  return [...readCatalogue(language).keys()].filter((key) => !asked.has(key));
}
