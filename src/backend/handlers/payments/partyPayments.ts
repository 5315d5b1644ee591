/*
 * Books the payments of a party against its vouchers. A new or edited payment first has its
 * amounts checked and its columns built, then its parts are stored as allocations, and last the
 * payment is queued under the names of what changed. An edit settles only the parts that differ
 * from what is stored and leaves the others untouched. Each operation does its writing in one
 * transaction, so a part that fails takes the whole payment back with it.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type {
  EditPaymentRecord,
  PartyRow,
  PaymentAllocation,
  PaymentGraph,
  PaymentRecord,
  VoucherGraph,
  VoucherPaymentRow,
} from "#shared/records/index.ts";
import { localDay, nowTimestamp, today } from "#shared/time/dates.ts";
import { sumMoney, toPaise } from "#shared/values/money.ts";
import { addAllocation, removeAllocations } from "../../db/allocations.ts";
import { changeColumns } from "../../db/changedFields.ts";
import { formColumns } from "../../db/columns.ts";
import { getNextDocNumber } from "../../db/documentNumbers.ts";
import type { Transaction } from "../../db/transaction.ts";
import { operation } from "../frame/operation.ts";
import { recordId } from "../vouchers/commonFields.ts";
import { check, saveTexts } from "../vouchers/saving.ts";
import { requireVoucher } from "../vouchers/voucherGraph.ts";
import { withPaymentGraph } from "./paymentList.ts";
import { dateOpenInvoices, positiveAmount, removePayment, requirePayment } from "./payments.ts";
import { paymentValidator } from "./paymentValidator.ts";

/** What a new and an edited payment both need in order to be booked. */
const bookable = Joi.object({
  type: Joi.valid("payment_in", "payment_out").required(),
  party_id: recordId.required(),
  selectedVoucher: Joi.array()
    .items(Joi.object({ id: recordId.required() }).unknown())
    .required(),
})
  .unknown()
  .required();

/**
 * Shared by creating and editing, and called before either writes anything, so its errors leave
 * nothing behind. The party must exist, as the payment takes its sample mark from it.
 */
async function paymentColumns(db: Knex, record: Omit<EditPaymentRecord, "id">) {
  const party = await db<PartyRow>("party").where("id", record.party_id).first("is_sample_data");
  if (!party) throw new Error(`Party ${record.party_id} was not found`);
  const amount = positiveAmount(record.amount);
  // The parts may add up to less than the amount, which leaves a rest unallocated, but not to
  // more. For a payment of 100, parts of 60 and 40 pass, while 60 and 50 are refused.
  if (sumMoney(record.selectedVoucher.map((part) => part.amount)) > amount) {
    throw new Error("More is allocated to vouchers than the payment's amount");
  }
  // Fields are picked by name, so the selected vouchers and the authors do not slip in among the
  // columns.
  const { payment_number, type, party_id, mode, status, balance, reference_number, custom_attributes } = record;
  return formColumns(db, "payment", {
    payment_number,
    type,
    party_id,
    mode,
    status,
    balance,
    reference_number,
    custom_attributes,
    amount,
    payment_date: localDay(record.payment_date) || undefined,
    is_sample_data: Number(party.is_sample_data === 1),
    updated_at: record.updated_at || nowTimestamp(),
  });
}

/**
 * The earlier rows matter only for an edit. A voucher found among them keeps the time of its first
 * allocation even when its amount is new: 100 allocated on Monday and changed to 80 on Friday
 * stays dated Monday. Other parts get the present time.
 */
async function allocate(
  tx: Transaction,
  payment_id: number,
  parts: PaymentAllocation[],
  userId: number,
  earlier: VoucherPaymentRow[] = [],
) {
  for (const part of parts) {
    const { id: voucher_id } = await requireVoucher(tx.db, part.id);
    const amount = positiveAmount(part.amount);
    const created_at = earlier.find((row) => row.voucher_id === voucher_id)?.created_at ?? nowTimestamp();
    const authors = { created_by: userId, updated_by: userId };
    await addAllocation(tx, { voucher_id, payment_id, amount, created_at, ...authors });
  }
}

export const createPaymentParty = operation<PaymentRecord, PaymentGraph>({
  ...saveTexts,
  logAs: "Error while creating payment ",
  run(record, { write }) {
    // Both checks run before the transaction is opened, so a record that fails either one never
    // reaches the database.
    check(paymentValidator, record);
    check(bookable, record);
    return write(async (tx) => {
      // Taken first because the row, its allocations and the queue entry all need the same id.
      const id = await tx.nextId();
      // The order of the keys decides: today's date stands before the spread and gives way to a
      // date from the record, while the id, number and authors stand after it and win. A number
      // that was sent is kept, and the next one is drawn only when there is none.
      await tx.db("payment").insert({
        payment_date: today(),
        ...(await paymentColumns(tx.db, record)),
        id,
        payment_number: record.payment_number ?? (await getNextDocNumber(tx.db, record.type)),
        created_by: record.created_by,
        updated_by: record.created_by,
        created_at: record.created_at ?? nowTimestamp(),
      });
      await allocate(tx, id, record.selectedVoucher, record.created_by);
      // The vouchers are not queued: the payment's push carries each allocation with its voucher. It names them, since
      // one of the vouchers may bring the payment to the server first, with its own part only.
      await tx.queue("payment", id, "add", ["voucher_payment"]);
      // Read back after the allocations are stored, so that the answer includes them.
      const [payment] = await withPaymentGraph(tx.db, [await requirePayment(tx.db, id)]);
      if (!payment) throw new Error(`Payment ${id} was not found`);
      return payment;
    });
  },
});

/** They follow from the amounts. Named as edits, they would undo what another terminal has corrected of those. */
const derivedColumns = ["status", "balance"];

/**
 * The keys() call gives a new schema, so the id is demanded here but not of a new payment.
 */
export const editPayment = operation<EditPaymentRecord>({
  schema: bookable.keys({ id: recordId.required() }),
  success: "Successfully edit to db",
  failure: saveTexts.failure,
  logAs: "Error while updating payment",
  run: ({ id, ...record }, { write }) =>
    write(async (tx) => {
      const { type } = await requirePayment(tx.db, id);
      // The server would not take the edit.
      if (record.type !== type) throw new Error("The type of a payment cannot change");
      // Overrides the mark taken from the party: an edited payment no longer counts as sample
      // data.
      const columns = { ...(await paymentColumns(tx.db, record)), is_sample_data: 0 };
      // Puts the row back among those waiting to be synced, under the user who made the edit.
      const asWaiting = { updated_by: record.updated_by, sync_status: "queued", syncstamp: null };
      const changedColumns = await changeColumns(tx.db, "payment", id, { ...columns, ...asWaiting });
      const changed = changedColumns.filter((name) => !derivedColumns.includes(name));

      // Read before anything is removed: these rows decide what stays, and give their dates to the
      // parts that are stored anew.
      const earlier = await tx.db<VoucherPaymentRow>("voucher_payment").where("payment_id", id).orderBy("id");
      // The form sends back what the payment had settled; a voucher that was deleted since gives its part up.
      const earlierIds = earlier.map(({ voucher_id }) => voucher_id);
      const deletedIds = await tx.db("voucher").whereIn("id", earlierIds).where("queued_for_delete", 1).pluck("id");
      // Uses the list without the deleted vouchers from here on, so their parts are neither kept
      // nor allocated again.
      const parts = record.selectedVoucher.filter((part) => !deletedIds.includes(part.id));
      // What stays as it was is not settled anew. An old bill that was paid off again would bring a lapsed member back.
      const staying = earlier.flatMap(({ voucher_id, amount }) =>
        parts.some((part) => part.id === voucher_id && toPaise(part.amount) === toPaise(amount)) ? voucher_id : [],
      );
      // Both counts are needed. If 7 had 100 and 8 had 50, and 8 is now 40, only 7 stays, and one
      // is not two. If both stay and 9 is added, two match the earlier rows but not the three
      // parts.
      const isReallocated = staying.length !== earlier.length || staying.length !== parts.length;
      if (isReallocated) {
        // The old rows go before the new ones come, so a voucher whose amount changed does not
        // have both at once.
        await removeAllocations(tx.db, id, staying);
        const others = parts.filter((part) => !staying.includes(part.id));
        await allocate(tx, id, others, record.updated_by, earlier);
        // Gets all the vouchers settled before, including those that have just lost their part,
        // and runs once the new allocations are in place.
        await dateOpenInvoices(tx, earlierIds);
      }
      // The allocations are named only if they were redone, so an edit of the mode alone does not
      // claim to have changed them.
      await tx.queue("payment", id, "add", isReallocated ? [...changed, "voucher_payment"] : changed);
      return undefined;
    }),
});

export const deletePayment = operation<number, { voucher: VoucherGraph | null }>({
  ...saveTexts,
  schema: recordId.required(),
  logAs: "Error while deleting payment",
  // The answer carries the voucher that removePayment gives back, which may be null.
  run: (id, { write }) => write(async (tx) => ({ voucher: await removePayment(tx, id) })),
});
