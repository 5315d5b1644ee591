/*
 * Checks that operations and bridge agree: no operation has a name the bridge lacks, and no two
 * requests or messages share a channel.
 */
import { expect, test } from "vitest";
import { bridgeTable, internalMembers } from "#shared/bridge/table.ts";
import { operations } from "./handlers/index.ts";

const table: Record<string, Record<string, { kind: string; channel: string }>> = {
  ...bridgeTable,
  internal: internalMembers,
};

// The compiler does not check the names of a spread module.
test("every operation answers a member of the bridge", () => {
  // Such a name has to be caught here because the dispatcher skips it without an error.
  const unreachable = Object.entries(operations).flatMap(([object, members]) =>
    Object.keys(members).filter((name) => !table[object]?.[name]),
  );
  expect(unreachable).toEqual([]);
});

test("no two members ask on the same channel", () => {
  const channels = Object.values(table)
    .flatMap((members) => Object.values(members))
    .filter(({ kind }) => kind === "request" || kind === "message")
    .map(({ channel }) => channel);
  // The set drops repeats, so a, b, a would be compared with a, b and fail.
  expect(channels).toEqual([...new Set(channels)]);
});
