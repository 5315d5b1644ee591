/*
 * Groups the rows of a file into vouchers and stores each one as a new bill, as a rewrite of a
 * stored one or not at all if it is there already. storeVoucher settles the party, turns the rows
 * into priced lines and weighs each stored bill of the same number, among which findStored chooses
 * or refuses. Payment comes last, since it needs the voucher's id and total. The comparison of
 * lines, the choice among stored bills and the cash payment serve memberships as well.
 */
import dayjs from "dayjs";
import { z } from "zod";
import {
  isNumberedByParty,
  paymentStatus,
  type VoucherType,
  voucherRules,
  voucherTypes,
} from "#shared/documents/voucherTypes.ts";
import { voucherTotalColumns } from "#shared/gst/totals.ts";
import { type CheckedRow, checkVouchers, filledIn, prefixAdvice } from "#shared/imports/rows.ts";
import { isYes } from "#shared/imports/templates.ts";
import { daysBetween, financialYearOf, localDay, nowTimestamp, today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { type Amount, roundPositiveMoney, sumMoney, toNumber, toPaise } from "#shared/values/money.ts";
import { allocationsBy, allocationsOf, paidAmount } from "../../documents/allocations.ts";
import { writePayment } from "../../documents/payments.ts";
import { type Deal, type DraftLine, priceDeal, readDeliveryState } from "../../documents/pricing.ts";
import { type StoredVoucher, type VoucherDraft, writeVoucher } from "../../documents/vouchers.ts";
import type { Books } from "../../frame/books/books.ts";
import { matching } from "../../frame/books/matching.ts";
import { findLiveRecord } from "../../frame/books/records.ts";
import type { Database } from "../../frame/database.ts";
import { LARGEST_FIGURE } from "../../frame/fields.ts";
import { dayOf, figureOf, type Importer, RowFault, refuseOtherZeros } from "../importer.ts";
import { partyIdFor } from "./parties.ts";
import { addProduct, findProduct, taxCodeFor } from "./products.ts";

/** A file gives only the day. Noon falls on that day for every terminal. */
export const momentOn = (day: string) => (day === today() ? nowTimestamp() : dayjs(day).hour(12).toISOString());

type Terms = Record<
  "product_id" | "quantity" | "item_price" | "tax_rate" | "item_discount" | "is_tax_included",
  Amount
>;

/**
 * Makes lines comparable as text: product 7, quantity 2, price 50, tax 18, no discount and tax not
 * included give "7,2,50,18,0,0". Going through toNumber lets a stored "2" equal a 2 from the file.
 */
function termsOf(lines: readonly Terms[]): string {
  // A price can only include a tax that there is.
  const figures = ({ product_id, quantity, item_price, tax_rate, item_discount, is_tax_included }: Terms) =>
    [product_id, quantity, item_price, tax_rate, toPaise(item_discount), toNumber(tax_rate) && is_tax_included]
      .map(toNumber)
      .join();
  // Sorting makes the order of lines irrelevant, while a line that occurs twice still counts
  // twice.
  return lines.map(figures).sort().join(";");
}

export function hasSameLines(db: Database, stored: StoredVoucher, deal: Deal): boolean {
  return termsOf(stored.voucher_items) === termsOf(priceDeal(db, deal).lines);
}

/** An import never takes a payment back, so a row without a yes asks for nothing. */
export function lacksPayment(db: Database, voucher: StoredVoucher, isPaidCell: string): boolean {
  // A voucher type whose balance rule is 0 takes no payment here, even with a yes in the cell.
  if (!isYes(isPaidCell) || voucherRules[voucher.type].balance === 0) return false;
  return paymentStatus(voucher.grand_total, paidAmount(db, voucher.id)) !== "Paid";
}

/** Which stored bill a row means. One that it would write anew or pay must have no `reason` to stay as it is. */
export function findStored<Stored extends { bill: StoredVoucher; isSame: boolean; reason: string | undefined }>(
  db: Database,
  stored: Stored[],
  { field, name, is_paid }: Record<"field" | "name" | "is_paid", string>,
): Stored | undefined {
  // An equal bill is preferred, then one that may be changed. The last resort has a reason to
  // stay, and so leads to the refusal below. An empty list gives undefined, which means a new
  // bill.
  const found = stored.find(({ isSame }) => isSame) ?? stored.find(({ reason }) => !reason) ?? stored[0];
  // An equal bill of 500 with 200 paid passes if the cell has no yes. With a yes it is refused,
  // because payInCash would book the whole 500 on top.
  if (!found?.reason || (found.isSame && !lacksPayment(db, found.bill, is_paid))) return found;
  throw new RowFault(field, `${name} exists and cannot be changed: it ${found.reason}.`);
}

export function payInCash(books: Books, { id, grand_total }: StoredVoucher, at: string): void {
  writePayment(books, { voucherId: id, amount: grand_total, mode: "cash", at });
}

/**
 * A paid bill that was deleted, and comes in again, was paid once. The payment that was entered together with it stayed
 * in the books, and goes over to the new bill.
 */
function takeOverPayment(books: Books, voucher: StoredVoucher, at: string): void {
  const { db } = books;
  const { id: voucher_id, grand_total: amount } = voucher;
  // The same number may occur under another type, party or financial year, so a deleted bill must
  // agree in all three.
  const scopeOf = (each: StoredVoucher) =>
    [each.type, toNumber(each.party_id), financialYearOf(each.voucher_date)].join();
  const deleted = matching<StoredVoucher>(db, "voucherNumber", voucher.voucher_number, "deleted");
  for (const bill of deleted.filter((each) => scopeOf(each) === scopeOf(voucher))) {
    for (const link of allocationsOf(db, bill.id)) {
      const payment = findLiveRecord(db, "payment", link.payment_id)?.data;
      // An equal creation time marks the payment as entered together with the bill. One that is
      // spread over several bills is left alone, since moving it would take money from the others.
      if (payment?.created_at !== bill.created_at || allocationsBy(db, payment.id).length > 1) continue;
      // The amount becomes the new bill's total, which may differ from the deleted one's. After
      // one payment the bill is covered, hence the return.
      const voucher_payment = [{ ...link, voucher_id, amount }];
      books.save("payment", { ...payment, amount, payment_date: localDay(at), voucher_payment });
      return;
    }
  }
}

function lineOf(books: Books, { line, cells }: CheckedRow<"voucher">): DraftLine {
  try {
    // The product comes first because its own tax code is preferred when the rate fits.
    const product = findProduct(books, cells, "product_code", "product_name");
    const tax_code = taxCodeFor(books.db, cells, "tax_percentage", product?.tax_code);
    const item_price = figureOf(cells, "item_price");
    const quantity = figureOf(cells, "quantity");
    if (quantity === 0) throw new RowFault("quantity", "The quantity must be more than 0.");
    if (quantity * item_price > LARGEST_FIGURE) throw new RowFault("item_price", "The amount is too large.");
    const [name, code] = [cells.product_name.trim(), filledIn(cells.product_code)];
    // As for an item typed by hand: without a cost, its whole price would count as profit.
    const prices = { sale_price: roundPositiveMoney(item_price), cost_price: item_price };
    // A product that is not found is added while the lines are being built, before it is known
    // whether the voucher is new. The price in the file is taken as without tax.
    return {
      product_id: product?.id ?? addProduct(books, { name, code, tax_code, ...prices }),
      quantity,
      item_price,
      tax_code,
      is_tax_included: 0,
      discount_type: "rate",
      item_discount: figureOf(cells, "discount_percentage"),
    };
  } catch (error) {
    // The lookups name only the field at fault. A voucher may span several rows, so the line is
    // put on the fault here, where it is known.
    if (error instanceof RowFault) error.line = line;
    throw error;
  }
}

/** From here on, a number that comes again is more likely the next month's than a date that was mended. */
const NEXT_MONTH_DAYS = 25;

/** A spreadsheet turns 2026-02-01 round to 2026-01-02, which mending the file puts right. */
const isTurnedRound = (one: string, other: string) => one.replace(/-(\d\d)-(\d\d)$/, "-$2-$1") === other;

function reasonToKeep(db: Database, stored: StoredVoucher, deal: Deal, day: string): string | undefined {
  if (toNumber(stored.party_id) !== deal.partyId) return "is another party's";
  const storedDay = localDay(stored.voucher_date);
  // Opening stock may well be given another date. It is a purchase that costs nothing.
  const isFree = !toNumber(stored.grand_total) && !voucherTotalColumns(priceDeal(db, deal).lines).grand_total;
  // Both the stored bill and the row's lines must come to 0, and the type must be a purchase
  // invoice.
  const isOpeningStock = isFree && deal.type === "purchase_invoice";
  // A stored 2026-01-02 and a row of 2026-02-01 are 30 days apart, yet pass as the same date
  // turned round. Such a pair may also lie in two financial years, so both checks are skipped.
  if (!isOpeningStock && !isTurnedRound(storedDay, day)) {
    if (financialYearOf(storedDay) !== financialYearOf(day)) {
      return `is of another financial year. ${prefixAdvice("year")}`;
    }
    // From 3 January to 27 January is 24 days and counts as a mended date; to 28 January it is 25,
    // and the row is refused.
    if (Math.abs(daysBetween(storedDay, day)) >= NEXT_MONTH_DAYS) return `is of ${storedDay}. ${prefixAdvice("month")}`;
  }
  if (paidAmount(db, stored.id) > 0) return "has a payment";
  if (isFlagOn(stored.is_closed)) return "is closed";
  return [stored.is_subscription, stored.is_service, stored.is_slot].some(isFlagOn) ? "was generated" : undefined;
}

/** What a file has no columns for stays with the voucher, and so does the GSTIN with which it may have been filed. */
function keptOf(db: Database, stored: StoredVoucher, deal: Deal): Partial<VoucherDraft> {
  const { id, voucher_number, gstin, supply_type, notes, metadata } = stored;
  const { voucher_address, voucher_charges = [] } = stored;
  const placeOfSupply = stored.place_of_supply;
  // The new lines are priced for the stored place of supply, and the stored charges are added
  // again. Lines of 1,000 and a charge of 50 give 1,050; without this step the total would miss
  // the charge.
  const { grand_total: ofLines } = voucherTotalColumns(priceDeal(db, { ...deal, placeOfSupply }).lines);
  const grand_total = sumMoney([ofLines, ...voucher_charges.map((charge) => charge.charge_value)]);
  const own = { id, voucher_number, gstin, supply_type, notes, metadata, voucher_address, voucher_charges };
  return { placeOfSupply, dueDays: toNumber(stored.payment_terms), columns: { ...own, grand_total } };
}

function storeVoucher(books: Books, type: VoucherType, rows: CheckedRow<"voucher">[]): number {
  const { db } = books;
  // The number, date, party and paid cell are read from the first row alone. The other rows
  // contribute only their lines.
  const { cells } = rows[0] as CheckedRow<"voucher">;
  const { voucher_number, is_paid } = cells;
  const day = dayOf(cells, "voucher_date");
  const partyId = partyIdFor(books, cells, voucherRules[type].side === "sales" ? "customer" : "supplier");
  const placeOfSupply = readDeliveryState(db, partyId);
  const deal = { type, partyId, placeOfSupply, lines: rows.map((row) => lineOf(books, row)) };
  const at = momentOn(day);

  // Where numbers belong to the party, another party's bill with this number is a different
  // voucher and drops out. For other types it stays in, and reasonToKeep objects to it.
  const namesakes = matching<StoredVoucher>(db, "voucherNumber", voucher_number)
    .filter((bill) => bill.type === type && !(isNumberedByParty(type) && toNumber(bill.party_id) !== partyId))
    .map((bill) => ({
      bill,
      isSame:
        toNumber(bill.party_id) === partyId && localDay(bill.voucher_date) === day && hasSameLines(db, bill, deal),
      reason: reasonToKeep(db, bill, deal, day),
    }));
  const stored = findStored(db, namesakes, { field: "voucher_number", name: `Voucher ${voucher_number}`, is_paid });
  // A bill of another day may not be the one meant, so the check for a similar number with the
  // same type, party and day runs then too.
  if (!stored || localDay(stored.bill.voucher_date) !== day) {
    refuseOtherZeros<StoredVoucher>(
      db,
      "voucherNumber",
      { field: "voucher_number", number: voucher_number },
      (bill) => bill.type === type && toNumber(bill.party_id) === partyId && localDay(bill.voucher_date) === day,
    );
  }
  // The spread comes last on purpose: its `columns` replace the whole object before it, which is
  // why keptOf repeats the voucher number, and its place of supply replaces the party's.
  const voucher = stored?.isSame
    ? stored.bill
    : writeVoucher(books, { ...deal, at, columns: { voucher_number }, ...(stored && keptOf(db, stored.bill, deal)) });
  // Only a new bill can take over a payment. The next line asks again, so a bill that has just
  // been covered is not paid a second time.
  if (!stored && lacksPayment(db, voucher, is_paid)) takeOverPayment(books, voucher, at);
  if (lacksPayment(db, voucher, is_paid)) payInCash(books, voucher, at);
  return voucher.id;
}

function keyOf(type: VoucherType, [first]: CheckedRow<"voucher">[]): string {
  const { voucher_number = "", party_phone = "" } = first?.cells ?? {};
  // Where the party numbers its bills, number 12 from two phones gives two keys; otherwise the
  // number alone is the key.
  return matchKey(isNumberedByParty(type) ? `${voucher_number} ${party_phone}` : voucher_number);
}

export const vouchers: Importer<"voucher", { voucher_type: VoucherType }> = {
  metadata: z.object({ voucher_type: z.enum(voucherTypes) }),
  recordsOf: (allRows, { voucher_type }) =>
    checkVouchers(allRows, voucher_type).map((rows) => ({
      rows,
      key: { field: "voucher_number", value: keyOf(voucher_type, rows) },
      store: (books) => storeVoucher(books, voucher_type, rows),
    })),
};
