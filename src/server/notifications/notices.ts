/*
 * Turns saved records and stock movements into notices, which it pushes onto the `notices` list of
 * the books rather than sending them. Some exports are effects that look at a record before and
 * after a save; the others are functions called directly with a voucher, a lead or stock figures.
 * New records, returning leads and low stock are announced only if a setting asks for it, while
 * doubled vouchers and shared codes ask none.
 */
import { isOrdinaryProduct, type ProductRow, USUAL_LOW_STOCK_LIMIT } from "#shared/records/catalogue.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { formatFixedAmount, toNumber } from "#shared/values/money.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { matching } from "../frame/books/matching.ts";
import { findLiveRecord, partyName, type RecordData } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import type { Notice } from "../frame/notices.ts";
import { readSetting } from "../settings/settings.ts";

function isWanted(db: Database, setting: string): boolean {
  return isFlagOn(readSetting(db, setting));
}

/**
 * A missing `before` marks the first save, so later edits stay silent. A record first saved in
 * another state and made live afterwards is not announced either, because by then it has a
 * `before`.
 */
function whenCreated(setting: string, notice: (data: RecordData, db: Database) => Omit<Notice, "id">): Effect {
  return ({ db, notices }, { id, before, state, data }) => {
    if (!before && state === "live" && isWanted(db, setting)) notices.push({ id, ...notice(data, db) });
  };
}

/**
 * Empty parts are dropped, so a sale without a party name shows number and amount with a single
 * bullet between them.
 */
function describeSale(db: Database, number: unknown, { party_id, grand_total }: Row): string {
  const amount = `${readSetting(db, "currency") ?? "₹"}${formatFixedAmount(toNumber(grand_total))}`;
  return [`#${number}`, partyName(db, party_id), amount].filter(Boolean).join(" • ");
}

export const announceVoucher = whenCreated("is_order_notify", (voucher, db) => ({
  type: "voucher.created",
  title: "New voucher",
  message: describeSale(db, voucher.voucher_number, voucher),
  details: { resource_type: voucher.type },
}));

/** Two terminals that were apart have each done with one voucher what is done once. No setting silences this. */
export function announceDoubled({ db, notices }: Books, voucher: RecordData, title: string): void {
  notices.push({
    type: "voucher.doubled",
    id: voucher.id,
    title,
    message: describeSale(db, voucher.voucher_number, voucher),
    details: { resource_type: voucher.type },
    origin_terminal: SERVER_TERMINAL,
  });
}

/** Terminals that were apart have given one code to several goods. Whichever is scanned, the same one is sold. */
export const announceSharedCode: Effect = ({ db, notices }, { id, before, state, data }) => {
  const code = String(data.code ?? "").trim();
  // The stored codes are compared as they are, so an edit that leaves the code alone does not
  // repeat the notice.
  if (state !== "live" || !code || data.code === before?.data.code) return;
  const holders = matching<ProductRow>(db, "productCode", code);
  const goods = holders.filter((product) => product.type === "goods" && isOrdinaryProduct(product));
  const own = goods.find((product) => product.id === id);
  const other = goods.find((product) => product.id !== id);
  // The saved product must itself be among the goods found. If three share the code, only the
  // first other one is named.
  if (!own || !other) return;
  notices.push({
    type: "product.doubled",
    id,
    title: "Two products with one code",
    message: [own.name, other.name, code].join(" • "),
    origin_terminal: SERVER_TERMINAL,
  });
};

export const announceMembership = whenCreated("is_membership_notify", (membership, db) => ({
  type: "membership.created",
  title: "New membership",
  message: describeSale(db, membership.subscription_number, membership),
}));

const leadNotice = ({ name }: Row) => ({
  type: "lead.created" as const,
  title: "New lead",
  message: `New lead: ${name}`,
  details: { name },
});

export const announceLead = whenCreated("is_leads_notify", leadNotice);

/** For somebody who writes again. */
export function announceLeadAgain({ db, notices }: Books, lead: RecordData): void {
  if (isWanted(db, "is_leads_notify")) notices.push({ id: lead.id, ...leadNotice(lead) });
}

/** Warns once, as the stock falls to the product's limit, and also on the terminal that made the sale. A limit of 0 never does. */
export function announceLowStock({ db, notices }: Books, productId: number, was: number, left: number): void {
  // With the setting off, `product` becomes false and no record is looked up.
  const product = isWanted(db, "is_low_stock_notify") && findLiveRecord(db, "catalog_product", productId)?.data;
  if (!product) return;
  const limit = toNumber(product.low_stock_limit ?? USUAL_LOW_STOCK_LIMIT);
  // Only crossing the limit counts. With a limit of 5, going from 6 to 5 warns, but 5 to 4 does
  // not. Once restocked to 9, a fall to 5 warns again.
  if (limit <= 0 || was <= limit || left > limit) return;
  notices.push({
    type: "low_stock",
    id: productId,
    title: "Low Stock Alert",
    message: `${product.name} • ${[left, product.unit, "left"].filter((word) => word != null).join(" ")}`,
    origin_terminal: SERVER_TERMINAL,
  });
}
