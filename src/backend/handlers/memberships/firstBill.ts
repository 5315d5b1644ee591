/*
 * Stores the first bill of a new membership: the voucher itself, then its lines, then the link to
 * the membership. The tax totals are taken from the sale as sent, while the taxable value is
 * computed from the lines. The membership's id must be known beforehand, because the link carries
 * it.
 */
import { voucherTotalColumns } from "#shared/gst/totals.ts";
import type { VoucherLine } from "#shared/gst/voucherLine.ts";
import { billColumns, billNote } from "#shared/memberships/bills.ts";
import type { PlanTerms } from "#shared/memberships/cycles.ts";
import type { PartyRow, SubscriptionPayload, VoucherRow } from "#shared/records/index.ts";
import { addDays, nowTimestamp, today } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import { getNextDocNumber } from "../../db/documentNumbers.ts";
import type { Transaction } from "../../db/transaction.ts";
import { requireVoucher } from "../vouchers/voucherGraph.ts";
import { insertLines } from "../vouchers/voucherRows.ts";

/**
 * The `syncstamp` of a new membership's bill. The bill travels inside its membership, but without any stamp it would
 * also be queued by itself. The server's stamps are all higher, so its copy can replace the bill.
 */
const UNSENT_STAMP = 1;

interface Sale extends SubscriptionPayload {
  id: number;
  party: PartyRow;
  plan: PlanTerms;
  is_sample_data: number;
}

/** Writes a new membership's bill, with the totals that the form showed, and links the two. */
export async function insertVoucherForSubscription(
  tx: Transaction,
  sale: Sale,
  lines: VoucherLine[],
): Promise<VoucherRow> {
  const { tax_total, cgst_total, sgst_total, igst_total, cess_total, discount, discount_amount } = sale;
  const { party, place_of_supply, start_date, created_by, is_sample_data } = sale;
  const authors = { created_by, updated_by: created_by };
  // The id is drawn before the insert because the read below and the link both need it.
  const id = await tx.nextId();
  const voucher_number = await getNextDocNumber(tx.db, "sales_invoice");
  const columns = billColumns(sale);
  const voucher_date = today();
  // The days are compared as text, which works because year, month and day stand in that order. A
  // membership that began earlier has its due days counted from today: begun on the 1st and sold
  // on the 10th with 5 due days, it is due on the 15th. One that starts on the 20th is due on the
  // 25th.
  const hasBegun = start_date < voucher_date;
  // A supply type that was sent is kept. Otherwise it is put together: an IGST total of 180 and a
  // party with a GSTIN give INTRB2B, no IGST and no GSTIN give INTRAB2C.
  await tx.db("voucher").insert({
    id,
    voucher_number,
    type: "sales_invoice",
    party_id: party.id,
    place_of_supply,
    is_sample_data,
    tax_total,
    cgst_total,
    sgst_total,
    igst_total,
    cess_total,
    discount,
    discount_amount,
    ...columns,
    metadata: JSON.stringify(billNote(sale.plan, sale.closing_terms)),
    gstin: party.gstin,
    supply_type: sale.supply_type ?? `${toNumber(igst_total) > 0 ? "INTR" : "INTRA"}${party.gstin ? "B2B" : "B2C"}`,
    taxable_value: voucherTotalColumns(lines).taxable_value,
    paid_amount: 0,
    is_paid: columns.is_closed,
    voucher_date,
    due_date: addDays(hasBegun ? voucher_date : start_date, toNumber(sale.dueDays)),
    ...authors,
    created_at: nowTimestamp(),
    terminal_number: "WEB001",
    sync_status: "queued",
    syncstamp: UNSENT_STAMP,
  });
  // The lines are written against the stored row, so the voucher has to be inserted first. This
  // same copy is returned, as it stood before the lines and the link were added.
  const bill = await requireVoucher(tx.db, id);
  await insertLines(tx, bill, lines);
  // Number and day repeat those of the bill, so they have to be the same values. The group
  // discount is written to the link, where the membership graphs pick it up.
  await tx.db("subscription_voucher").insert({
    subscription_id: sale.id,
    voucher_id: id,
    voucher_number,
    bill_date: voucher_date,
    group_discount_amount: sale.group_membership_discount,
    ...authors,
  });
  return bill;
}
