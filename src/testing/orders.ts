import * as fc from "fast-check";

/** What a user enters, in any order. The entries of one row keep theirs, as where an item sets the price that is typed over. */
export function inAnyOrder<Entry>(rows: readonly (readonly Entry[])[]): fc.Arbitrary<Entry[]> {
  const turns = rows.flatMap((row, index) => row.map(() => index));
  return fc.shuffledSubarray(turns, { minLength: turns.length }).map((order) => {
    const left = rows.map((row) => [...row]);
    return order.flatMap((index) => left[index]?.splice(0, 1) ?? []);
  });
}
