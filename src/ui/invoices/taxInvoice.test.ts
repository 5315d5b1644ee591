import { expect, test } from "vitest";
import { scriptsIn } from "#shared/alphabets.ts";
import { sumMoney } from "#shared/money.ts";
import { invoicePages } from "#testing/invoices/pdfKit.ts";
import { sampleSettings, sampleVoucher } from "#testing/invoices/samples.ts";
import { pageText } from "#testing/pdfPages.ts";
import { originalOnly } from "./copies/printPreferences.ts";
import { invoiceThemeIds } from "./model/colors.ts";
import type { VoucherViewRecord } from "./model/voucherView.ts";
import { receiptLines } from "./receipt/receiptLines.ts";

const FIGURE = /\d[\d,]*\.\d\d(?![\d%]| KGS| NOS| Nos| X)/g;
const figuresIn = (text = "") => (text.match(FIGURE) ?? []).map((figure) => Number(figure.replaceAll(",", "")));

const sheets = Object.entries(invoiceThemeIds).map(([name, invoice_theme]) => ({
  name,
  async print(voucher: VoucherViewRecord) {
    const pages = await invoicePages({ voucher, settings: { ...sampleSettings, invoice_theme } }, originalOnly);
    return (await Promise.all(pages.map(pageText))).join(" ");
  },
  /** A row ends with its taxable value, tax, cess and amount. */
  readLines: (text: string) =>
    [...text.matchAll(/SKU\d+(.*?Cess 12%.*?\.\d\d)/g)].map(([, row]) => {
      const figures = figuresIn(row).slice(-4);
      return { total: figures.pop(), parts: figures };
    }),
}));

const receipts = (["58mm", "80mm"] as const).map((paper) => ({
  name: paper,
  print: async (voucher: VoucherViewRecord) =>
    receiptLines(voucher, { settings: sampleSettings, paper, flavor: "zentrova" })
      .map(({ text }) => text)
      .join(" ")
      .replace(/ +/g, " "),
  /** An item has its amount, then its tax and cess for one unit. Its total is not printed. */
  readLines: (text: string) =>
    [...text.matchAll(/([\d.]+) NOS X \S+ (\S+) GST:(\S+) @ 28% CESS:(\S+) @ 12%/g)].map(
      ([, quantity, amount, ...taxes]) => ({
        total: undefined,
        parts: [Number(amount), ...taxes.map((tax) => Number(tax) * Number(quantity))],
      }),
    ),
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
  expect(lines.map(({ parts }) => sumMoney(parts))).toEqual(totals);
  expect(lines.map(({ total }, index) => total ?? totals[index])).toEqual(totals);
  expect(figuresIn(text)).toContain(voucher.cess_total);

  const creditNote = await print({ ...voucher, type: "credit_note" });
  expect(creditNote).toContain("CREDIT NOTE");
  expect(creditNote).not.toContain("INVOICE");
});

test.each([sheets[0], receipts[0]])("a reprint in $name has the buyer's GSTIN as it was billed", async (paper) => {
  const voucher = sampleVoucher(1);
  const [billed, present] = ["27AAAPS7310R2Z3", voucher.party?.gstin];
  const cases: [VoucherViewRecord, unknown[]][] = [
    [{ gstin: billed, supply_type: "INTRB2B" }, [billed]],
    [{ supply_type: "INTRB2C" }, []],
    [{ supply_type: "INTRB2B" }, [present]],
    [{ supply_type: "INTRB2C", type: "purchase_invoice" }, [present]],
  ];
  for (const [stored, expected] of cases) {
    const text = await paper?.print({ ...voucher, ...stored });
    expect(text?.match(/27AAAPS\w+/g) ?? [], JSON.stringify(stored)).toEqual(expected);
  }
});

test("a name in any Indian script is set in letters of its own", async () => {
  const names = [
    "ಕರ್ನಾಟಕ ಸ್ಟೋರ್ಸ್",
    "শ্রী লক্ষ্মী ভাণ্ডার",
    "શ્રી કૃષ્ણ ટ્રેડર્સ",
    "ਸ੍ਰੀ ਗੁਰੂ ਸਟੋਰ",
    "ശ്രീ കൃഷ്ണ സ്റ്റോഴ്സ്",
    "ଶ୍ରୀ ଜଗନ୍ନାଥ ଭଣ୍ଡାର",
    "శ్రీ లక్ష్మి స్టోర్స్",
  ];
  const items = names.map((product_name) => ({ product_name }));
  const [page] = await invoicePages({ voucher: { items }, settings: {} }, originalOnly);
  expect(scriptsIn(page ? await pageText(page) : "")).toEqual(scriptsIn(names.join()));
});
