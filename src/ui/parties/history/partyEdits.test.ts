/*
 * Checks how single edits are merged and how the result reads once the party's change rules are
 * applied. The entries are given oldest first within a minute, which the merge relies on.
 */
import { expect, test } from "vitest";
import { changesOf } from "#ui/core/kit/history/changes.ts";
import { editsByMinute, partyChangeRules } from "./partyEdits.ts";

function edit(time: string, before: object, after: object) {
  const data = { old_data: JSON.stringify(before), new_data: JSON.stringify(after) };
  // An empty time stays an empty `created_at`, which makes the undated entry.
  return { ...data, created_at: time && `2025-03-05T${time}Z`, created_by_name: "Ravi" };
}

test("the edits of one person in a minute read as one, the newest minute first", () => {
  const edits = editsByMinute([
    edit("10:00:05", { name: "A", opening_balance: "100" }, { name: "B", opening_balance: -50 }),
    edit("10:00:40", { name: "B", opening_balance: -50 }, { name: "C", opening_balance: 0 }),
    { ...edit("10:00:50", {}, { name: "Unreadable" }), old_data: "{" },
    { ...edit("10:00:55", { opening_balance: 0 }, { opening_balance: 9 }), created_by_name: "Uma" },
    edit("", { name: "C" }, { name: "Undated" }),
    edit(
      "10:01:00",
      { place_of_supply: 33, opening_balance: "100" },
      { place_of_supply: 29, opening_balance: "100.00" },
    ),
  ]);
  // Ravi's two saves at 10:00 become one, A to C and 100 to 0, and Uma's stays apart. The entry
  // with broken JSON adds nothing and the undated one is dropped. At 10:01 the balance goes from
  // "100" to "100.00", which differs as text but reads the same, so only the state is listed.
  expect(edits.map((entry) => changesOf(entry, partyChangeRules))).toEqual([
    [{ field: "Place Of Supply", from: "Tamil Nadu", to: "Karnataka" }],
    [
      { field: "Name", from: "A", to: "C" },
      { field: "Opening Balance", from: "100.00", to: "0.00" },
    ],
    [{ field: "Opening Balance", from: "0.00", to: "9.00" }],
  ]);
});
