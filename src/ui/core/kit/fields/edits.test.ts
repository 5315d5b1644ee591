/*
 * Checks that `changedFields` keeps only what differs from the opened record; each case lays its
 * edit over `opened`.
 */
import { expect, test } from "vitest";
import { changedFields } from "./edits.ts";

/**
 * Size is "M" in both texts, so only Shade may appear in what is saved.
 */
const attributes = (shade: string) =>
  JSON.stringify([
    { id: 1, name: "Shade", value: shade },
    { id: 2, name: "Size", value: "M" },
  ]);

const opened = {
  name: "Soap",
  hsn: null,
  rate: 5,
  sale_price: 10,
  is_tax_included: 1,
  tags: ["a"],
  custom_attributes: attributes("Red"),
};
/**
 * As a group, these go together: a new price of 12 also sends the unchanged `is_tax_included`.
 */
const price: (keyof typeof opened)[] = ["sale_price", "is_tax_included"];

test.each([
  [{ name: "Neem" }, { name: "Neem" }],
  [{ hsn: "", rate: "5", tags: ["a"] }, {}],
  [{ sale_price: 12 }, { sale_price: 12, is_tax_included: 1 }],
  [{ tags: [] }, { tags: [] }],
  [
    { custom_attributes: attributes("Blue") },
    { custom_attributes: '{"changed":[{"id":1,"name":"Shade","value":"Blue"}]}' },
  ],
])("an edit to %j saves %j", (typed, saved) => {
  expect(changedFields<Record<string, unknown>>(opened, { ...opened, ...typed }, price)).toEqual(saved);
});
