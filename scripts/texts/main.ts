// `npm run texts` lists the keys that a catalogue lacks, as JSON to fill in. `npm run texts -- --tidy` also sorts
// the catalogues and drops the entries whose text is gone from the code.
import { writeFileSync } from "node:fs";
import { cataloguePath, missingKeys, readCatalogue, translatedLanguages, unaskedKeys } from "./catalogues.ts";
import { collectKeys, literalsInCode } from "./collectKeys.ts";

const keys = collectKeys();
const literals = literalsInCode();

for (const language of translatedLanguages) {
  const missing = missingKeys(language, keys);
  console.log(`${language}: ${missing.length} of ${keys.length} keys are missing`);
  if (missing.length > 0) console.log(JSON.stringify(Object.fromEntries(missing.map((key) => [key, ""])), null, 2));

  const unasked = unaskedKeys(language, keys);
  const { live = [], gone = [] } = Object.groupBy(unasked, (key) => (literals.has(key) ? "live" : "gone"));
  for (const key of gone) console.log(`${language}: ${JSON.stringify(key)} is gone from the code; --tidy drops it.`);
  // A table that was renamed, say. Its translations must outlast that.
  for (const key of live) {
    console.log(`${language}: ${JSON.stringify(key)} is in ${literals.get(key)}, but not where a text is looked for.`);
  }
  if (live.length > 0) console.log("See docs/page.md, Texts. If it is no text any more, delete the entry by hand.");

  if (process.argv.includes("--tidy")) {
    const catalogue = readCatalogue(language);
    const kept = [...keys, ...live].filter((key) => catalogue.has(key)).sort();
    const entries = kept.map((key) => [key, catalogue.get(key)]);
    writeFileSync(cataloguePath(language), `${JSON.stringify(Object.fromEntries(entries), null, 2)}\n`);
  }
}
