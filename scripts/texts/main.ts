// `npm run texts` lists the keys that a catalogue lacks, as JSON to fill in. `npm run texts -- --tidy` also sorts
// the catalogues and drops the entries that no screen asks for any more.
import { writeFileSync } from "node:fs";
import { cataloguePath, missingKeys, readCatalogue, translatedLanguages } from "./catalogues.ts";
import { collectKeys } from "./collectKeys.ts";

const keys = collectKeys();

for (const language of translatedLanguages) {
  const missing = missingKeys(language, keys);
  console.log(`${language}: ${missing.length} of ${keys.length} keys are missing`);
  if (missing.length > 0) console.log(JSON.stringify(Object.fromEntries(missing.map((key) => [key, ""])), null, 2));

  if (process.argv.includes("--tidy")) {
    const catalogue = readCatalogue(language);
    const entries = keys.filter((key) => catalogue.has(key)).map((key) => [key, catalogue.get(key)]);
    writeFileSync(cataloguePath(language), `${JSON.stringify(Object.fromEntries(entries), null, 2)}\n`);
  }
}
