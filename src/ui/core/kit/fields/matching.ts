import { readText } from "#shared/values/texts.ts";
import { type Figure, isLetter, LETTER, Name, nameOf } from "./names.ts";
import { APART, BEGUN, beginsFigure, CODED, lacksZeros, NOT, placeFigures, shareUnit, WHOLE, WITHIN } from "./sizes.ts";

/** Like `matchKey`, but with the blanks around a text, which count while it is typed. */
export const searchKey = (text: string | number | null | undefined) => readText(String(text ?? "")).toLowerCase();

/** The "no" of "no 8" may be left out in a name, and that of "8 no" may not. */
export const readTyped = (text: string) =>
  new Name(
    searchKey(text)
      .trim()
      .replace(/\bno[. ]*(?=\d)/g, ""),
  );

/** What an entry is found by. */
export interface Searchable {
  name: Name;
  /** Its code, phone number and the like, as `searchKey` gives them. */
  codes: readonly string[];
}

/** Signs alone name nothing, such as that of a key beside Enter. */
export const isName = (text: string) => /[\p{L}\p{N}]/u.test(text);

type Keyword = Parameters<typeof searchKey>[0];

export const toSearchable = (name: Keyword, ...codes: Keyword[]): Searchable => ({
  name: nameOf(searchKey(name)),
  codes: codes.map(searchKey).filter(Boolean),
});

/** How an entry fits what was typed. */
interface Fit {
  /** It is named, or may be meant if nothing else can be, or is only listed. */
  verdict: "named" | "perhaps" | "listed";
  /** As well as the part of the text that fits least. */
  fit: number;
  /** The least leads. */
  order: number;
  /** A typed figure that the name lacks: another size, or a quantity. */
  surplus?: Figure | undefined;
}

export interface Match<Entry> extends Fit {
  entry: Entry;
}

/** Entries that fit equally well are of one class, whatever their names have besides. */
const CLASS = 10_000;
const classOf = ({ order }: Fit) => Math.floor(order / CLASS);

/** The code, or else the name, was typed in full. */
const CODE = -2;
const NAME = -1;

interface TypedWord {
  text: string;
  /** Finds "toothbrush" in "Tooth Brush". */
  apart: RegExp;
  /** Finds the end of "krishna moorthy" in "Krishnamoorthy", and of "s k t" in "SKT". */
  carried: RegExp | undefined;
  /** Find the words that begin with this one. The p of "pant p" is not that of the pant. */
  longer: readonly RegExp[];
}

const beginning = (word: string) => new RegExp(`(?<![${LETTER}])${[...word].join("[ .'-]*")}`);

function toTypedWords({ text: typed, words }: Name): TypedWord[] {
  return words.map((text, place) => {
    // It may go on from the last word, or from all initials, unless a figure stands between them.
    const initials = words.findLastIndex((word, at) => at < place && word.length > 1) + 1;
    const carried = beginning(words.slice(Math.min(initials, place - 1), place + 1).join(""));
    return {
      text,
      apart: beginning(text),
      carried: place > 0 && carried.test(typed) ? carried : undefined,
      longer: words.filter((word, at) => at !== place && word.startsWith(text)).map(beginning),
    };
  });
}

const isOfFigure = (code: number) => code > 45 && code < 58;

/** Where a word stands in a text, or a figure that was typed alone. */
function fitOfText(word: string, text: string, goesOn = isLetter): number {
  let fit = NOT;
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    const begins = !goesOn(text.charCodeAt(at - 1));
    if (begins && !goesOn(text.charCodeAt(at + word.length))) return WHOLE;
    fit = Math.min(fit, begins ? BEGUN : WITHIN);
  }
  return fit;
}

function fitOfWord({ text, apart, carried, longer }: TypedWord, { name, codes }: Searchable, isAlone: boolean): number {
  const own = longer.reduce((rest, word) => rest.replace(word, " "), name.text);
  const fit = fitOfText(text, own);
  if (fit === WHOLE) return fit;
  if (codes.some((code) => fitOfText(text, code) === WHOLE)) return CODED;
  if (fit === BEGUN) return fit;
  if ((carried || text.length > 1) && name.squeezed.includes(text)) {
    if (apart.test(own)) return APART;
    if (carried?.test(name.text)) return BEGUN;
  }
  // Beside others, a short word begins one: "old" is not in "Gold".
  if (fit === WITHIN && (isAlone || text.length > 3)) return WITHIN;
  return codes.some((code) => code.includes(text)) ? WITHIN : NOT;
}

function fitOfFigure(key: string, figure: Figure | undefined, { name, codes }: Searchable): Omit<Fit, "order"> | null {
  const fit = fitOfText(key, name.text, isOfFigure);
  // It may be a quantity, but not where goods are called "501 Soap".
  if (fit === WHOLE) return { verdict: key.length > 2 && name.text.startsWith(key) ? "named" : "listed", fit };
  if (codes.some((code) => fitOfText(key, code, isOfFigure) === WHOLE)) return { verdict: "listed", fit: CODED };
  if (fit !== NOT) return { verdict: "listed", fit, surplus: figure };
  return codes.some((code) => code.includes(key)) ? { verdict: "listed", fit: WITHIN } : null;
}

/** Judges entries by a typed text. Null is for those that do not fit. */
export function judgeBy(typed: string): (entry: Searchable) => Fit | null {
  const key = searchKey(typed).trim();
  if (!isName(key)) return () => null;
  const { text } = new Name(key);
  const typedName = readTyped(key);
  const { figures, words: texts } = typedName;
  const words = toTypedWords(typedName);
  const letters = texts.join("");
  const isFigure = /^\d*\.?\d*$/.test(key);

  /** The w of "shirt 40 w" begins a later word where the name has no watts. */
  function withoutUnit(figure: Figure, name: Name): Figure {
    const { unit, letters, value } = figure;
    // Nobody asks for 250 l where 250 ml are sold.
    const isOfKind = (own: Figure) => shareUnit(figure, own) && !(own.unit === "ml" && own.value === value);
    if (!unit || words.length === 0 || name.figures.some(isOfKind)) return figure;
    const last = name.words.findLastIndex((word) => texts.some((typed) => word.startsWith(typed)));
    const isWord = name.words.slice(last + 1).some((word) => word.startsWith(letters));
    return isWord ? { ...figure, unit: "" } : figure;
  }

  function fitOfFigures({ name, codes }: Searchable, worst: number): Omit<Fit, "order"> | null {
    const sizes = figures.map((figure) => withoutUnit(figure, name));
    // Those that have the unit lead.
    const isRead = sizes.some(({ unit }, place) => unit !== figures[place]?.unit);
    // Without a word, units tell the goods apart.
    const { fit, surplus, free } = placeFigures(sizes, name.figures, words.length === 0);
    const verdict = fit === APART ? "perhaps" : "named";
    const judged: Omit<Fit, "order"> = { verdict, fit: Math.min(Math.max(fit, worst) + Number(isRead), WITHIN) };
    for (const figure of surplus) {
      // KS-104 is also typed as "ks 104".
      if (figure.ahead && codes.some((code) => code.replace(/\W/g, "") === figure.ahead + figure.digits)) {
        judged.fit = Math.max(judged.fit, CODED);
        continue;
      }
      if (judged.verdict === "named" && free.some((own) => lacksZeros(figure, own))) {
        judged.verdict = "perhaps";
        continue;
      }
      judged.verdict = "listed";
      const isBegun = free.some((own) => beginsFigure(figure, own));
      if (!isBegun && !(figure.digits.length > 3 && codes.some((one) => one.includes(figure.digits)))) {
        if (words.length === 0 || worst === WITHIN || judged.surplus) return null;
        judged.fit = NOT;
      }
      judged.surplus = figure;
    }
    return judged;
  }

  function judge(entry: Searchable): Omit<Fit, "order"> | null {
    const { name, codes } = entry;
    if (codes.includes(key)) return { verdict: "named", fit: CODE };
    if (isFigure) return fitOfFigure(key, figures[0], entry);
    let fit = WHOLE;
    for (const word of words) {
      fit = Math.max(fit, fitOfWord(word, entry, words.length + figures.length === 1));
      if (fit === NOT) return null;
    }
    if (name.text === text) return { verdict: "named", fit: NAME };
    if (figures.length > 0) return fitOfFigures(entry, fit);
    const isWhole = fit === WHOLE && name.squeezed === letters && name.words.length === words.length;
    return { verdict: "named", fit: isWhole ? NAME : fit };
  }

  /** Of equals, names that begin so lead, above all with nothing but a size behind it, and then the shorter ones. */
  function orderOf(name: Name): number {
    if (words.length === 0) return 0;
    const plain = words.length > 1 ? name.squeezed : name.text;
    if (!plain.startsWith(letters)) return 2000 + name.text.length;
    const hasMore = isLetter(plain.slice(letters.length).trimStart().charCodeAt(0));
    return (hasMore || name.words.join("") !== letters ? 1000 : 0) + name.text.length;
  }

  return (entry) => {
    const judged = judge(entry);
    if (!judged) return null;
    const rank = { named: 0, perhaps: 1, listed: 2 }[judged.verdict];
    return { ...judged, order: (rank * (NOT + 1) + judged.fit) * CLASS + orderOf(entry.name) };
  };
}

/** The entries that fit, the best first, and no more than `limit`. With `withOthers`, those of another size come last. */
export function findMatches<Entry extends Searchable>(
  entries: readonly Entry[],
  typed: string,
  limit: number,
  withOthers = false,
): Match<Entry>[] {
  if (!typed.trim()) return entries.slice(0, limit).map((entry) => ({ entry, verdict: "named", fit: WHOLE, order: 0 }));
  const judge = judgeBy(typed);
  const matches: Match<Entry>[] = [];
  for (const entry of entries) {
    const fit = judge(entry);
    if (fit && (withOthers || fit.fit !== NOT)) matches.push({ ...fit, entry });
  }
  return matches.sort((a, b) => a.order - b.order).slice(0, limit);
}

/** Whether the first match fits better than all others. */
export const isAlone = ([best, other]: readonly Fit[]) =>
  best !== undefined && classOf(best) !== (other && classOf(other));

/** What Enter does with a text: it takes the first match or a new entry, or leaves the text in its field. */
export type Taken = "first" | "new" | "nothing";

/** Of people who fit alike, none is taken for the other, but one may be known by a part of a number. Elsewhere, 1 is not 12. */
export function takeFirst(matches: readonly Fit[], typed: string, isPerson = false): Taken {
  if (!isName(typed)) return "nothing";
  if (isPerson && matches.length > 0) return isAlone(matches) ? "first" : "nothing";
  return matches[0] && !matches[0].surplus ? "first" : "new";
}
