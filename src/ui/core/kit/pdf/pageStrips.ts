export interface Span {
  top: number;
  bottom: number;
}

/** A head or a foot, which is drawn again wherever a page ends within `body`. */
export interface RepeatedPart extends Span {
  body: Span;
}

const isCutAt = (line: number) => (part: RepeatedPart) => part.body.top < line && line < part.body.bottom;
const isHead = (part: RepeatedPart) => part.top < part.body.top;

const heightOf = (spans: readonly Span[]) => spans.reduce((sum, { top, bottom }) => sum + bottom - top, 0);

/**
 * A long picture as pages, each a list of strips to be drawn under one another. A page ends above a part that would be
 * cut through, unless no page could hold that part.
 */
export function pageStrips(
  height: number,
  pageHeight: number,
  wholeParts: readonly Span[],
  repeatedParts: readonly RepeatedPart[] = [],
): Span[][] {
  // What repeats must leave the pages room for the rest.
  const repeated = heightOf(repeatedParts) < pageHeight / 2 ? repeatedParts : [];
  const headsAt = (line: number) => repeated.filter(isHead).filter(isCutAt(line));
  const feetAt = (line: number) => repeated.filter((part) => !isHead(part)).filter(isCutAt(line));

  function endOf(start: number, room: number): number {
    const limit = start + room;
    if (limit >= height) return height;
    const cut = wholeParts.filter(
      ({ top, bottom }) => top > start && top < limit && bottom > limit && bottom - top <= room,
    );
    return Math.min(limit, ...cut.map(({ top }) => top));
  }

  const pages: Span[][] = [];
  for (let top = 0; top < height; ) {
    const heads = headsAt(top);
    const room = pageHeight - heightOf(heads);
    const bottom = endOf(top, room - heightOf(feetAt(endOf(top, room))));
    pages.push([...heads, { top, bottom }, ...feetAt(bottom)]);
    top = bottom;
  }
  return pages;
}
