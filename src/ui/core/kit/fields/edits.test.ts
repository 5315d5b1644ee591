import { expect, test } from "vitest";
import { changedFields } from "./edits.ts";

const opened = { name: "Soap", hsn: null, rate: 5, sale_price: 10, is_tax_included: 1, tags: ["a"] };
const price: (keyof typeof opened)[] = ["sale_price", "is_tax_included"];

test.each([
  [{ name: "Neem" }, { name: "Neem" }],
  [{ hsn: "", rate: "5", tags: ["a"] }, {}],
  [{ sale_price: 12 }, { sale_price: 12, is_tax_included: 1 }],
  [{ tags: [] }, { tags: [] }],
])("an edit to %j saves %j", (typed, saved) => {
  expect(changedFields<Record<string, unknown>>(opened, { ...opened, ...typed }, price)).toEqual(saved);
});
