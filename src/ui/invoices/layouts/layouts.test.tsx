/*
 * Runs the same vouchers through all four layouts and checks the printed text, the sums and the
 * payment code. Theme1, Theme3 and Theme4 are drawn as markup and Theme2 as PDF pages, but both
 * ways end in the same pair of a text and a picture, so one set of tests serves them all. Each
 * layout adds only a pattern that finds its totals in the text.
 */
import { createCanvas, loadImage } from "@napi-rs/canvas";
import type { ComponentType } from "react";
import { describe, expect, test } from "vitest";
import { sumMoney, toFixed2 } from "#shared/values/money.ts";
import { drawLayout } from "#testing/invoices/markup.tsx";
import { theme2Pages } from "#testing/invoices/pdfKit.ts";
import { sampleSettings, sampleVoucher } from "#testing/invoices/samples.ts";
import { pagePng, pageText } from "#testing/pdfPages.ts";
import { readBarcodes } from "#testing/readBarcodes.ts";
import { amountInRupeesWords } from "../model/format.ts";
import type { VoucherViewRecord } from "../model/voucherView.ts";
import type { LayoutProps } from "./figures.ts";
import { Theme1 } from "./markup/Theme1.tsx";
import { Theme3 } from "./markup/Theme3.tsx";
import { Theme4 } from "./markup/Theme4.tsx";

// The business has since moved to the buyer's state, which must change nothing on a bill.
const settings = { ...sampleSettings, place_of_supply: "27", upi_payment: "shop@bank&am=5" };

/** The sample sale with its prices including the taxes, a charge that has a name, and a round-off downwards. */
function sale(lineCount: number): VoucherViewRecord {
  const { items = [], ...voucher } = sampleVoucher(lineCount);
  // The 50 and 12.75 are the two charges set below, and have to change together with them.
  const unrounded = sumMoney([...items.map((item) => item.net_total), 50, 12.75, -25]);
  // Rounding up and taking one off keeps the round-off below zero for any sum: 100.30 becomes 100
  // with -0.30, and an even 100 becomes 99 with -1.
  const grand_total = Math.ceil(unrounded) - 1;
  return {
    ...voucher,
    items: items.map((item) => ({
      ...item,
      product_name: `${item.product_name} ${item.product_code}`,
      is_tax_included: 1,
      item_price: toFixed2(Number(item.item_price) * 1.4),
    })),
    subtotal: sumMoney(items.map((item) => Number(item.subtotal) * 1.4)),
    charges: [{ charge_type: "Freight", charge_value: 50 }, { charge_value: 12.75 }],
    roundoff: toFixed2(grand_total - unrounded),
    grand_total,
  };
}

/**
 * The code is drawn 240 wide in the middle of a white square of 300. This leaves a margin of 30 on
 * each side, without which a reader may not find it.
 */
async function svgPng(svg: string): Promise<Buffer> {
  const canvas = createCanvas(300, 300);
  const context = canvas.getContext("2d");
  context.fillStyle = "#fff";
  context.fillRect(0, 0, 300, 300);
  context.drawImage(await loadImage(Buffer.from(svg)), 30, 30, 240, 240);
  return canvas.encode("png");
}

/** Drawing gives a layout's text, and a picture of its payment code. */
const markup = (Layout: ComponentType<LayoutProps>) => async (voucher: VoucherViewRecord) => {
  const { html, text } = drawLayout(Layout, { voucher, settings });
  // The payment code is taken to be the first SVG data URL in the markup. It is percent-encoded
  // there and must be decoded before it can be drawn.
  const svg = decodeURIComponent(/src="data:image\/svg\+xml,([^"]+)"/.exec(html)?.[1] ?? "");
  return { text, picture: () => svgPng(svg) };
};

async function theme2(voucher: VoucherViewRecord) {
  const pages = await theme2Pages({ voucher, settings });
  const texts = await Promise.all(pages.map(pageText));
  // Without such a page findIndex gives -1, the page is undefined and the picture is an empty
  // buffer.
  const page = pages[texts.findIndex((text) => text.includes("PAYMENT QR CODE"))];
  return { text: texts.join(" "), picture: async () => (page ? pagePng(page, 1800) : Buffer.of()) };
}

/**
 * Each pattern has two groups: the rows that must add up, then the printed total. In Theme3 the
 * first group starts at a bare amount, because its taxable value has no label, and the \S+ after
 * Total skips the quantity in the table's foot.
 */
const layouts = [
  { name: "Theme1", draw: markup(Theme1), totals: /Taxable Value(.*?) TOTAL (₹ \S+)/ },
  { name: "Theme2", draw: theme2, totals: /Subtotal(.*?) Grand Total (\S+)/ },
  { name: "Theme3", draw: markup(Theme3), totals: /(₹ \S+ IGST .*?) Total \S+ (₹ \S+)/ },
  { name: "Theme4", draw: markup(Theme4), totals: /Total Taxable Value(.*?) Total (₹ \S+)/ },
];

/**
 * "₹ 1,234.50" is read as 1234.5. A digit in a label would count as an amount too, so the names of
 * the charges must have none.
 */
const amountsIn = (text = "") => (text.replace(/₹ |,/g, "").match(/-?\d[\d.]*/g) ?? []).map(Number);

describe.each(layouts)("$name", ({ draw, totals }) => {
  test.each([1, 60])(
    "each of %i lines stands once, the totals add up, and the code pays the business",
    async (count) => {
      const voucher = sale(count);
      const { text, picture } = await draw(voucher);
      // Comparing the whole list of codes also catches a line that is out of order.
      expect(text.match(/SKU\d+/g)).toEqual(voucher.items?.map((item) => item.product_code));

      const [, rows, total] = totals.exec(text) ?? [];
      // The rows are added up from what is printed, so a row that is missing, doubled or has the
      // wrong sign shows up here.
      expect([sumMoney(amountsIn(rows)), ...amountsIn(total)]).toEqual([voucher.grand_total, voucher.grand_total]);
      // The order of the rows is part of the check. The charge without a name falls back to
      // Additional Charges, and the case is ignored because Theme3 writes ROUND OFF.
      expect(rows).toMatch(/(IGST|Tax) .*CESS .*Freight .*Additional Charges .*Round Off -.*Member Discount -/i);

      expect(text).toMatch(/TAX INVOICE.*Place of supply ?: 27 - Maharashtra/i);
      for (const printed of [settings.gstin, voucher.party?.gstin, "0401", "08-12-2025"])
        expect(text).toContain(printed);
      // Seller and buyer are now in the same state, so a layout that worked out the taxes again
      // from the settings would print CGST.
      expect(text).not.toMatch(/undefined|NaN|CGST/);
      // Unescaped, the "&am=5" in the UPI id would become a parameter of the link and set an
      // amount.
      expect((await readBarcodes(await picture())).map((code) => code.text)).toEqual([
        "upi://pay?pa=shop@bank%26am%3D5",
      ]);
    },
  );

  test.each([
    ["quote", "QUOTATION"],
    ["proforma_invoice", "PROFORMA INVOICE"],
  ] as const)("a %s is headed as one, with its last day", async (type, heading) => {
    const { text } = await draw({ ...sale(1), type });
    expect(text).toContain(heading);
    expect(text).toContain("07-01-2026");
    expect(text).not.toMatch(/TAX INVOICE/i);
  });

  test("each line of a booking has its own price and amount", async () => {
    const slot = (item_price: number, quantity: number) => {
      const net_total = item_price * quantity;
      return { product_name: "court_06:00_07:00", item_price, quantity, taxable_value: net_total, net_total };
    };
    const { text } = await draw({
      is_slot: 1,
      items: [slot(205, 2), slot(520, 1)],
      taxable_value: 930,
      grand_total: 930,
    });
    // Both lines have the same name, so the second piece is what stands between the two names: the
    // first line's figures. A 930 there would mean that the line had been given the total of the
    // whole bill, which is meant for a booking of one line.
    const [, firstLine = ""] = text.split("Court 6:00 AM - 7:00 AM");
    expect(firstLine).toMatch(/205.*410/);
    expect(firstLine).not.toContain("930");
  });
});

test("Theme2 prints reward points only on a sale, and only when they are known", async () => {
  const rewardPoints = { earned: 50, balance: 60 };
  expect((await theme2({ rewardPoints })).text).toContain("Earned (This sale): 50 Points Balance: 60 POINTS");
  for (const voucher of [{}, { type: "credit_note" as const, rewardPoints }])
    expect((await theme2(voucher)).text).not.toContain("Reward Points");
});

test.each([
  [1234.05, "One Thousand Two Hundred Thirty Four Rupees point Five Paise Only"],
  [2628, "Two Thousand Six Hundred Twenty Eight Rupees point Zero Paise Only"],
  [-12.5, "Zero Rupees point Fifty Paise Only"],
])("a tax of %d in words", (amount, words) => expect(amountInRupeesWords(amount)).toBe(words));
