import english from "./en.json";

type Catalogue = ReadonlyMap<string, string>;

const toCatalogue = (entries: Record<string, string>): Catalogue => new Map(Object.entries(entries));
const fallback = toCatalogue(english);
const files = import.meta.glob<Record<string, string>>(["./*.json", "!./en.json"], { import: "default" });

let active = fallback;

/** Loads the catalogue of a language code and translates with it from now on; an unknown code means English. */
export async function chooseLanguage(code: string): Promise<void> {
  const load = files[`./${code}.json`];
  active = load ? toCatalogue(await load()) : fallback;
}

/** The text for a key, which as a rule is the English text itself. Call it while drawing, never at module level. */
export function translate(key: string): string {
  return active.get(key) ?? fallback.get(key) ?? key;
}
