import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { voucherTotalColumns } from "#shared/gst/totals.ts";
import type { VoucherAddressRow, VoucherChargeRow, VoucherItemRow, VoucherRow } from "#shared/records/index.ts";
import { addDays, localDay, nowTimestamp, today } from "#shared/time/dates.ts";
import { without } from "#shared/values/json.ts";
import { subtractMoney, sumMoney, toFixed2, toNumber, toPaise } from "#shared/values/money.ts";
import type { Books } from "../frame/books/books.ts";
import { readRecord } from "../frame/books/records.ts";
import type { Row } from "../frame/database.ts";
import { invalid, notFound } from "../frame/refusal.ts";
import { billingAddress, type Deal, priceDeal } from "./pricing.ts";
import { type Series, serverSeries } from "./series.ts";

/** A voucher as the server keeps it. What has been paid on it is known only to its allocations. */
export interface StoredVoucher extends Omit<VoucherRow, "paid_amount" | "is_paid" | "metadata"> {
  metadata: Row | null;
  voucher_items: VoucherItemRow[];
  voucher_address?: VoucherAddressRow[];
  voucher_charges?: VoucherChargeRow[];
}

/** How a document is entered in the books. */
export interface Entry {
  /** The time stamp that it is dated and created at; now by default. */
  at?: string;
  /** The server's own by default. */
  series?: Series;
}

export interface VoucherDraft extends Deal, Entry {
  /** The amount to pay, or `rounded` for the nearest rupee. What it differs from the lines' sum by is the round-off. */
  total?: number | "rounded";
  /** The party's credit period by default. */
  dueDays?: number;
  /** Stored as they are: flags, notes, a `voucher_number` of the caller's, the `id` of a voucher to replace. */
  columns?: Partial<StoredVoucher>;
}

function enter(books: Books, voucher: Row & { type: VoucherType }, entry: Entry): StoredVoucher {
  const { at = nowTimestamp(), series = serverSeries(books.db) } = entry;
  const id = toNumber(voucher.id) || series.nextId();
  const stamps = { created_at: at, updated_at: voucher.id ? nowTimestamp() : at };
  const children = (rows: unknown) =>
    (rows as Row[]).map((row) => ({ ...row, ...stamps, id: series.nextId(), voucher_id: id }));

  books.save("voucher", {
    voucher_date: at,
    created_by: books.user.id,
    updated_by: books.user.id,
    ...stamps,
    ...voucher,
    id,
    voucher_number: voucher.voucher_number || series.nextNumber(voucher.type),
    voucher_items: children(voucher.voucher_items),
    voucher_address: children(voucher.voucher_address ?? []),
    voucher_charges: children(voucher.voucher_charges ?? []),
  });
  return requireVoucher(books, id);
}

export function requireVoucher({ db }: Pick<Books, "db">, id: number): StoredVoucher {
  const voucher = readRecord<StoredVoucher>(db, "voucher", id, "live");
  if (!voucher) throw notFound("Voucher");
  return voucher;
}

/** The one way for the server to issue a voucher. It then counts in stock, ledger and GST like a terminal's. */
export function writeVoucher(books: Books, draft: VoucherDraft): StoredVoucher {
  const { lines, party, supply, isSample } = priceDeal(books.db, draft);
  const totals = voucherTotalColumns(lines);
  const total = draft.total === "rounded" ? Math.round(totals.grand_total) : (draft.total ?? totals.grand_total);
  if (!Number.isSafeInteger(toPaise(total))) throw invalid("The total is too large");
  const dueDays = draft.dueDays ?? toNumber(party.credit_period);
  const billing = billingAddress(party);

  const voucher = {
    type: draft.type,
    party_id: draft.partyId,
    gstin: party.gstin || null,
    place_of_supply: supply.place_of_supply,
    supply_type: supply.supply_type,
    payment_terms: dueDays,
    due_date: addDays(localDay(draft.at ?? new Date()), dueDays),
    ...totals,
    member_discount: 0,
    roundoff: subtractMoney(total, totals.grand_total),
    grand_total: total,
    is_closed: 0,
    is_sample_data: Number(isSample),
    notes: "",
    metadata: { has_shipping: false },
    voucher_items: lines.map((line) => without({ ...line }, ["net_tax", "sub_type"])),
    voucher_address: billing ? [{ ...billing, type: "billing" }] : [],
    ...draft.columns,
  };
  return enter(books, voucher, draft);
}

/** The figures of an invoice for a part of its total. Quantities stay, since all goods come back. */
function partOf(invoice: StoredVoucher, grand_total: number) {
  const scaled = (amount: unknown) => toFixed2(toNumber(amount) * (grand_total / invoice.grand_total));
  const sumOf = (lines: readonly Pick<VoucherItemRow, "net_total">[]) =>
    sumMoney(lines.map(({ net_total }) => net_total));
  const voucher_items = invoice.voucher_items.map((line) => {
    const gst = { cgst: scaled(line.cgst), sgst: scaled(line.sgst), igst: scaled(line.igst) };
    const tax_total = sumMoney(Object.values(gst));
    const parts = { taxable_value: scaled(line.taxable_value), tax_total, cess: scaled(line.cess) };
    const net_total = sumMoney(Object.values(parts));
    const item_discount_amount = scaled(line.item_discount_amount);
    const prices = { item_price: scaled(line.item_price), subtotal: scaled(line.subtotal), item_discount_amount };
    return { ...line, ...prices, ...gst, ...parts, net_total, grand_total: net_total };
  });
  // A group's discount comes off after the lines.
  const others = scaled(invoice.grand_total - sumOf(invoice.voucher_items) - toNumber(invoice.roundoff));
  return {
    ...voucherTotalColumns(voucher_items),
    subtotal: scaled(invoice.subtotal),
    roundoff: subtractMoney(grand_total, sumMoney([sumOf(voucher_items), others])),
    grand_total,
    voucher_items,
  };
}

/**
 * A credit note that takes back an invoice, figure for figure, whatever has changed since in taxes or catalogue, or the
 * part of it that is given. It is dated today, but never before its invoice: that of a membership which starts later
 * bears the start date.
 */
export function writeCreditNote(
  books: Books,
  invoice: StoredVoucher,
  columns: Partial<StoredVoucher> = {},
  total = invoice.grand_total,
) {
  const own = ["id", "voucher_number", "created_at", "updated_at", "created_by", "updated_by"];
  if (localDay(invoice.voucher_date) <= today()) own.push("voucher_date");
  const figures = total === invoice.grand_total ? {} : partOf(invoice, total);
  const copy = { ...without({ ...invoice }, own), ...figures, due_date: null, reference: invoice.voucher_number };
  return enter(books, { ...copy, ...columns, type: "credit_note" }, {});
}
