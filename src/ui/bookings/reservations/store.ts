/*
 * Reads reservations, their invoices, taken seats and a party's membership, and creates, cancels
 * and pays for reservations. All of this goes to the server except the membership, which is asked
 * for through the app's bridge. Most queries watch the booking kinds, so they reload when vouchers
 * or payments change. Creating is the one action that retries, because the server may not yet know
 * a party or membership made just before.
 */
import {
  NOT_PUSHED_YET,
  type Reservation,
  type ReservationRequest,
  type ReservationRow,
} from "#shared/records/bookings.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { withLists } from "#ui/core/server/answers.ts";
import { ServerError } from "#ui/core/server/apiRequest.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { bookingKinds } from "../requests.ts";
import { holdsSlot } from "./rows.ts";

type Answer = { reservation: Reservation };

/** Light rows: all of them, or those of one slot, which another server may not pick out. */
export async function readReservations(server: ServerClient, filter: { slot_id?: number } = {}) {
  // The slot is sent along so that a server which heeds the filter can answer with less; the
  // result is still filtered below.
  const answer = await server.get<{ reservations: ReservationRow[] }>("reservation", {
    params: { ...filter, light: 1 },
  });
  // Must come before the filter, since holdsSlot searches reservation_slots and would throw on a
  // row that lacks the list.
  const rows = answer.reservations.map((row) => withLists(row, "reservation_slots"));
  const { slot_id } = filter;
  // Tests for undefined, so that any given id filters, whatever its value.
  return slot_id === undefined ? rows : rows.filter((row) => holdsSlot(row, slot_id));
}

/** Newest first. */
export const reservations = querySlice(
  "reservations",
  "reservation/fetchRerservations",
  async (filter: { slot_id?: number }, { server }) =>
    (await readReservations(server, filter)).sort((a, b) => b.id - a.id),
  {
    logAs: "Error while fetching Reservations",
    failure: "Error while fetching reservations. Please try again later",
    watches: bookingKinds,
  },
);

export const reservationInvoice = querySlice(
  "reservationInvoice",
  "reservationInvoiceSlice/fetchreservation",
  async (id: number, { server }) => {
    const { reservation } = await server.get<Answer>(`reservation/invoice/${id}`);
    // Ensures both lists are there, so that the invoice can loop over them even if the server left
    // one out.
    return withLists(reservation, "reservation_slots", "slot_seat_reservation");
  },
  { logAs: "Error while fetching reservation invoice", watches: bookingKinds },
);

/** The ids of the seats that are taken in a slot on a day. */
export const reservedSeats = querySlice(
  "reservedSlotSeats",
  "reservation/getSlots",
  async (slotOnDay: { slot_id: number; reservation_time: string }, { server }) =>
    (await server.post<{ seats: number[] }>("/reservation/slot-reserved-seats", slotOnDay)).seats,
  { logAs: "Error while getting reserved seats", watches: bookingKinds },
);

/** The membership by which a party books free on a day, or null. */
export const partyMembership = querySlice(
  "partyMembership",
  "reservation/fetchMembership",
  (booked: { partyId: number; day: string | null }) => dataOf(api.getActiveMembership(booked)),
  { watches: ["subscription"] },
);

/** A party or membership that was made a moment ago reaches the server within these pauses. */
const RETRY_PAUSES_MS = [200, 400, 800, 1600];

export const createReservation = asyncAction(
  "block/createReservation",
  async (request: ReservationRequest, { server }) => {
    // Checked once, ahead of the first attempt and not before each retry.
    await requireOnline();
    const send = async () => (await server.create<Answer>("/reservation/party", request)).reservation;
    // Each pass sends first and pauses only after a failure. With the four pauses and the send
    // after the loop there are at most five attempts, and the waits add up to 3000 ms.
    for (const pause of RETRY_PAUSES_MS) {
      try {
        // The await is needed here: returning the bare promise would let its rejection bypass the
        // catch, and nothing would be retried.
        return await send();
      } catch (error) {
        // Only the answer that a record has not been pushed yet can be cured by waiting. Any other
        // error ends the loop at once and reaches the caller.
        if (!(error instanceof ServerError && error.code === NOT_PUSHED_YET)) throw error;
        // A push that has failed once is not tried again for a while by itself.
        if (pause === RETRY_PAUSES_MS[0]) void api.forceSyncPendingItems();
        // The sync started above is not awaited; it runs on during this pause and the later ones.
        await new Promise((resolve) => setTimeout(resolve, pause));
      }
    }
    // The last attempt stands outside the try, so its error goes to the caller even if the record
    // has still not arrived.
    return send();
  },
  { logAs: "Error while creating Reservation", changes: bookingKinds },
);

export const cancelReservation = asyncAction(
  "reservation/cancel",
  async (id: number, { server }) => {
    // Awaited before the delete, so a rejection leaves the reservation untouched.
    await requireOnline();
    await server.delete(`/reservation/cancel/${id}`);
  },
  { logAs: "Error while cancelling reservation" },
);

export const addReservationPayment = asyncAction(
  "reservationInvoiceSlice/addReservationPayment",
  async (payment: { reservation_id: number; paid_amount: number; payment_mode: PaymentMode }, { server }) => {
    // If this rejects, the payment is not sent at all, and the action fails in place of reporting
    // success.
    await requireOnline();
    await server.create("reservation/payment/", payment);
  },
  { logAs: "Error while adding reservation payment" },
);
