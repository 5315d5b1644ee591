/*
 * Stores new sales vouchers, edits and deletes stored ones, and sets their preview flag. Saving
 * and editing put the payload through the same check, then work inside one write callback on its
 * transaction handle. There the party is resolved first, because its id goes into the voucher row;
 * the voucher and its child rows follow, then the queue entry and the payment. Both answer the
 * voucher graph as read back at the end. The preview flag takes neither a transaction nor the
 * queue.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type {
  EditOrderPayload,
  SaveSalesOrderRequest,
  VoucherGraph,
  VoucherLinePayload,
} from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { isRecord } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import { movePaymentsWithVoucher } from "../../db/allocations.ts";
import { changeColumns } from "../../db/changedFields.ts";
import { deleteRecord } from "../../db/records.ts";
import type { Transaction } from "../../db/transaction.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { recordId } from "./commonFields.ts";
import { paymentFromVoucher } from "./paymentFromVoucher.ts";
import { check, saveTexts } from "./saving.ts";
import { liveVouchers, readVoucherGraph, requireVoucher } from "./voucherGraph.ts";
import { insertVoucher, replaceChildRows, resolveParty, voucherColumns } from "./voucherRows.ts";
import { VoucherValidator } from "./voucherValidator.ts";

/** Checks an order and fills in its metadata: a voucher has a shipping block unless it says otherwise. */
function checkedOrder<Order extends { metadata?: unknown }>(sent: Order): Order {
  // Refused ahead of the spread below, which would make a field of each letter of a text.
  if (!isRecord(sent)) check(VoucherValidator, sent);
  // Absent, null or non-object metadata counts as empty, so the voucher then gets a shipping
  // block.
  const metadata = isRecord(sent.metadata) ? sent.metadata : {};
  // Only a literal false switches shipping off: undefined, null and 0 all become true. The payload
  // is copied, so the caller's object keeps its own metadata.
  const order = { ...sent, metadata: { ...metadata, has_shipping: metadata.has_shipping !== false } };
  check(VoucherValidator, order);
  return order;
}

/** Answers the id of the voucher that is converted, if there is one. */
async function closeConversionSource(
  tx: Transaction,
  sentId: number | string | null | undefined,
): Promise<number | undefined> {
  // Only null and undefined mean "no conversion". A 0 is not skipped here and fails the check
  // below.
  if (sentId === undefined || sentId === null) return undefined;
  const id = Number(sentId);
  // The text "12" passes as 12, while "12a" (NaN), 1.5 and 0 throw before any query runs.
  if (!Number.isSafeInteger(id) || id <= 0) throw new Error("Invalid conversion source voucher id");
  const source = await liveVouchers(tx.db).where("id", id).first("is_closed");
  if (!source) throw new Error(`Conversion source voucher ${id} was not found`);
  // Another window or terminal may have billed it since the form was opened.
  if (isFlagOn(source.is_closed)) throw new Error("This voucher cannot be converted");
  // Closing happens in the transaction of the new voucher, and the queue entry names only the
  // column that changed.
  await liveVouchers(tx.db).where("id", id).update({ is_closed: 1, updated_at: nowTimestamp() });
  await tx.queue("voucher", id, "add", ["is_closed"]);
  return id;
}

/** A voucher that names a sample party or product goes when the sample data goes. */
async function usesSampleData(db: Knex, partyId: number, lines: VoucherLinePayload[]): Promise<boolean> {
  // Answers undefined when nothing matches, which lets the ?? below go on to the products. A
  // sample party settles the question without the second query.
  const sampleAmong = (table: string, ids: number[]) =>
    db(table).whereIn("id", ids).where("is_sample_data", 1).first("id");
  const productIds = lines.map((line) => toNumber(line.product_id));
  return Boolean((await sampleAmong("party", [partyId])) ?? (await sampleAmong("catalog_product", productIds)));
}

export const saveSalesOrder = operation<SaveSalesOrderRequest, VoucherGraph>({
  ...saveTexts,
  run({ saleOrder, rewardPoints, redeemedPoints, isInvoicePreview, draftId, conversionSourceId }, { backend, write }) {
    const order = checkedOrder(saleOrder);
    // Saving insists on both lists, whereas an edit may leave its items out.
    if (!order.items || !order.addresses) throw new Error("A voucher needs its items and addresses");
    const is_invoice_preview = Number(isInvoicePreview === true);
    const points = { reward_points: toNumber(rewardPoints), redeem_points: toNumber(redeemedPoints) };

    return write(async (tx) => {
      // Comes first, so that a source already closed stops the save before a party, an id or a row
      // is made for it.
      const sourceId = await closeConversionSource(tx, conversionSourceId);
      const party_id = await resolveParty(tx, order.party, order.created_by);
      const is_sample_data = Number(await usesSampleData(tx.db, party_id, order.items));
      const id = await tx.nextId();
      const voucher = await insertVoucher(tx, id, { ...order, party_id, is_invoice_preview, is_sample_data });
      await replaceChildRows(tx, voucher, order, sourceId);
      // The points are passed on with the queue entry; the insert above is not given them.
      await tx.queue("voucher", id, "add", [], { ...points, is_invoice_preview });
      // The spread stands first, so paid_amount wins over an amount inside the payment. An order
      // without a payment spreads to nothing.
      await paymentFromVoucher(tx, voucher, {
        ...order.payment,
        amount: order.paid_amount,
        userId: voucher.created_by,
        takenAt: voucher.created_at,
      });
      if (points.reward_points > 0) backend.logger.info(`Reward points for voucher ${id}: ${points.reward_points}`);
      // The draft goes in the same transaction, after the steps that store the voucher which
      // replaces it.
      if (draftId) await tx.db("voucher_draft").where("id", draftId).delete();
      // Read through tx.db, which sees the rows written above.
      return readVoucherGraph(tx.db, id);
    });
  },
});

export const editSalesOrder = operation<EditOrderPayload, VoucherGraph>({
  ...saveTexts,
  logAs: "Error while updating voucher",
  run(sent, { write }) {
    const order = checkedOrder(sent);
    return write(async (tx) => {
      const stored = await requireVoucher(tx.db, toNumber(order.id));
      // The server would not take the edit, and the stock here would be left wrong.
      if (stored.is_service || stored.is_slot) throw new Refusal("Generated invoice cannot be edited");
      // An order without a type keeps the stored one; only a different type counts as a
      // conversion.
      if (order.type && order.type !== stored.type) throw new Refusal("This voucher cannot be converted");
      const { id, created_at, created_by, party_id: earlierPartyId } = stored;
      const party_id = await resolveParty(tx, order.party, order.updated_by);
      const updated_at = order.updated_at || nowTimestamp();
      // Spread after the order below, so the stored creator and creation time beat whatever was
      // sent. Clearing the sample flag keeps an edited voucher when the sample data is removed.
      const kept = { created_at, created_by, is_sample_data: 0 };
      const columns = await voucherColumns(tx, { ...order, ...kept, party_id, updated_at });
      const changed = await changeColumns(tx.db, "voucher", id, columns);

      // Read again after the update, so the child rows and the payment work from the new columns,
      // not from the earlier state.
      const voucher = await requireVoucher(tx.db, id);
      // Without items the child rows stay as they are; an empty list still goes through the
      // replacement. What it changed must join the list before the queue entry below is made.
      if (order.items) changed.push(...(await replaceChildRows(tx, voucher, order)));
      await tx.queue("voucher", id, "add", changed);
      // Runs only when the party differs, say from 5 to 8, and needs the earlier id that was taken
      // from the stored row before the update.
      if (party_id !== earlierPartyId) await movePaymentsWithVoucher(tx, id, party_id);
      await paymentFromVoucher(tx, voucher, {
        ...order.payment,
        amount: order.paid_amount,
        userId: voucher.updated_by,
      });
      return readVoucherGraph(tx.db, id);
    });
  },
});

/** Only marks the voucher, and answers how many it marked. Its rows go once the server has confirmed. */
export const deleteSalesOrder = operation<number, number>({
  schema: recordId.required(),
  success: "Successfully removed to db",
  failure: saveTexts.failure,
  logAs: "Error while deleting voucher",
  run: (id, { write }) => write(async (tx) => Number(await deleteRecord(tx, "voucher", id))),
});

interface PreviewFlag {
  invoice_id: number;
  /**
   * The schema admits 0, 1, true and false. The column gets 0 or 1, while the answer repeats the
   * form that was sent.
   */
  is_preview: number | boolean;
}

/** The flag is this terminal's own, so nothing is queued. */
export const updatePreviewInvoice = operation<PreviewFlag, PreviewFlag>({
  schema: Joi.object({
    invoice_id: recordId.required(),
    is_preview: Joi.valid(0, 1, true, false).required(),
  }).required(),
  success: "Invoice preview updated successfully",
  failure: "Error while updating preview invoice",
  logAs: "Error updating preview invoice",
  async run({ invoice_id, is_preview }, { db }) {
    const changed = await db("voucher")
      .where("id", invoice_id)
      .update({ is_invoice_preview: Number(is_preview) });
    // The update answers a row count, so 0 means that no voucher has this id.
    if (changed === 0) throw new Refusal("Invoice not found", { invoice_id });
    return { invoice_id, is_preview };
  },
});
