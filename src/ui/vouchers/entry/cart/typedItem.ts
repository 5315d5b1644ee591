import {
  isAlone,
  type Match,
  readTyped,
  type Searchable,
  searchKey,
  type Taken,
} from "#ui/core/kit/fields/matching.ts";
import type { Figure, Name } from "#ui/core/kit/fields/names.ts";
import { shareUnit, WHOLE } from "#ui/core/kit/fields/sizes.ts";

/** Six digits, or letters among the digits of a long word: 4502411 or R58N30ABCD, but neither 20000mAh nor 1920x1080. */
const SERIAL = /\d{6}|(?<!\S)(?=\S{10})\S*\d[a-wyz]+\d/;

/**
 * A phone's number, or a serial number behind known goods, belongs to the bill's reference: as a part of the name, it would make
 * new goods of each piece, without tax.
 */
export function holdsSerial(typed: string, items: readonly { name: string }[]): boolean {
  const wanted = searchKey(typed);
  const endsKnown = ({ name }: { name: string }) => {
    const own = `${searchKey(name)} `;
    return wanted.startsWith(own) && SERIAL.test(wanted.slice(own.length));
  };
  return /\d{14}/.test(wanted) || (SERIAL.test(wanted) && items.some(endsKnown));
}

/** The text, if it has a figure behind a name. That may be the size of new goods. */
export const namesSize = (typed = "", items: readonly { name: string }[]) =>
  /^\D.*\d/.test(searchKey(typed).trim()) && !holdsSerial(typed, items) && typed.trim();

/** Goods are also sold by these. A figure with any other is a size. */
const LOOSE = /^(?:|kg|g|l|ml|m|ft)$/;

/** Whether a figure that known goods lack may be their quantity. It stands alone, ahead of the name or behind it. */
function mayBeQuantity({ digits, unit, from, to }: Figure, text: string): boolean {
  const [before, behind] = [text.slice(0, from), text.slice(to)];
  const isApart = !/\S$/.test(before) && !/^\S/.test(behind) && !(before.trim() && behind.trim());
  return isApart && LOOSE.test(unit) && digits.length < 4;
}

/** Whether the goods of a match have a size of the kind that was typed, as 2 kg is one of 500 g. */
const isOfOtherSize = ({ entry, surplus }: Match<Searchable>) =>
  surplus !== undefined && entry.name.figures.some((own) => shareUnit(surplus, own));

/** Whether goods have just the name that was typed. A figure beside it is then a quantity. */
const isLoose = ({ entry }: Match<Searchable>, { words }: Name) => entry.name.squeezed === words.join("");

/** Whether a text is a figure alone, or has one beside the name of known goods. Behind those that have sizes, it is another size. */
function holdsQuantity(known: readonly Match<Searchable>[], typed: Name): boolean {
  const { text, words, figures } = typed;
  if (words.length === 0 && figures.length < 2) return true;
  const goods =
    known.find((one) => isLoose(one, typed)) ?? known.find(({ surplus }) => surplus && mayBeQuantity(surplus, text));
  if (!goods?.surplus || !mayBeQuantity(goods.surplus, text)) return false;
  const isAhead = text.slice(0, goods.surplus.from).trim() === "";
  if (isAhead || figures.length > 1 || goods.entry.name.figures.length === 0) return true;
  const sizes = new Set(known.flatMap(({ entry }) => entry.name.figures[0]?.value ?? []));
  return sizes.size < 2 && !isOfOtherSize(goods);
}

/** What Enter takes on a bill: the goods that are named, or that alone can be meant, or else new ones, but none for a quantity. */
export function takeItem(matches: readonly Match<Searchable>[], typed: string): Taken {
  const [best, other] = matches;
  const known = matches.filter(({ surplus }) => surplus);
  const read = readTyped(typed);
  const isOther = (one: Match<Searchable>) => isOfOtherSize(one) || (!one.surplus?.unit && isLoose(one, read));
  const isMeant = best?.verdict === "perhaps" && other?.verdict !== "perhaps" && !known.some(isOther);
  // Of a bearing, people type the number alone. But 1000 may be an amount that was typed too early.
  const isNumber = /^\d{4,}(?<![05]00)$/.test(read.text) && best?.fit === WHOLE && isAlone(matches);
  if (best?.verdict === "named" || isMeant || isNumber) return "first";
  return holdsQuantity(known, read) ? "nothing" : "new";
}
