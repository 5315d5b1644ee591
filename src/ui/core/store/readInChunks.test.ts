/*
 * Checks reading in chunks against a list that grows meanwhile and a request that is replaced.
 */
import { expect, test } from "vitest";
import { readInChunks } from "./readInChunks.ts";

const newestFirst = (count: number) => Array.from({ length: count }, (_, index) => ({ id: count - index }));

test("a record that arrives during the read neither doubles nor hides a row", async () => {
  let count = 10_000;
  const rows = await readInChunks(
    async ({ offset, limit }) => newestFirst(count++).slice(offset, offset + limit),
    () => "first",
  );
  expect(rows).toEqual(newestFirst(10_000));
});

test("a read that has been overtaken asks for no more", async () => {
  let chunks = 0;
  await readInChunks(
    async ({ offset, limit }) => {
      chunks += 1;
      return newestFirst(20_000).slice(offset, offset + limit);
    },
    () => (chunks < 2 ? "first" : "second"),
  );
  expect(chunks).toBe(2);
});
