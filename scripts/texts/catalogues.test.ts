import { expect, test } from "vitest";
import { missingKeys, readCatalogue, translatedLanguages } from "./catalogues.ts";
import { collectKeys } from "./collectKeys.ts";

const keys = collectKeys();

test("keys are found in calls, in the kit's properties and in tables", () => {
  expect(keys).toEqual(expect.arrayContaining(["Quick Add", "Create New Category", "Last Month", "Category Type"]));
});

test.each(translatedLanguages)("the %s catalogue has every key; `npm run texts` lists what it lacks", (language) => {
  expect(missingKeys(language, keys)).toEqual([]);
});

// Such keys are fragments that a screen joins to a value.
test.each(translatedLanguages)("a %s text keeps the blanks at the ends of its key", (language) => {
  const ends = (text: string) => `${text.startsWith(" ")} ${text.endsWith(" ")}`;
  expect([...readCatalogue(language)].filter(([key, text]) => ends(key) !== ends(text))).toEqual([]);
});
