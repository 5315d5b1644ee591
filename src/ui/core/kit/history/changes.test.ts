import { expect, test } from "vitest";
import { changesOf } from "./changes.ts";

const edit = (before: unknown, after: unknown) => ({
  old_data: JSON.stringify(before),
  new_data: JSON.stringify(after),
  created_at: "2025-03-07T10:00:00Z",
  created_by_name: "Meena",
});

test("an edit lists what the user changed, in their words", () => {
  const before = { is_tax_included: "0", low_stock_limit: null, hsn: 401, custom_attributes: "{}", gone: 1 };
  const custom_attributes = JSON.stringify([{ id: 1, name: "Shelf", value: "B2" }]);
  const after = {
    is_tax_included: 1,
    low_stock_limit: 0,
    hsn: "401",
    custom_attributes,
    description: "",
    syncstamp: 9,
  };
  expect(changesOf(edit(before, after))).toEqual([
    { field: "Is Tax Included", from: "Without Tax", to: "With Tax" },
    { field: "Low Stock Limit", from: "-", to: "0" },
    { field: "Custom Attributes", from: "-", to: "Shelf: B2" },
  ]);
});

test("hidden columns and unreadable entries give no lines", () => {
  expect(changesOf(edit({ party_id: 1 }, { party_id: 2 }), { hidden: ["party_id"] })).toEqual([]);
  expect(changesOf({ ...edit({}, { name: "Pen" }), old_data: "{" })).toEqual([]);
});
