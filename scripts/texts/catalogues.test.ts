/*
 * Checks the translation catalogues against the keys collected from the source code, in both
 * directions: nothing lacking and nothing left over. It also checks that the scan for untranslated
 * text finds what it should in a sample, and then finds nothing in the real page.
 */
import { expect, test } from "vitest";
import { missingKeys, readCatalogue, translatedLanguages, unaskedKeys } from "./catalogues.ts";
import { collectKeys } from "./collectKeys.ts";
import { untranslatedInPage, untranslatedTexts } from "./untranslated.ts";

const keys = collectKeys();

test("keys are found in calls, in the kit's properties and in tables", () => {
  expect(keys).toEqual(expect.arrayContaining(["Quick Add", "Create New Category", "Last Month", "Category Type"]));
});

// A key whose translation is blank counts as missing too.
test.each(translatedLanguages)("the %s catalogue has every key; `npm run texts` lists what it lacks", (language) => {
  expect(missingKeys(language, keys)).toEqual([]);
});

// English is checked here only for leftovers, as it is not among `translatedLanguages`.
test.each(["en", ...translatedLanguages])("the %s catalogue has no entry that no code asks for", (language) => {
  expect(unaskedKeys(language, keys), "`npm run texts` says whether the text is gone or only out of sight").toEqual([]);
});

test("no text stays English because it is given to an element that does not translate it", () => {
  const texts = untranslatedTexts(
    "Example.tsx",
    `import { Select, Tabs } from "@mantine/core";
    import { Page } from "#ui/core/kit/page/Page.tsx";
    const example = (
      <Page title="Kit">
        <Select label="Field" size="small" placeholder={isNew ? "Choice" : translate("Known")} />
        <Select data={[{ value: "code", label: "Option" }]} />
        <Tabs.Tab value="general">Content</Tabs.Tab>
        <span title={\`\${count} pieces\`}>{count || "Nothing"} Ctrl+P</span>
      </Page>
    );`,
  );
  // "Kit" is left out because `Page` comes from the kit, "Known" because it goes through
  // `translate`, and "Ctrl+P" because it is no wording.
  const found = ["Choice", "Content", "Field", "Nothing", "Option", "pieces"];
  expect(texts.map((text) => text.replace("Example.tsx:", "").trim()).sort()).toEqual(found);
  expect(untranslatedInPage()).toEqual([]);
});

// Such keys are fragments that a screen joins to a value.
test.each(translatedLanguages)("a %s text keeps the blanks at the ends of its key", (language) => {
  // For " pieces" this gives "true false"; a translation without the leading blank gives "false
  // false" and is reported.
  const ends = (text: string) => `${text.startsWith(" ")} ${text.endsWith(" ")}`;
  expect([...readCatalogue(language)].filter(([key, text]) => ends(key) !== ends(text))).toEqual([]);
});
