/*
 * Turns a voucher into the lines of a thermal receipt, with blanks for alignment and a rule after
 * each block. `receiptLines` builds the invoice model once and a layout for the paper width, then
 * hands both to one function per block. Item and tax rows are read from the voucher's stored
 * lines, while the adjustments, grand total and balance come from the invoice model. The two
 * sources have to agree, or the printed column would not add up.
 */
import { attributeTexts } from "#shared/customAttributes.ts";
import type { Flavor } from "#shared/editions.ts";
import { formatHsn } from "#shared/gst/hsn.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { formatDate } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { sumMoney, toFixed2, toNumber } from "#shared/values/money.ts";
import { buildInvoice } from "../model/buildInvoice.ts";
import { addressLine, labelled, placeText, printedNumber } from "../model/format.ts";
import type { Invoice } from "../model/invoice.ts";
import { printedDate, settledRows, wholeTaxRounding } from "../model/rows.ts";
import type { VoucherViewLine, VoucherViewRecord } from "../model/voucherView.ts";
import { centerLine, type PaperWidth, receiptColumns, toMoneyText, twoColumnLine, wrapLine } from "./columns.ts";

/** A receipt printer gets the text alone, so all alignment is made of blanks. */
export interface ReceiptLine {
  text: string;
  isBold?: boolean;
}

/**
 * Of the product only its custom attributes are read, in whatever form they were stored.
 */
type ReceiptItem = VoucherViewLine & { product?: { custom_attributes?: unknown } | null };

/** What a receipt reads of a voucher graph. */
export interface ReceiptVoucher extends VoucherViewRecord {
  items?: ReceiptItem[];
}

interface ReceiptTerms {
  settings: BusinessSettings;
  paper: PaperWidth;
  flavor: Flavor;
}

const plain = (texts: string[]): ReceiptLine[] => texts.map((text) => ({ text }));
const bold = (lines: ReceiptLine[]) => lines.map((line) => ({ ...line, isBold: true }));

/**
 * Binds the paper's width into the helpers, so that the blocks never count columns themselves.
 * Each helper returns a list, since any text may wrap into several lines.
 */
function layoutOf(paper: PaperWidth) {
  const width = receiptColumns(paper);
  return {
    rule: { text: "-".repeat(width) },
    wrapped: (text: string) => plain(wrapLine(text, width)),
    // Attributes wrap early, at 23 of 32 columns or 35 of 48, which leaves the right side of the
    // paper free.
    narrow: (text: string) => plain(wrapLine(text, paper === "58mm" ? 23 : 35)),
    // Wrapping comes first, so that each piece of a long text is centred by itself.
    centred: (text: string) => plain(wrapLine(text, width).map((piece) => centerLine(piece, width))),
    pair: (label: string, value: string) => plain(twoColumnLine(label, value, width)),
  };
}

type Layout = ReturnType<typeof layoutOf>;

const titleOf = (invoice: Invoice) => invoice.title || "INVOICE";

function businessLines(invoice: Invoice, { centred }: Layout) {
  const { business } = invoice;
  const texts = [
    business.name,
    addressLine(business),
    labelled("Phone: ", business.phone),
    labelled("GSTIN: ", business.gstin),
  ];
  // Empty texts must go before centring, because wrapping an empty text gives one blank line, not
  // none.
  return [...bold(centred(titleOf(invoice))), ...texts.filter(Boolean).flatMap(centred)];
}

function documentLines({ created_at, party }: ReceiptVoucher, invoice: Invoice, { pair, wrapped }: Layout) {
  const time = formatDate(created_at, "hh:mm A");
  // The place of supply is printed only for a business that has a GSTIN.
  const place = invoice.business.gstin && placeText(invoice.placeOfSupply);
  return [
    ...pair(titleOf(invoice), invoice.number || "-"),
    ...(invoice.reference ? pair("REFERENCE", invoice.reference) : []),
    ...pair("DATE", printedDate(invoice.date)),
    ...(time ? pair("TIME", time) : []),
    ...pair("BILL TO", party?.name || "-"),
    ...(invoice.party.gstin ? wrapped(`GSTIN: ${invoice.party.gstin}`) : []),
    ...(place ? pair("PLACE OF SUPPLY", place) : []),
  ];
}

/**
 * What a line costs after its own discount and before tax. The first amount that is not zero
 * counts, so a stored zero falls through to the next one. A subtotal of 240 with 24 off gives 216;
 * a discount above the amount gives 0.
 */
function netAmountOf(item: ReceiptItem): number {
  const amount =
    toNumber(item.subtotal) || toNumber(item.net_total) || toNumber(item.quantity) * toNumber(item.item_price);
  return Math.max(amount - toNumber(item.item_discount_amount), 0);
}

function itemLines(item: ReceiptItem, number: number, settings: BusinessSettings, { pair, wrapped, narrow }: Layout) {
  const quantity = toNumber(item.quantity);
  const discount = toNumber(item.item_discount_amount);
  const rate = toNumber(item.tax_rate);
  const net = netAmountOf(item);
  // With a discount the price shown is the one after it: 216 / 2 = 108.00, and the line above
  // shows 120.00(-12.00). A quantity of zero keeps the plain item price instead of dividing by it.
  const unitPrice = discount > 0 && quantity ? net / quantity : item.item_price;
  const unit = (item.unit || "PCS").toUpperCase();
  const attributes = isFlagOn(settings.enable_product_attribute_thermal)
    ? attributeTexts(item.product?.custom_attributes)
    : [];
  // Optional rows are spread from empty lists, so a row that does not apply leaves no blank line.
  // A missing or zero HSN code prints nothing.
  return [
    ...wrapped(`${number}. ${item.product_name || "-"}`),
    ...(discount > 0
      ? wrapped(`RATE:${toMoneyText(item.item_price)}(-${toMoneyText(discount / (quantity || 1))})`)
      : []),
    ...pair(`${printedNumber(quantity)} ${unit} X ${toMoneyText(unitPrice)}`, toMoneyText(net)),
    ...(rate > 0 ? wrapped(`GST:${toMoneyText(item.tax_total)} @ ${printedNumber(rate)}%`) : []),
    ...(toNumber(item.cess) > 0
      ? wrapped(`CESS:${toMoneyText(item.cess)} @ ${printedNumber(toFixed2(item.cess_rate))}%`)
      : []),
    ...(toNumber(item.hsn) > 0 ? wrapped(`HSN:${formatHsn(item.hsn)}`) : []),
    ...attributes.flatMap(({ name, text }) => narrow(`${name}: ${text}`)),
  ];
}

function taxLines({ items = [], tax_total }: ReceiptVoucher, { pair }: Layout) {
  // One line with IGST is enough to head the taxes of the whole bill as IGST.
  const isInterState = items.some((item) => toNumber(item.igst) > 0);
  // One group for each different rate; untaxed lines get no tax row but still count in the taxable
  // value.
  const rates = [...new Set(items.map((item) => toNumber(item.tax_rate)))].filter((rate) => rate > 0);
  const linesOfRate = (rate: number) => {
    // Adds up the amounts stored with the lines instead of working them out from the rate, so the
    // summary agrees with the items above it.
    const sum = (tax: "cgst" | "sgst" | "igst") =>
      toMoneyText(sumMoney(items.filter((item) => toNumber(item.tax_rate) === rate).map((item) => item[tax])));
    // CGST and SGST each carry half of the rate: 18 prints as 9% and 5 as 2.50%.
    const half = printedNumber(rate / 2);
    return isInterState
      ? pair(`IGST @ ${printedNumber(rate)}%`, sum("igst"))
      : [...pair(`CGST @ ${half}%`, sum("cgst")), ...pair(`SGST @ ${half}%`, sum("sgst"))];
  };
  // A stored taxable value of zero is kept; only a missing one is replaced by the net amount. The
  // rates then follow from low to high.
  return [
    ...pair("TAXABLE VALUE", toMoneyText(sumMoney(items.map((item) => item.taxable_value ?? netAmountOf(item))))),
    ...rates.sort((a, b) => a - b).flatMap(linesOfRate),
    ...(toNumber(tax_total) > 0 ? pair("TAX TOTAL", toMoneyText(tax_total)) : []),
  ];
}

/** What else stands between the taxed lines and the grand total, so that the receipt adds up. */
function adjustmentLines({ totals }: Invoice, { pair }: Layout) {
  const { adjustments } = totals;
  // A bill without a taxable amount gets no rounding from its taxes.
  const rounding = totals.taxable > 0 ? wholeTaxRounding(totals) : 0;
  // The order of the keys is the order on the paper. The amounts carry their sign already, so a
  // discount of 50 arrives here as -50. The bill's own round-off and the rounding of its taxes
  // share one row, which vanishes when they cancel out.
  const rows = {
    CESS: adjustments.cess,
    DISCOUNT: adjustments.discount,
    "MEMBER DISCOUNT": adjustments.memberDiscount,
    "GROUP DISCOUNT": adjustments.groupDiscount,
    "OTHER DEDUCTIONS": adjustments.otherDeductions,
    "ADDITIONAL CHARGES": adjustments.charges,
    "ROUND OFF": sumMoney([adjustments.roundOff, rounding]),
  };
  return Object.entries(rows).flatMap(([label, amount]) => (amount ? pair(label, toMoneyText(amount)) : []));
}

function totalLines(invoice: Invoice, { pair }: Layout) {
  const { grand, paid, balance } = invoice.totals;
  // The rows of what was settled appear only once something has been paid.
  const settled = paid > 0 ? settledRows(invoice, "PAID", "SET OFF") : [];
  // The balance row stays after full payment, as 0.00, and an overpaid bill also shows 0.00. It is
  // left out only when nothing was paid and nothing is due.
  return [
    ...bold(pair("GRAND TOTAL", toMoneyText(grand))),
    ...settled.flatMap(({ label, amount }) => pair(label, toMoneyText(amount))),
    ...(paid > 0 || balance > 0 ? pair("BALANCE AMOUNT", toMoneyText(Math.max(balance, 0))) : []),
  ];
}

/** The receipt of a voucher. Its own words are English: receipt printers have no other letters. */
export function receiptLines(voucher: ReceiptVoucher, { settings, paper, flavor }: ReceiptTerms): ReceiptLine[] {
  const invoice = buildInvoice({ voucher, settings });
  const layout = layoutOf(paper);
  const { rule, pair, wrapped, centred } = layout;
  // The voucher's own terms go before those of the settings, and the flag in the settings can
  // switch off both.
  const terms = isFlagOn(settings.enable_terms_and_condition_thermal) && (voucher.tnc || settings.terms_and_conditions);
  // Each item is a block of its own and so gets its own rule. The taxes and adjustments form a
  // single block, to read as one sum down to the grand total.
  const blocks = [
    businessLines(invoice, layout),
    documentLines(voucher, invoice, layout),
    bold(pair("# ITEM/QTY/RATE (Rs)", "AMT (Rs)")),
    ...(voucher.items ?? []).map((item, index) => itemLines(item, index + 1, settings, layout)),
    bold(wrapped("SUMMARY")),
    [...taxLines(voucher, layout), ...adjustmentLines(invoice, layout)],
    totalLines(invoice, layout),
    ...(terms ? [[...bold(wrapped("TERMS & CONDITIONS")), ...wrapped(terms)]] : []),
  ];
  return [
    ...blocks.flatMap((block) => [...block, rule]),
    ...centred("Thank you."),
    ...centred(`Generated using ${flavor}`),
  ];
}
