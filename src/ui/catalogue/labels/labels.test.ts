/*
 * Checks how labels are spread over copies and sheets, which sizes are accepted, how the picker
 * finds and orders products, and how long a name an A4 label can hold.
 */
import { expect, test } from "vitest";
import { a4Grid, expandLabelCopies, type LabelProduct } from "./labelRun.ts";
import { writeLabelPdf } from "./outputs/a4Sheet.ts";
import { arranged, matching, sortedByName } from "./picker/arrange.ts";
import { barcodeLabelSizes, effectiveSize } from "./setup/labelSize.ts";

/**
 * Code and price follow from the id, so product 3 is P3 at 33, and the expected values below can
 * be worked out.
 */
const product = (id: number, name: string, category_id = 1): LabelProduct => ({
  id,
  name,
  code: `P${id}`,
  sale_price: id * 11,
  category_id,
});
const products = [product(1, "tea"), product(2, "Soap", 2), product(3, "Atta"), product(4, "Brush", 2)];
const names = (list: LabelProduct[]) => list.map(({ name }) => name).join();

// With 2 copies each, label 5 is floor(5 / 2) = 2, the third product, and 5 % 2 = 1, its second
// copy: "3.1". Offset 8 is just past the 4 × 2 labels and gives none.
test.each([
  [0, 3, "1.0,1.1,2.0"],
  [5, 25, "3.1,4.0,4.1"],
  [8, 25, ""],
])("from label %i, at most %i", (offset, count, expected) => {
  const slots = expandLabelCopies({ products, copies: 2 }, offset, count);
  expect(slots.map((slot) => `${slot.product.id}.${slot.copyIndex}`).join()).toBe(expected);
});

test("the presets fill an A4 sheet", () => {
  expect(barcodeLabelSizes.map(({ size }) => a4Grid(size).capacity)).toEqual([24, 24, 32, 50]);
});

// Refused sizes give the 50 × 25 fallback with a fault.
test.each([
  [20, 20, 0, true],
  [150, 500, 25, true],
  [19.5, 25, 2, false],
  [50, 501, 2, false],
  [50, 25, "" as const, false],
])("a custom size of %j × %j with a gap of %j", (width, height, gap, isTaken) => {
  const { size, fault } = effectiveSize({ key: "custom", width, height, gap });
  expect(size).toEqual(isTaken ? { width, height, gap } : { width: 50, height: 25, gap: 2 });
  expect(!fault).toBe(isTaken);
});

test("the picker finds by name, code or price, and keeps chosen products of other categories listed", () => {
  const sorted = sortedByName(products, false);
  const choice = { chosen: new Set([2]), categoryId: "1" };
  expect([" TEA (p", "p2", "33"].map((search) => names(matching(sorted, search)))).toEqual(["tea", "Soap", "Atta"]);
  // Soap is of category 2 but chosen, so it stays; Brush, of the same category and not chosen,
  // comes last in neither list because it is left out.
  expect(names(arranged(sorted, { ...choice, selectedOnTop: true }))).toBe("Soap,Atta,tea");
  expect(names(arranged(sorted, { ...choice, selectedOnTop: false }))).toBe("Atta,tea,Soap");
});

test.each([
  [50, 25, 4],
  [40, 30, 3],
  [38, 25, 1],
])("an A4 label of %i × %i holds %i lines of a name, which is never cut", async (width, height, most) => {
  const style = { width, height, gap: 2, format: "CODE128", businessName: "" } as const;
  const line = `${"W".repeat(11)} `;
  // Each repeat is a word of 11 wide letters, meant to take one line.
  const write = (lines: number) => writeLabelPdf({ products: [product(1, line.repeat(lines))], copies: 1, style });
  expect((await write(most)).type).toBe("application/pdf");
  await expect(write(most + 1)).rejects.toThrow("The full product name needs a taller label");
});
