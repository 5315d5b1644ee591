/*
 * Checks the words and figures that invoices and receipts really print. Each way of printing is
 * wrapped as a name and a print function that turns a voucher and settings into plain text, so one
 * test can run over PDF themes, markup layouts and receipts alike. Sheets and receipts also have
 * readLines, which picks the figures of the item rows out of that text, and only they join the
 * test that adds those figures up.
 */
import type { PDFPageProxy } from "pdfjs-dist/legacy/build/pdf.mjs";
import { expect, test } from "vitest";
import { scriptsIn } from "#shared/printing/alphabets.ts";
import { sumMoney } from "#shared/values/money.ts";
import { drawLayout } from "#testing/invoices/markup.tsx";
import { invoicePages, theme2Pages } from "#testing/invoices/pdfKit.ts";
import { sampleSettings, sampleVoucher } from "#testing/invoices/samples.ts";
import { pageText } from "#testing/pdfPages.ts";
import { originalOnly } from "./copies/printPreferences.ts";
import { Theme1 } from "./layouts/markup/Theme1.tsx";
import { Theme3 } from "./layouts/markup/Theme3.tsx";
import { Theme4 } from "./layouts/markup/Theme4.tsx";
import { invoiceThemeIds } from "./model/colors.ts";
import type { VoucherViewRecord } from "./model/voucherView.ts";
import { receiptLines } from "./receipt/receiptLines.ts";

/**
 * Matches amounts with exactly two decimals, such as "1,234.50". The lookahead turns down longer
 * fractions, rates such as "12.00%" and quantities such as "2.00 NOS", which would otherwise be
 * taken for money.
 */
const FIGURE = /\d[\d,]*\.\d\d(?![\d%]| KGS| NOS| Nos| X)/g;
const figuresIn = (text = "") => (text.match(FIGURE) ?? []).map((figure) => Number(figure.replaceAll(",", "")));

/**
 * Pages are read at the same time, but Promise.all keeps their order, so patterns that span
 * several lines still hold.
 */
const textOf = async (pages: PDFPageProxy[]) => (await Promise.all(pages.map(pageText))).join(" ");

const sheets = Object.entries(invoiceThemeIds).map(([name, invoice_theme]) => ({
  name,
  // The theme is spread in last, so settings given by a test cannot change which theme is printed.
  print: async (voucher: VoucherViewRecord, settings = sampleSettings) =>
    textOf(await invoicePages({ voucher, settings: { ...settings, invoice_theme } }, originalOnly)),
  /** A row ends with its taxable value, tax, cess and amount. */
  readLines: (text: string) =>
    [...text.matchAll(/SKU\d+(.*?Cess 12%.*?\.\d\d)/g)].map(([, row]) => {
      // Only the last four figures count, as rate and discount may come before them. pop must run
      // before parts is used, because it takes the amount off the same array: 100, 28, 12, 140
      // gives a total of 140 and the parts 100, 28 and 12.
      const figures = figuresIn(row).slice(-4);
      return { total: figures.pop(), parts: figures };
    }),
}));

/**
 * These have no readLines, so they take part only in the test of names and titles. Theme2 is read
 * from PDF pages, the other three from drawn markup.
 */
const layouts = [
  ...Object.entries({ Theme1, Theme3, Theme4 }).map(([name, Layout]) => ({
    name,
    print: async (voucher: VoucherViewRecord, settings = sampleSettings) =>
      drawLayout(Layout, { voucher, settings }).text,
  })),
  {
    name: "Theme2",
    print: async (voucher: VoucherViewRecord, settings = sampleSettings) =>
      textOf(await theme2Pages({ voucher, settings })),
  },
];

const receipts = (["58mm", "80mm"] as const).map((paper) => ({
  name: paper,
  // Runs of spaces shrink to one, so that the patterns below need not know how a line was padded
  // for its paper.
  print: async (voucher: VoucherViewRecord, settings = sampleSettings) =>
    receiptLines(voucher, { settings, paper, flavor: "zentrova" })
      .map(({ text }) => text)
      .join(" ")
      .replace(/ +/g, " "),
  /** An item has its amount, then its tax and cess. Its total is not printed. */
  readLines: (text: string) =>
    [...text.matchAll(/ NOS X \S+ (\S+) GST:(\S+) @ 28% CESS:(\S+) @ 12%/g)].map(([, ...parts]) => ({
      total: undefined,
      parts: parts.map(Number),
    })),
}));

test.each([...sheets, ...receipts])("$name prints the particulars of a tax invoice", async ({ print, readLines }) => {
  const voucher = sampleVoucher(3);
  const text = await print(voucher);
  expect(text).toMatch(/\bINVOICE\b/);
  expect(text).toMatch(/Place of supply ?:? ?(27 - )?Maharashtra/i);
  const { gstin, business_name, business_address } = sampleSettings;
  for (const particular of [
    gstin,
    business_name,
    business_address,
    voucher.party?.gstin,
    voucher.voucher_number,
    "0401",
  ])
    expect(text).toContain(particular);

  const totals = voucher.items?.map(({ net_total }) => net_total) ?? [];
  const lines = readLines(text);
  // Taxable value, tax and cess as printed must add up to the net total of their line, so figures
  // rounded apart from each other fail here.
  expect(lines.map(({ parts }) => sumMoney(parts))).toEqual(totals);
  // Receipts have no printed total and fall back to the expected one, so this line really tests
  // the sheets only.
  expect(lines.map(({ total }, index) => total ?? totals[index])).toEqual(totals);
  expect(figuresIn(text)).toContain(voucher.cess_total);

  // The search is for capitals, so a label such as "Invoice No" does not break it.
  const creditNote = await print({ ...voucher, type: "credit_note" });
  expect(creditNote).toContain("CREDIT NOTE");
  expect(creditNote).not.toContain("INVOICE");
});

test.each([...sheets, ...layouts, ...receipts])(
  "$name says whose bill it is, and of what kind",
  async ({ name, print }) => {
    // The buyer and the contact in the address get different names, to tell apart which of them is
    // printed where. Receipts must show the buyer with the GSTIN right after, the others the
    // contact twice.
    const { party, address = [], ...rest } = sampleVoucher(1);
    const voucher = {
      ...rest,
      reference: "SI/7/0041",
      party: { ...party, name: "Deccan Hardware" },
      address: address.map((each) => ({ ...each, name: "Ramesh" })),
    };
    const untaxed = { ...voucher, tax_total: 0, cess_total: 0 };
    const withoutGst = { ...sampleSettings, gst_enable: "0" };

    const text = await print(voucher);
    expect(text).toMatch(name.endsWith("mm") ? /BILL TO Deccan Hardware GSTIN/ : /Deccan Hardware Ramesh .*Ramesh/);
    expect(text).toMatch(/INV\/25-26\/0042.* SI\/7\/0041/);

    const isTaxInvoice = (printed: string) => /tax invoice/i.test(printed);
    // The order matters to the expectations below: no tax, then GST switched off, then both.
    // Either one alone keeps the title "tax invoice"; both together make a bill of supply, and
    // taking away the GSTIN as well leaves a plain "INVOICE".
    const titles = [await print(untaxed), await print(voucher, withoutGst), await print(untaxed, withoutGst)];
    const unregistered = await print(untaxed, { ...withoutGst, gstin: "" });
    // These print no "tax invoice" in any of the three cases.
    const hasPlainTitle = name === "ELEGANT" || name.endsWith("mm");
    expect(titles.map(isTaxInvoice)).toEqual([!hasPlainTitle, !hasPlainTitle, false]);
    expect([titles[2], unregistered].map((text) => text?.match(/BILL OF SUPPLY|\bINVOICE\b/)?.[0])).toEqual([
      "BILL OF SUPPLY",
      "INVOICE",
    ]);
  },
);

test.each([sheets[0], receipts[0]])(
  "a reprint in $name has the buyer's GSTIN as it was billed, unless mistyped",
  async (paper) => {
    // The last two differ only in their final character, which in a GSTIN is a check character, so
    // at most one of them can be valid. All three begin alike, which lets one pattern find
    // whichever is printed.
    const [billed, mistyped, present] = ["27AAAPS7310R2Z6", "27AAAPS7310R1Z4", "27AAAPS7310R1Z7"];
    const sample = sampleVoucher(1);
    const voucher = { ...sample, party: { ...sample.party, gstin: present } };
    // Each case pairs the fields stored on the voucher with the GSTINs that the print may hold.
    // The buyer has a GSTIN now in all of them, yet a sale stored as B2C must print none, while a
    // purchase prints it regardless.
    const cases: [VoucherViewRecord, unknown[]][] = [
      [{ gstin: billed, supply_type: "INTRB2B" }, [billed]],
      [{ gstin: mistyped, supply_type: "INTRB2B" }, [present]],
      [{ supply_type: "INTRB2C" }, []],
      [{ supply_type: "INTRB2B" }, [present]],
      [{ supply_type: "INTRB2C", type: "purchase_invoice" }, [present]],
    ];
    for (const [stored, expected] of cases) {
      const text = await paper?.print({ ...voucher, ...stored });
      // The stored fields are the message, so a failure in this loop tells which case it was.
      expect(text?.match(/27AAAPS\w+/g) ?? [], JSON.stringify(stored)).toEqual(expected);
    }
  },
);

test("a name in any Indian script is set in letters of its own, and emoji are left out", async () => {
  const names = [
    "ಕರ್ನಾಟಕ ಸ್ಟೋರ್ಸ್",
    "শ্রী লক্ষ্মী ভাণ্ডার",
    "શ્રી કૃષ્ણ ટ્રેડર્સ",
    "ਸ੍ਰੀ ਗੁਰੂ ਸਟੋਰ",
    "ശ്രീ കൃഷ്ണ സ്റ്റോഴ്സ്",
    "ଶ୍ରୀ ଜଗନ୍ନାଥ ଭଣ୍ଡାର",
    "శ్రీ లక్ష్మి స్టోర్స్",
  ];
  // The Urdu name stays out of the list above because it has a check of its own, three Arabic
  // letters in a row. The emoji is two code points, a hand sign and a skin tone, and both must go
  // along with the spare space. Items have nothing but a name, and the settings are empty.
  const items = [...names, "باسمتی چاول", "Festival 🙏🏽 pack"].map((product_name) => ({ product_name }));
  const text = await textOf(await invoicePages({ voucher: { items }, settings: {} }, originalOnly));
  expect(scriptsIn(text)).toEqual(scriptsIn(names.join()));
  expect(text).toMatch(/\p{Script=Arabic}{3}/u);
  expect(text).toContain("Festival pack");
});
