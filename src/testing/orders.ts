import * as fc from "fast-check";
import { expect } from "vitest";
import { cases } from "./properties.ts";

/** What a user enters in a form, by its name. */
export type Entries<State> = Record<
  string,
  {
    enter(state: State): State;
    /** What keeps its place ahead of it, as an item does that sets the price. */
    after?: readonly string[];
    /** A later entry takes its place, or it takes itself back, so that it leaves no trace. */
    isDetour?: boolean;
  }
>;

/** Makes the entries in random orders, with some of the detours, and expects the same outcome as in their own order. */
export function expectSameInAnyOrder<State>(start: State, entries: Entries<State>, outcomeOf: (end: State) => unknown) {
  const outcome = (names: readonly string[]) =>
    outcomeOf(names.reduce((state, name) => entries[name]?.enter(state) ?? state, start));
  const inPlace = ([...left]: string[]) => {
    const placed: string[] = [];
    while (left.length > 0) {
      const next = left.findIndex((name) => !entries[name]?.after?.some((earlier) => left.includes(earlier)));
      placed.push(...left.splice(next, 1));
    }
    return placed;
  };

  const names = Object.keys(entries);
  const detours = names.filter((name) => entries[name]?.isDetour);
  const expected = outcome(names.filter((name) => !detours.includes(name)));
  const orders = fc
    .tuple(fc.shuffledSubarray(names, { minLength: names.length }), fc.subarray(detours))
    .map(([order, left]) => inPlace(order.filter((name) => !left.includes(name))));
  return fc.assert(
    fc.property(orders, (order) => {
      expect(outcome(order)).toEqual(expected);
    }),
    cases(100),
  );
}
