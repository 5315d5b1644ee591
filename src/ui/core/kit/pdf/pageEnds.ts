interface Span {
  top: number;
  bottom: number;
}

/** Where to cut a long picture into pages: above a part that would be cut through, unless no page could hold that part. */
export function pageEnds(height: number, pageHeight: number, wholeParts: readonly Span[]): number[] {
  const ends: number[] = [];
  for (let start = 0; start < height; ) {
    const limit = Math.min(start + pageHeight, height);
    const cut = wholeParts.filter(
      ({ top, bottom }) => top > start && top < limit && bottom > limit && bottom - top <= pageHeight,
    );
    start = limit === height ? height : Math.min(limit, ...cut.map(({ top }) => top));
    ends.push(start);
  }
  return ends;
}
