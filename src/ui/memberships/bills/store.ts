/*
 * Reads the list of membership bills and writes their payments through the bridge. A new payment
 * takes two actions in order: one fetches a payment number, the next creates the payment with it.
 * Creating, editing and deleting declare the same changed kinds, all of which the bill list
 * watches.
 */
import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { LightMembershipBill, SubscriptionPaymentPayload, VoucherPaymentRow } from "#shared/records/index.ts";
import { toNumber } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { type ActionTools, asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { readInChunks } from "#ui/core/store/readInChunks.ts";

const changes = ["voucher", "payment", "subscription"] as const;

/**
 * Reads the bills page by page. The second callback looks up the list's request id each time it is
 * called, not once at the start. It may name billList, declared below, because it runs only when a
 * fetch does. The written return type keeps the two from being inferred from each other.
 */
function readBills({ getState }: ActionTools): Promise<LightMembershipBill[]> {
  return readInChunks(
    async (page) => unpackRows(await dataOf(api.getMembershipBillRows({ page }))),
    () => billList.select(getState()).requestId,
  );
}

export const billList = querySlice<LightMembershipBill[]>(
  "subscriptionVouchers",
  "subcriptionVoucher/fetch",
  (_, tools) => readBills(tools),
  {
    watches: [...changes, "member"],
    cached: true,
  },
);

export const reservePaymentNumber = asyncAction(
  "subscriptionReceivedAmount/getPaymentNumber",
  () => dataOf(api.getDocNumber({ resource: "payment_in" })),
  { logAs: "Error while updating sub payment number" },
);

export const createBillPayment = asyncAction(
  "subscriptionReceivedAmount/createPaymentForSubscription",
  async (payment: SubscriptionPaymentPayload, { getState }) => {
    // A new payment has the same user as creator and editor.
    const userId = toNumber(selectUserId(getState()));
    await dataOf(
      api.createPaymentSubscription({ ...payment, type: "payment_in", created_by: userId, updated_by: userId }),
    );
  },
  { logAs: "Error while creating payment subscription", changes },
);

/**
 * Picks single fields from the row, so nothing else that the row carries is sent.
 */
export const editBillPayment = asyncAction(
  "subscriptionReceivedAmount/editPaymentForSubscription",
  async ({ id, voucher_id, payment_id, amount }: VoucherPaymentRow, { getState }) => {
    const updated_by = toNumber(selectUserId(getState()));
    await dataOf(api.editPaymentSubscription({ id, voucher_id, payment_id, amount, updated_by }));
  },
  { logAs: "Error while editing payment subscription", changes },
);

/** Takes the payment off every bill that it settled. */
export const deleteBillPayment = asyncAction(
  "subscriptionReceivedAmount/deletePayment",
  async (paymentId: number) => void (await dataOf(api.deletePayment(paymentId))),
  { logAs: "Error while deleting payment", changes },
);
