/*
 * Pins down how readPage turns differing answer shapes into one kind of page, and which bodies it
 * refuses.
 */
import { expect, test } from "vitest";
import { readPage } from "./pages.ts";

const current = { stamp: 100, id: 7, snapshot: 0, bootstrap: false };
const records = [{ id: 1 }];

// In the last row the cursor 0 is falsy, so stamp 100 and id 7 stand; has_more is absent, so that
// is accepted.
test.each([
  [
    { data: records, next_cursor: { cursor_syncstamp: 500, id: 42 }, has_more: true },
    { stamp: 500, id: 42 },
  ],
  [{ data: { data: records, next_syncstamp: "700", snapshot_syncstamp: 900 } }, { stamp: 700, snapshot: 900 }],
  [
    { items: records, next_cursor: 0, bootstrap_pull: 1 },
    { stamp: 100, id: 7, bootstrap: true },
  ],
])("the page %j is understood", (body, next) => {
  expect(readPage(body, current)).toMatchObject({ records });
  expect(readPage(body, current).next).toEqual({ snapshot: 0, bootstrap: false, ...next });
});

// The last body promises more pages but moves no cursor.
test.each([["<html>Sign in to the hotel's network</html>"], [records], [{ data: records, has_more: true }]])(
  "%j is no page to go on from",
  (body) => expect(() => readPage(body, current)).toThrow(),
);
