/*
 * Keeps the payment queries of the store and the actions that write payments. Queries for the
 * list, the totals, one payment, a party's open vouchers and the edit history each name the groups
 * of data they watch, and the writes name those they change. Both sides must use the same names to
 * fit together. Writes are stamped with the session's user and the present time just before they
 * are sent.
 */
import { nowTimestamp } from "#shared/dates.ts";
import { toNumber } from "#shared/money.ts";
import { unpackRows } from "#shared/packedRows.ts";
import type { PeriodBounds } from "#shared/periods.ts";
import type { LightPayment, PaymentRecord } from "#shared/records/index.ts";
import type { PaymentType } from "#shared/voucherTypes.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import type { EditHistoryEntry } from "#ui/core/kit/history/changes.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { type ActionTools, asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { readInChunks } from "#ui/core/store/readInChunks.ts";
import type { RootState } from "#ui/core/store/store.ts";

export type PaymentFilter = PeriodBounds & { type: PaymentType };
export type PaymentFields = Omit<PaymentRecord, "created_by" | "updated_by">;

/**
 * A payment also alters what is paid on its vouchers, so a write names both groups.
 */
const books = ["payment", "voucher"] as const;

/**
 * Shared by the list and the single payment, which watch parties as well as payments and vouchers.
 */
const readOptions = {
  logAs: "Error while fetching Payment",
  failure: "Unable to retrieve payment. Please try again.",
  watches: [...books, "party"],
} as const;

function readPayments(filter: PaymentFilter, { getState }: ActionTools): Promise<LightPayment[]> {
  // The rows arrive packed, page by page, and are unpacked here. The second callback calls
  // getState() afresh, so it gives the list's request id of that moment and not the one from the
  // start. `paymentList` is declared further down, which works because it is touched only when the
  // callback runs.
  return readInChunks(
    async (page) => unpackRows(await dataOf(api.getPaymentRows({ ...filter, page }))),
    () => paymentList.select(getState()).requestId,
  );
}

export const paymentList = querySlice("payment", "payment/getPayment", readPayments, readOptions);

export const paymentMetrics = querySlice(
  "paymentMetrics",
  "paymentMetrics/fetch",
  async (filter: PaymentFilter) => {
    const metrics = await dataOf(api.getMetrics({ scope: "payment", ...filter }));
    // The check narrows the answer to the payment kind of metrics; an answer for another scope
    // gives undefined.
    return metrics.scope === "payment" ? metrics : undefined;
  },
  { watches: books },
);

/** The payment whose details are open, or that is being edited; null once it is deleted. */
export const shownPayment = querySlice(
  "paymentEntity",
  "paymentEntity/fetch",
  async (id: number) => (await dataOf(api.getPayment({ id })))[0] ?? null,
  readOptions,
);

/** A party's open vouchers, after those with the given ids, which an edited payment has settled. */
export const openVouchers = querySlice(
  "partyPayments",
  "paymentEntity/fetchsalesbyParty",
  (request: { party_id: number; payment_type: PaymentType; ids: number[] }) => dataOf(api.fetchSalesByParty(request)),
  { logAs: "Error while fetching Sales by Party", watches: books },
);

export const getPaymentNumber = asyncAction(
  "paymentEntity/getPaymentNumber",
  (resource: PaymentType) => dataOf(api.getDocNumber({ resource })),
  { logAs: "Error while fetching Payment Number" },
);

/**
 * Both stamps come from one call, so that a new payment can reuse them for its creation.
 */
const changeStamps = (state: RootState) => ({ updated_by: toNumber(selectUserId(state)), updated_at: nowTimestamp() });

export const createPaymentParty = asyncAction(
  "payment/createPaymentParty",
  async (fields: PaymentFields, { getState }) => {
    const stamps = changeStamps(getState());
    // The stamps are spread after the fields and replace any of the same name. The creation time
    // equals the update time because it is copied, not read from the clock again.
    const record = { ...fields, ...stamps, created_by: stamps.updated_by, created_at: stamps.updated_at };
    await savedData(api.createPaymentParty(record), "Unable to create payment");
  },
  { logAs: "Error while creating Payment", changes: books },
);

/**
 * Nothing is read back or merged here: the caller hands over the complete payment together with
 * its id.
 */
export const updatePayment = asyncAction(
  "payment/updatePayment",
  (fields: PaymentFields & { id: number }, { getState }) =>
    savedData(api.editPayment({ ...fields, ...changeStamps(getState()) }), "Unable to update payment"),
  { logAs: "Error while updating Payment", changes: books },
);

/**
 * The answer is dropped, but it is still awaited, so that a failed delete rejects the action
 * instead of passing unnoticed.
 */
export const deletePayment = asyncAction(
  "payment/deletePayment",
  async (id: number) => void (await savedData(api.deletePayment(id), "Unable to delete payment")),
  { logAs: "Error while deleting Payment", changes: books },
);

/**
 * This one goes through the server client instead of the bridge. An answer without data counts as
 * an empty history.
 */
export const editPaymentHistory = querySlice(
  "editPaymentHistory",
  "editPaymentHistory/partyPayments",
  async (id: number, { server }) =>
    (await server.get<{ data?: EditHistoryEntry[] }>(`payment/edit-payment-history/${id}`)).data ?? [],
  { watches: ["payment"] },
);
