/*
 * Defines the payment queries that the screens read from the store. The list comes in pages of
 * packed rows that are unpacked one page at a time, the others in a single call. Each query names
 * the kinds of records it watches.
 */
import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import type { LightPayment } from "#shared/records/index.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import type { EditHistoryEntry } from "#ui/core/kit/history/changes.ts";
import type { ActionTools } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { readInChunks } from "#ui/core/store/readInChunks.ts";
import { readPayment } from "#ui/parties/index.ts";

export type PaymentFilter = PeriodBounds & { type: PaymentType };

const books = ["payment", "voucher"] as const;

/**
 * Shared by the list and the single payment, which both watch parties besides the books. The open
 * vouchers watch the books alone.
 */
const readOptions = {
  logAs: "Error while fetching Payment",
  failure: "Unable to retrieve payment. Please try again.",
  watches: [...books, "party"],
} as const;

/**
 * The second function reads the list's current request id anew at each call, not once at the
 * start. It may name paymentList, which is declared further down, because it runs only after the
 * module has loaded. The written-out return type keeps the two declarations from being inferred
 * from each other.
 */
function readPayments(filter: PaymentFilter, { getState }: ActionTools): Promise<LightPayment[]> {
  return readInChunks(
    async (page) => unpackRows(await dataOf(api.getPaymentRows({ ...filter, page }))),
    () => paymentList.select(getState()).requestId,
  );
}

export const paymentList = querySlice("payment", "payment/getPayment", readPayments, readOptions);

/** The payment whose details are open, or that is being edited; null once it is deleted. */
export const shownPayment = querySlice(
  "paymentEntity",
  "paymentEntity/fetch",
  async (id: number) => (await readPayment(id)) ?? null,
  readOptions,
);

/** A party's open vouchers, after those with the given ids, which an edited payment has settled. */
export const openVouchers = querySlice(
  "partyPayments",
  "paymentEntity/fetchsalesbyParty",
  (request: { party_id: number; payment_type: PaymentType; ids: number[] }) => dataOf(api.fetchSalesByParty(request)),
  { logAs: "Error while fetching Sales by Party", watches: books },
);

/**
 * An answer without data counts as an empty history. A failed request is not caught here, so it
 * rejects and is left to the slice.
 */
export const editPaymentHistory = querySlice(
  "editPaymentHistory",
  "editPaymentHistory/partyPayments",
  async (id: number, { server }) =>
    (await server.get<{ data?: EditHistoryEntry[] }>(`payment/edit-payment-history/${id}`)).data ?? [],
  { watches: ["payment"] },
);
