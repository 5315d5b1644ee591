/*
 * Draws real PDFs in every theme and reads them back as text and as scanned codes, so the checks
 * hold for what a reader of the paper sees. One block of tests runs for each entry of the theme
 * list, and the single tests at the end cover cases of certain themes. The amounts are found by
 * patterns over the page text, so rewording a label near the totals can break a test whose sums
 * are right.
 */
import { toBuffer } from "bwip-js/node";
import { describe, expect, test } from "vitest";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { sumMoney } from "#shared/values/money.ts";
import { invoicePages } from "#testing/invoices/pdfKit.ts";
import { sampleSettings, sampleVoucher } from "#testing/invoices/samples.ts";
import { pagePng, pageText } from "#testing/pdfPages.ts";
import { readBarcodes } from "#testing/readBarcodes.ts";
import { invoiceCopies, originalOnly } from "../copies/printPreferences.ts";
import { previewSampleVoucher } from "../model/previewSampleVoucher.ts";
import type { VoucherViewRecord } from "../model/voucherView.ts";

const allCopies = invoiceCopies.map(({ label }) => label);
/**
 * The pattern brings two groups of its own, the minus and the digits, which shift the numbering
 * wherever it is built into a larger pattern. "- ₹ 1,234.50" is read as -1234.5.
 */
const AMOUNT = String.raw`(- )?₹ ?([\d,]+\.\d\d)`;

function amountsIn(text: string): number[] {
  return [...text.matchAll(new RegExp(AMOUNT, "g"))].map(
    ([, minus, digits = ""]) => Number(digits.replaceAll(",", "")) * (minus ? -1 : 1),
  );
}

/** The amounts that lead to the grand total, and the grand total, as a reader of a totals column finds them. */
function totalsColumn(text: string) {
  // The third entry is the whole printed total, because the group around the amount opens before
  // the amount's own groups. The form "Total 12" allows for a theme that prints the quantity
  // between the word and the sum. Without a match both texts are empty and the total is undefined,
  // so the comparison fails instead of the reading.
  const [, rows = "", total = ""] =
    new RegExp(`(?:Taxable Value|TAXABLE TOTAL)(.*?) (?:TOTAL|Total [\\d.]+) (${AMOUNT})`).exec(text) ?? [];
  return { parts: amountsIn(rows), total: amountsIn(total)[0] };
}

/** Advanced GST has its taxable value and its taxes in the TOTAL row, and the rest in rows above it. */
function totalsRow(text: string) {
  const [, rows = "", cells = ""] = /(MEMBER DISCOUNT.*?) TOTAL (.*?) RECEIVED/.exec(text) ?? [];
  // The last amount is the grand total and the three before it are its parts. Cells of 5, 100, 9,
  // 9 and 118 give the parts 100, 9 and 9 and the total 118; the 5 is left out.
  return { parts: [...amountsIn(rows), ...amountsIn(cells).slice(-4, -1)], total: amountsIn(cells).at(-1) };
}

/**
 * The dates are one day in the form each theme prints. Only themes with linesPerPage have the
 * number of items on their first page checked, and a theme without readTotals is read as a column.
 */
const themes = [
  { name: "Stylish", id: 1, date: "08-12-2025" },
  { name: "Advanced GST", id: 2, date: "8/12/2025", readTotals: totalsRow },
  { name: "Tally", id: 3, date: "08-12-2025" },
  { name: "Minimalist", id: 4, date: "8 - Dec - 2025" },
  { name: "Elegant", id: 5, date: "8/12/2025", linesPerPage: 6 },
  { name: "Modern", id: 6, date: "8/12/2025", linesPerPage: 7 },
  { name: "Professional", id: 7, date: "8/12/2025", linesPerPage: 5 },
];

describe.each(themes)("$name", ({ id, date, linesPerPage, readTotals = totalsColumn }) => {
  // The theme is set after the settings are spread, so a test cannot change it by accident through
  // its own settings.
  const pagesOf = (voucher: VoucherViewRecord, settings: BusinessSettings = sampleSettings, copies = originalOnly) =>
    invoicePages({ voucher, settings: { ...settings, invoice_theme: id } }, copies);
  const textsOf = async (...source: Parameters<typeof pagesOf>) =>
    Promise.all((await pagesOf(...source)).map(pageText));

  test.each([1, 13, 60])("each copy of %i lines holds every line once, and its totals add up", async (lineCount) => {
    const voucher = sampleVoucher(lineCount);
    const pages = await textsOf(voucher, sampleSettings, allCopies);
    const labels = pages.map((page) => allCopies.find((label) => page.includes(label)));
    // Copies must follow one another whole and be equally long: six pages have to read as two of
    // the first label, two of the second and two of the third. The 3 has to match the number of
    // labels in invoiceCopies.
    expect(labels).toEqual(allCopies.flatMap((label) => Array(pages.length / 3).fill(label)));

    for (const label of allCopies) {
      const copy = pages.filter((page) => page.includes(label));
      const text = copy.join(" ");
      // Comparing the codes in order catches a line that is lost, printed twice or moved where a
      // page ends.
      expect(text.match(/SKU\d+/g)).toEqual(voucher.items?.map((item) => item.product_code));
      const { parts, total } = readTotals(text);
      // The sum of the parts and the printed total are compared together, so a failure shows which
      // of the two is off.
      expect([sumMoney(parts), total]).toEqual([voucher.grand_total, voucher.grand_total]);
      for (const printed of [date, "Maharashtra", "0401", "AUTHORIZED SIGNATORY"]) expect(text).toContain(printed);
      // For 13 lines in a theme of 6 a page the first page must hold 6, and for one line just 1.
      if (linesPerPage) expect(copy[0]?.match(/SKU\d+/g)).toHaveLength(Math.min(lineCount, linesPerPage));
    }
  });

  test("a short invoice takes one page, and its code pays the business and nothing more", async () => {
    // The reference and the notes take up extra room, and the result must still be a single page.
    const voucher = { ...previewSampleVoucher, reference: "PO 1234", notes: "Deliver before noon." };
    const pages = await pagesOf(voucher, { ...sampleSettings, upi_payment: " shop@bank&am=5" });
    const codes = await Promise.all(pages.map(async (page) => readBarcodes(await pagePng(page, 1800))));
    // The space in front must go, and the & and = must be encoded. Otherwise "am=5" would be read
    // as an amount of its own instead of as part of the payee. The nested list also demands
    // exactly one page with exactly one code.
    expect(codes.map((found) => found.map((code) => code.text))).toEqual([["upi://pay?pa=shop@bank%26am%3D5"]]);
  });

  test("a quotation is headed as one, and never as a tax invoice", async () => {
    const [quote] = await textsOf({ ...previewSampleVoucher, type: "quote" });
    expect(quote).toContain("QUOTATION");
    // The match is case-sensitive, so this rules out the heading in capitals only.
    expect(quote).not.toContain("INVOICE");
  });

  test("bank details and terms each print without the other, and long terms are not cut", async () => {
    // The voucher is empty on purpose: missing values must leave gaps, not the words "undefined"
    // or "NaN".
    const [bankOnly] = await textsOf({}, { account_number: "5010023" });
    expect(bankOnly).toMatch(/BANK DETAILS.*5010023/);
    expect(bankOnly).not.toMatch(/SCAN TO PAY|TERMS AND|undefined|NaN/);

    const clauses = Array.from({ length: 90 }, (_, index) => `Clause ${index}.`);
    const termsOnly = (await textsOf({ ...previewSampleVoucher, tnc: clauses.join("\n") }, {})).join(" ");
    // All 90 clauses have to come back once and in order, over however many pages they fill.
    expect(termsOnly.match(/Clause \d+\./g)).toEqual(clauses);
    // Long terms may run on to further pages, but the signature belongs to the copy and must not
    // be repeated on each of them.
    expect(termsOnly.match(/AUTHORIZED SIGNATORY/g)).toHaveLength(1);
    expect(termsOnly).not.toContain("BANK DETAILS");
  });

  test("memberships and slots print their own lines and no shipping address", async () => {
    const [membership] = await textsOf({
      is_subscription: 1,
      package: { name: "Gold", code: "G1" },
      groupMembers: [{ member_name: "Asha" }, { member_name: "Ravi" }],
      items: [{ product_name: "Yearly", product: { sub_type: "plan" }, net_total: 900 }],
      groupDiscount: 90,
      grand_total: 810,
    });
    // The amounts fit together: 900 less the group discount of 90 leaves the grand total of 810.
    expect(membership).toMatch(/MEMBERS Asha.*Ravi.*Package ?: Gold.*Yearly.*Group Discount - ₹ 90.00/i);

    const [slot] = await textsOf({
      is_slot: 1,
      reservation_date: "2025-12-08",
      items: [
        {
          product_name: "yoga_hall_06:00_12:30",
          product_code: "YH",
          item_discount: 10,
          item_discount_amount: 50,
          net_total: 450,
        },
      ],
      is_slot_membership_discounted: 1,
      membershipPlanName: "Gold",
      discount_amount: 50,
      taxable_value: 450,
      grand_total: 450,
    });
    // The hall and both times are packed into the product name: "yoga_hall_06:00_12:30" must print
    // as words in capitals with a twelve-hour range.
    expect(slot).toMatch(/Reservation Date.*Yoga Hall 6:00 AM - 12:30 PM Code : YH.*Gold Discount \(100%\) - ₹ 50.00/i);
    expect(`${membership} ${slot}`).not.toMatch(/ship to/i);
  });
});

test("nine lines share one sheet of the default theme with bank details, terms and a note", async () => {
  // The HSN gives each line one more entry to print, which makes the fit on a single sheet harder.
  const items = Array.from({ length: 9 }, () => ({ ...previewSampleVoucher.items?.[0], hsn: 10063020 }));
  const voucher = { ...previewSampleVoucher, items, notes: "Deliver before noon." };
  expect(await invoicePages({ voucher, settings: sampleSettings }, originalOnly)).toHaveLength(1);
});

test.each([1, 2])("theme %i breaks a code that its column cannot hold", async (invoice_theme) => {
  const product_code = "STEEL-COOKER-5L-INDUCTION-GLASS";
  const items = [{ ...previewSampleVoucher.items?.[0], product_code }];
  const settings = { ...sampleSettings, invoice_theme };
  const [page] = await invoicePages({ voucher: { ...previewSampleVoucher, items }, settings }, originalOnly);
  const text = page && (await pageText(page));
  expect(text).not.toContain(product_code);
  // The whole code is absent from the text above because the break shows up as a space. Taking the
  // spaces out must give it back with no character lost.
  expect(text?.replaceAll(" ", "")).toContain(product_code);
});

test.each([2, 3])("theme %i prints half of a small tax rate exactly", async (invoice_theme) => {
  const items = [{ taxable_value: 8000, tax_rate: 0.25, cgst: 10, sgst: 10, tax_total: 20, net_total: 8020 }];
  const settings = { ...sampleSettings, invoice_theme };
  const [page] = await invoicePages({ voucher: { items, grand_total: 8020 }, settings }, originalOnly);
  // Half of 0.25 is 0.125, and 8000 at that rate is the 10 of each tax. Rounding to two decimals
  // would print 0.13% and fail here.
  expect((page && (await pageText(page)))?.match(/0\.1\d*%/g)).toEqual(["0.125%", "0.125%"]);
});

test("a payment code that is only there as a picture is printed too", async () => {
  const code = "upi://pay?pa=shop@bank";
  const picture = await toBuffer({ bcid: "qrcode", text: code, scale: 4 });
  // With no payment address in the settings, the picture is the only source the scanned code can
  // come from.
  const source = {
    voucher: previewSampleVoucher,
    settings: { ...sampleSettings, upi_payment: null, invoice_theme: 2 },
  };
  const pictures = { paymentCode: `data:image/png;base64,${picture.toString("base64")}` };
  const [page] = await invoicePages({ ...source, pictures }, originalOnly);
  expect(page && (await readBarcodes(await pagePng(page, 1800))).map(({ text }) => text)).toEqual([code]);
});
