/*
 * Numbers, creates, edits and deletes payments over the bridge. Each write is stamped with the
 * user from the session state and the present time, and names the groups of data it changes. An
 * edit takes only the changed fields: it first reads the stored payment and lays the changes over
 * it.
 */
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import type { PaymentRecord } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { stillThere } from "#ui/core/kit/fields/edits.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import type { RootState } from "#ui/core/store/store.ts";

export type PaymentFields = Omit<PaymentRecord, "created_by" | "updated_by">;

const books = ["payment", "voucher"] as const;

export const getPaymentNumber = asyncAction(
  "paymentEntity/getPaymentNumber",
  (resource: PaymentType) => dataOf(api.getDocNumber({ resource })),
  { logAs: "Error while fetching Payment Number" },
);

/**
 * Reads the user and the clock at the moment of the call, so call it once per save and reuse the
 * result.
 */
const changeStamps = (state: RootState) => ({ updated_by: toNumber(selectUserId(state)), updated_at: nowTimestamp() });

export const createPaymentParty = asyncAction(
  "payment/createPaymentParty",
  async (fields: PaymentFields, { getState }) => {
    const stamps = changeStamps(getState());
    // Creation takes the same user and moment as the update stamp, so the two pairs are equal on a
    // new payment. The stamps follow the fields and therefore win over them.
    const record = { ...fields, ...stamps, created_by: stamps.updated_by, created_at: stamps.updated_at };
    await savedData(api.createPaymentParty(record), "Unable to create payment");
  },
  { logAs: "Error while creating Payment", changes: books },
);

/** A payment with all the vouchers that it settles, unless it is gone. */
export const readPayment = async (id: number) => (await dataOf(api.getPayment({ id })))[0];

export const updatePayment = asyncAction(
  "payment/updatePayment",
  async ({ id, changes }: { id: number; changes: Partial<PaymentFields> }, { getState }) => {
    // The settled vouchers are taken out of the record because they are sent under another name
    // and shape below.
    const { voucher_payment, ...stored } = stillThere(await readPayment(id));
    // Later entries win: `changes` overrides what is stored. A stored share { voucher_id: 7,
    // amount: 50 } is sent as { id: 7, amount: 50 }.
    const fields = {
      ...stored,
      party_id: toNumber(stored.party_id),
      mode: stored.mode ?? ("" as const),
      balance: toNumber(stored.balance),
      selectedVoucher: voucher_payment.map(({ voucher_id, amount }) => ({ id: voucher_id, amount })),
      ...changes,
    };
    await savedData(api.editPayment({ ...fields, ...changeStamps(getState()) }), "Unable to update payment");
  },
  { logAs: "Error while updating Payment", changes: books },
);

export const deletePayment = asyncAction(
  "payment/deletePayment",
  async (id: number) => void (await savedData(api.deletePayment(id), "Unable to delete payment")),
  { logAs: "Error while deleting Payment", changes: books },
);
