import { type Match, type Searchable, searchKey, type Taken } from "#ui/core/kit/fields/matching.ts";
import { type Figure, Name } from "#ui/core/kit/fields/names.ts";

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
const LOOSE = /^(?:|kg|g|l|ml|m|ft|pc)$/;

/** Whether a figure that known goods lack may be their quantity. It stands first or last, and alone. */
function mayBeQuantity({ digits, unit, behind, isAheadGlued, isBehindGlued }: Figure, text: string): boolean {
  const isJoined = [..."x/-"].some((sign) => text.includes(`${sign}${digits}`) || text.includes(`${digits}${sign}`));
  const isPart = isAheadGlued || isBehindGlued || isJoined || (behind !== "" && !text.startsWith(digits));
  return !isPart && LOOSE.test(unit) && digits.length < 4;
}

/**
 * What Enter takes on a bill: the goods that are named, or that alone can be meant, or else new ones. A quantity beside the name of
 * known goods takes neither, nor does a figure alone. Behind goods that have several sizes, it is another one.
 */
export function takeItem(matches: readonly Match<Searchable>[], typed: string): Taken {
  const [best, other] = matches;
  if (best?.verdict === "named" || (best?.verdict === "perhaps" && other?.verdict !== "perhaps")) return "first";
  const { text, words, figures } = new Name(searchKey(typed).trim());
  if (words.length === 0 && figures.length === 1) return "nothing";
  const known = matches.filter(({ surplus }) => surplus && mayBeQuantity(surplus, text));
  const figure = known[0]?.surplus;
  if (!figure) return "new";
  const sizes = known.map(({ entry }) => entry.name.figures[0]?.value);
  const isSize = sizes[0] !== undefined && sizes.some((size) => size !== undefined && size !== sizes[0]);
  return isSize && figures.length === 1 && !text.startsWith(figure.digits) ? "new" : "nothing";
}
