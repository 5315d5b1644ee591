import { type Match, type Searchable, searchKey, type Taken } from "#ui/core/kit/fields/matching.ts";
import { type Figure, Name } from "#ui/core/kit/fields/names.ts";
import { shareUnit } from "#ui/core/kit/fields/sizes.ts";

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

/**
 * What Enter takes on a bill: the goods that are named, or that alone can be meant, or else new ones. A quantity beside the name of
 * known goods takes neither, nor does a figure alone. Behind goods that have sizes, it is another one.
 */
export function takeItem(matches: readonly Match<Searchable>[], typed: string): Taken {
  const [best, other] = matches;
  if (best?.verdict === "named") return "first";
  const others = matches.filter(({ surplus }) => surplus);
  const isOwnSize = ({ entry, surplus }: Match<Searchable>) =>
    entry.name.figures.some((own) => surplus && shareUnit(surplus, own));
  if (best?.verdict === "perhaps" && other?.verdict !== "perhaps" && !others.some(isOwnSize)) return "first";

  const { text, words, figures } = new Name(searchKey(typed).trim());
  if (words.length === 0 && figures.length === 1) return "nothing";
  const isLoose = ({ entry: { name } }: Match<Searchable>) => name.squeezed === words.join("");
  const known = others.find(isLoose) ?? others.find(({ surplus }) => surplus && mayBeQuantity(surplus, text));
  if (!known?.surplus || !mayBeQuantity(known.surplus, text)) return "new";
  const isBehind = text.slice(0, known.surplus.from).trim() !== "" && figures.length === 1;
  const sizes = known.entry.name.figures.length > 0 ? others.flatMap(({ entry }) => entry.name.figures[0] ?? []) : [];
  const hasSizes = isOwnSize(known) || sizes.some(({ value }) => value !== sizes[0]?.value);
  return isBehind && hasSizes ? "new" : "nothing";
}
