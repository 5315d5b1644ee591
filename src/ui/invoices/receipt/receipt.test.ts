/*
 * These tests pin the receipt down to single columns: they turn vouchers into lines of text and
 * compare them with what should stand on the paper. Lines are built by the same code that builds
 * voucher lines elsewhere, so tax and discount amounts come from it, while bill totals are typed
 * in by hand and must agree with them. The last tests call the wrapping, the two-column layout and
 * the printer list directly, without a voucher.
 */
import { expect, test } from "vitest";
import { buildVoucherLine, type CartItem } from "#shared/gst/voucherLine.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { type PaperWidth, twoColumnLine, wrapLine } from "./columns.ts";
import { printerChoices } from "./printers.ts";
import { type ReceiptVoucher, receiptLines } from "./receiptLines.ts";

/**
 * Builds a line with its taxes worked out, less the id, voucher id and creation time. With
 * `isSameState` false the tax is stored as IGST instead of CGST and SGST.
 */
function item(terms: CartItem, isSameState = true) {
  const { id: _, voucher_id: __, created_at: ___, ...line } = buildVoucherLine(terms, { isSameState });
  return { ...line, product_name: terms.product_name ?? "Item" };
}

/**
 * Keeps the text and drops the bold flag, so no test here notices a change of weight.
 */
const textOf = (voucher: ReceiptVoucher, settings: BusinessSettings = {}, paper: PaperWidth = "58mm") =>
  receiptLines(voucher, { settings, paper, flavor: "zentrova" }).map(({ text }) => text);

// The kettle is 2 x 120 = 240 less 10%, so 24 comes off and 216 is taxed at 18%: 38.88. The rice
// adds 100 and 5.00 of tax. That makes 316.00 taxable, 43.88 tax and 359.88 in all, and 59.88 is
// left after paying 300. The rice's code "0" must print no HSN line.
test("a whole receipt, whose taxable value counts a line discount once", () => {
  const kettle = { product_name: "Steel kettle with a whistle, two litres", hsn: 998, tax_code: "GST_18" };
  const voucher: ReceiptVoucher = {
    voucher_number: "INV-7",
    // After midnight in India, and still the day before in UTC.
    voucher_date: "2026-03-31T19:00:00.000Z",
    created_at: "2026-03-31T19:00:00.000Z",
    party: { name: "Asha", gstin: "33ABCDE1234F1Z5" },
    items: [
      {
        ...item({ ...kettle, item_price: 120, quantity: 2, item_discount: 10 }),
        product: { custom_attributes: '[{"id":1,"name":"Colour","value":"Red"}]' },
      },
      item({ product_name: "Rice", item_price: 40, quantity: 2.5, unit: "kgs", hsn: "0", tax_code: "GST_5" }),
    ],
    tax_total: 43.88,
    grand_total: 359.88,
    paid_amount: 300,
  };
  const settings = {
    business_name: "Kaveri Stores",
    enable_product_attribute_thermal: "1",
    enable_terms_and_condition_thermal: true,
    terms_and_conditions: "No returns.",
  };
  // The leading line break only lets the expected text start on a line of its own.
  expect(`\n${textOf(voucher, settings).join("\n")}`).toBe(`
            INVOICE
         Kaveri Stores
--------------------------------
INVOICE                    INV-7
DATE                  01-04-2026
TIME                    12:30 AM
BILL TO                     Asha
GSTIN: 33ABCDE1234F1Z5
--------------------------------
# ITEM/QTY/RATE (Rs)    AMT (Rs)
--------------------------------
1. Steel kettle with a whistle,
two litres
RATE:120.00(-12.00)
2 PCS X 108.00            216.00
GST:38.88 @ 18%
HSN:998
Colour: Red
--------------------------------
2. Rice
2.50 KGS X 40.00          100.00
GST:5.00 @ 5%
--------------------------------
SUMMARY
--------------------------------
TAXABLE VALUE             316.00
CGST @ 2.50%                2.50
SGST @ 2.50%                2.50
CGST @ 9%                  19.44
SGST @ 9%                  19.44
TAX TOTAL                  43.88
--------------------------------
GRAND TOTAL               359.88
PAID                      300.00
BALANCE AMOUNT             59.88
--------------------------------
TERMS & CONDITIONS
No returns.
--------------------------------
           Thank you.
    Generated using zentrova`);
});

// 0.125 x 800 = 100 with 18% inside gives 84.75 and 15.25 of tax. Each half of 7.625 is stored as
// 7.63, and the two make 15.26, one hundredth too much.
test("grams, and a long name reach the paper, and halves that are rounded up add nothing", () => {
  const line = item({ item_price: 800, quantity: 0.125, unit: "kgs", tax_code: "GST_18", is_tax_included: 1 });
  const party = { name: "Sri Venkateswara Agro Industries Private Limited" };
  const totals = { taxable_value: 84.75, cgst_total: 7.63, sgst_total: 7.63, tax_total: 15.25, grand_total: 100 };
  // Joining the lines and squeezing the blanks makes the 48-letter name whole again, though it is
  // wrapped at 32 columns.
  const text = textOf({ items: [line], party, ...totals })
    .join(" ")
    .replace(/ +/g, " ");
  expect(text).toContain(party.name);
  expect(text).toContain("0.125 KGS X 800.00");
  // Only a rule may stand between the tax total and the grand total, so a round-off row of 0.01
  // would fail here.
  expect(text).toMatch(/TAXABLE VALUE 84.75 .* TAX TOTAL 15.25 -+ GRAND TOTAL 100.00/);
});

test("a bill to another state prints IGST alone", () => {
  const items = [item({ item_price: 100, quantity: 1, tax_code: "GST_18" }, false)];
  // The pattern takes the summary's CGST, SGST and IGST rows, but not the item's own row, which
  // starts with "GST:".
  const taxes = textOf({ items }, {}, "80mm").filter((line) => /^.GST @/.test(line));
  expect(taxes).toEqual([`${"IGST @ 18%".padEnd(43)}18.00`]);
});

// 201 + 36.18 + 24.12 + 25 - 50 - 0.30 - 21.10 = 214.90. The grand total is 184.90, so the missing
// 30 must appear as other deductions.
test("the summary adds up to the grand total, whatever came off or on", () => {
  const voucher: ReceiptVoucher = {
    items: [item({ item_price: 100.5, quantity: 2, tax_code: "GST_18", cess_rate: 12 })],
    charges: [{ charge_value: 20 }, { charge_value: 5 }],
    tax_total: 36.18,
    cess_total: 24.12,
    discount_amount: 50,
    roundoff: -0.3,
    member_discount: 21.1,
    // Points worth 30 were spent too, which only the grand total tells.
    grand_total: 184.9,
  };
  const lines = textOf(voucher).map((line) => line.replace(/ +/g, " "));
  // The slice ends one line before the grand total's index to leave out the rule above it.
  expect(lines.slice(lines.indexOf("TAX TOTAL 36.18") + 1, lines.indexOf("GRAND TOTAL 184.90") - 1)).toEqual([
    "CESS 24.12",
    "DISCOUNT -50.00",
    "MEMBER DISCOUNT -21.10",
    "OTHER DEDUCTIONS -30.00",
    "ADDITIONAL CHARGES 25.00",
    "ROUND OFF -0.30",
  ]);
});

// An overpaid bill shows a balance of 0.00, not -20.00, and a bill of nothing shows neither row.
test.each([
  [0, 0, []],
  [100, 0, ["BALANCE AMOUNT 100.00"]],
  [100, 120, ["PAID 120.00", "BALANCE AMOUNT 0.00"]],
])("a total of %d with %d paid", (grand_total, paid_amount, expected) => {
  const lines = textOf({ grand_total, paid_amount }).filter((line) => /^(PAID|BALANCE)/.test(line));
  expect(lines.map((line) => line.replace(/ +/g, " "))).toEqual(expected);
});

test("long words are cut, and a value without room stands on a line of its own", () => {
  expect(wrapLine(" a  bcdefghijk l ", 4)).toEqual(["a", "bcde", "fghi", "jk l"]);
  expect(wrapLine("  ", 4)).toEqual([""]);
  // 32 - 20 - 1 leaves 11 columns for the label, fewer than the 12 that narrow paper asks for, so
  // the value moves below although "BILL TO" would fit.
  expect(twoColumnLine("BILL TO", "x".repeat(20), 32)).toEqual(["BILL TO", "x".repeat(20).padStart(32)]);
  expect(twoColumnLine("BILL TO", "श्री वेंकटेश्वर कृषि उद्योग भंडार", 32)).toEqual([
    "BILL TO",
    "श्री वेंकटेश्वर कृषि",
    "उद्योग भंडार",
  ]);
  // Only the label's last line shares its row with the value: "tail" is padded to 27 columns, then
  // come one blank and the figure.
  expect(twoColumnLine(`${"y".repeat(31)} tail`, "9.00", 32)).toEqual(["y".repeat(31), `${"tail".padEnd(28)}9.00`]);
});

test("receipt printers come before the others, and none is listed twice", () => {
  const office = { name: "Office", displayName: "Front office" };
  // The first entry of a name wins and brings its display name along; an empty name is dropped.
  expect(printerChoices([office, { name: "" }, { name: "Office" }])).toEqual([
    { name: "Office", label: "Front office" },
  ]);
  expect(printerChoices([office, { name: "pos-58" }]).map(({ name }) => name)).toEqual(["pos-58", "Office"]);
});
