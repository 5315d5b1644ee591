/*
 * Writes a voucher and its child rows inside the caller's transaction. The `voucher` row has to
 * come first, since lines, addresses and charges take its id and its authors. Children are not
 * updated in place: the stored rows of a kind are deleted and the sent ones inserted under new
 * ids, and the caller learns which kinds changed. What an edit must keep from the old lines is
 * therefore read before they are deleted.
 */
import { isVoucherType } from "#shared/documents/voucherTypes.ts";
import { billedGstin } from "#shared/gst/billedGstin.ts";
import { WAREHOUSE_ID } from "#shared/records/catalogue.ts";
import type {
  AddressPayload,
  ChargePayload,
  EditOrderPayload,
  PartyRow,
  VoucherFields,
  VoucherItemRow,
  VoucherLinePayload,
  VoucherRow,
} from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { changesRows } from "../../db/changedFields.ts";
import { formColumns } from "../../db/columns.ts";
import { step, type Transaction } from "../../db/transaction.ts";
import { createPartyForPosOrder, type OrderParty } from "../parties/createPartyForPosOrder.ts";
import { withProducts } from "../products/findProducts.ts";
import { requireVoucher } from "./voucherGraph.ts";

const partyStep = { logAs: "Unable to process party for order", failure: "Error! Unable to process Party for order !" };
const productStep = {
  logAs: "Unable to create or find product for voucher",
  failure: "Error! Unable to process product for order !",
};
const childrenStep = {
  logAs: "Error processing voucher items",
  // Unlike the fixed texts above, this one passes the reason on, because the user can act on it,
  // as with a charge that lacks its name.
  failure: (reason: string) => `Error processing voucher items: ${reason}`,
};

/** Columns that a form may carry along but cannot set. */
const notFromForms = { id: undefined, paid_amount: undefined, queued_for_delete: undefined, deleted_at: undefined };

/**
 * A user id of null or 0 is handed on as undefined.
 */
export function resolveParty(tx: Transaction, party: OrderParty, userId: number | null | undefined): Promise<number> {
  return step(tx, partyStep, () => createPartyForPosOrder(tx, party, userId || undefined));
}

type OrderColumns = VoucherFields & Partial<Record<keyof VoucherRow, unknown>>;

/** The `voucher` columns of an order. */
export async function voucherColumns(tx: Transaction, order: OrderColumns) {
  // An empty text would not parse as JSON, so it is stored as an empty object. A missing value
  // stays missing.
  const custom_attributes = order.custom_attributes === "" ? "{}" : order.custom_attributes;
  // The party has to be stored by now, as its gstin is one of the inputs of billedGstin.
  const party = await tx.db<PartyRow>("party").where("id", Number(order.party_id)).first("gstin");
  const gstin = billedGstin({ ...order, party });
  // The order of the spreads matters: the computed values replace those of the order, and
  // `notFromForms` comes last so that a sent id or paid amount has no effect.
  return formColumns(tx.db, "voucher", { ...order, custom_attributes, gstin, ...notFromForms });
}

export async function insertVoucher(tx: Transaction, id: number, order: OrderColumns): Promise<VoucherRow> {
  if (!isVoucherType(order.type)) throw new Error(`Unknown voucher type ${order.type}`);
  const now = nowTimestamp();
  // With `||` an empty date is also replaced. The defaults share one `now`, so a new voucher's
  // dates agree with each other.
  const dates = {
    voucher_date: order.voucher_date || now,
    created_at: order.created_at || now,
    updated_at: order.updated_at || now,
  };
  // `dates` and `id` follow the columns, because voucherColumns blanks the id that the order may
  // carry.
  await tx.db("voucher").insert({ ...(await voucherColumns(tx, order)), ...dates, id });
  return requireVoucher(tx.db, id);
}

/** A sent id is never kept: it may be a row of the voucher that was converted, or clash with another terminal's. */
async function insertChildren(
  tx: Transaction,
  table: string,
  voucher: VoucherRow,
  children: object[],
  dates: (string | undefined)[] = [],
): Promise<void> {
  if (children.length === 0) return;
  // The ids are drawn in one call and given out in the order of the list.
  const ids = await tx.nextIds(children.length);
  const now = nowTimestamp();
  for (const [index, child] of children.entries()) {
    // `own` is spread after the child, so a row that was read from another voucher moves to this
    // one and loses its old dates.
    const own = { voucher_id: voucher.id, created_at: dates[index] ?? now, updated_at: now };
    await tx.db(table).insert(await formColumns(tx.db, table, { ...child, ...own, id: ids[index] }));
  }
}

/** `dates` are those on which the lines were entered; now by default. */
export function insertLines(
  tx: Transaction,
  voucher: VoucherRow,
  lines: object[],
  dates?: (string | undefined)[],
): Promise<void> {
  // The warehouse is set here for each line, whatever the form sent.
  const rows = lines.map((line) => ({ ...line, warehouse_id: WAREHOUSE_ID }));
  return insertChildren(tx, "voucher_item", voucher, rows, dates);
}

type StoredLine = Pick<VoucherItemRow, "product_id" | "created_at">;

/**
 * The order by id gives the old lines a fixed sequence, on which datesOf relies when a product
 * stands on several of them.
 */
const storedLines = async (tx: Transaction, voucherId: number): Promise<StoredLine[]> =>
  tx.db("voucher_item").where("voucher_id", voucherId).orderBy("id").select("product_id", "created_at");

/** When each line was entered. An edit writes all lines anew, but a product that stays keeps the date of its sale. */
function datesOf(lines: VoucherLinePayload[], stored: StoredLine[]) {
  // Each stored date is handed out once, as `shift` removes it from its product's list. If Dal was
  // stored on 2 December and the edit sends Rice and Dal, the result is undefined and 2 December;
  // a second line of Dal would also get undefined, and insertChildren then takes the present time.
  // Ids are compared as numbers because a form may send them as text.
  const byProduct = Map.groupBy(stored, ({ product_id }) => Number(product_id));
  return lines.map(({ product_id }) => byProduct.get(Number(product_id))?.shift()?.created_at ?? undefined);
}

/** A product that stood on the bill `before`, or on what it converts, may be deleted by now. It stays so. */
async function insertVoucherItems(
  tx: Transaction,
  voucher: VoucherRow,
  lines: VoucherLinePayload[],
  { dates, before }: { dates: (string | undefined)[]; before: StoredLine[] },
): Promise<void> {
  const bill = { type: voucher.type, author: voucher.updated_by || voucher.created_by || 1 };
  const billedIds = before.map(({ product_id }) => Number(product_id));
  // The products are settled before the first line is written, since a typed item has no product
  // id until then. Only this part runs under the product step; a failing insert falls to the step
  // around it.
  await insertLines(tx, voucher, await step(tx, productStep, () => withProducts(tx, lines, bill, billedIds)), dates);
}

function insertAddresses(
  tx: Transaction,
  voucher: VoucherRow,
  addresses: { billing?: AddressPayload; shipping?: AddressPayload },
): Promise<void> {
  // An address without text is dropped, and so is a missing one: billing "  " beside a filled
  // shipping address leaves one row.
  const rows = (["billing", "shipping"] as const)
    .map((type) => ({ type, ...addresses[type], created_by: voucher.created_by }))
    .filter((row) => row.address?.trim());
  return insertChildren(tx, "voucher_address", voucher, rows);
}

export async function insertVoucherCharges(tx: Transaction, voucher: VoucherRow, charges: ChargePayload[]) {
  // The names are checked before the first insert. The validator lets an empty name through, so
  // this is where it is refused.
  if (charges.some((charge) => !charge.charge_type)) throw new Error("please enter the additional charges name");
  await insertChildren(tx, "voucher_charge", voucher, charges);
}

/**
 * Each kind of child row that the order carries replaces the stored ones. Answers the names of those that differ. The
 * source is the voucher that a new one converts.
 */
export function replaceChildRows(
  tx: Transaction,
  voucher: VoucherRow,
  { items, addresses, charges }: Pick<EditOrderPayload, "items" | "addresses" | "charges">,
  sourceId?: number,
): Promise<string[]> {
  const changed: string[] = [];
  const replace = async (table: string, name: string, insert: () => Promise<void>) => {
    // A function, not a shared query: Knex builders are mutable, so calling `delete()` on a shared
    // one would turn the reading query into a deleting one.
    const rows = () => tx.db(table).where("voucher_id", voucher.id).orderBy("id");
    if (await changesRows(rows, () => rows().delete().then(insert))) changed.push(name);
  };
  return step(tx, childrenStep, async () => {
    // A kind that is absent leaves its rows alone, whereas an empty list deletes them.
    if (items) {
      const stored = await storedLines(tx, voucher.id);
      // In a conversion the source's lines decide which deleted products are let through. The
      // dates still come from this voucher's own lines, so goods that are newly billed get the
      // present time.
      const earlier = { dates: datesOf(items, stored), before: sourceId ? await storedLines(tx, sourceId) : stored };
      await replace("voucher_item", "voucher_items", () => insertVoucherItems(tx, voucher, items, earlier));
    }
    if (addresses) await replace("voucher_address", "voucher_address", () => insertAddresses(tx, voucher, addresses));
    if (charges) await replace("voucher_charge", "voucher_charges", () => insertVoucherCharges(tx, voucher, charges));
    return changed;
  });
}
