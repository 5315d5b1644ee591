import type { Reservation } from "#shared/records/bookings.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import type { VoucherViewRecord } from "#ui/invoices/index.ts";

/** The booking behind an invoice or a credit note. Only the server knows it. */
export const voucherReservation = querySlice(
  "voucherReservation",
  "reservation/fetchOfVoucher",
  async (voucher_id: number, { server }) => {
    const { reservations } = await server.get<{ reservations: Reservation[] }>("reservation", {
      params: { voucher_id },
    });
    // Another server may answer every reservation, and name the invoice only in its own record.
    const isOf = ({ voucher_id: invoiceId, voucher, credit_note_id }: Reservation) =>
      [invoiceId, voucher?.id, credit_note_id].includes(voucher_id);
    return reservations.find(isOf) ?? null;
  },
  { logAs: "Error while fetching Reservations", watches: [] },
);

/** Adds what a booking's documents print besides the voucher: the booked day, and the plan that made it free. */
export function withReservation(
  voucher: VoucherViewRecord,
  reservation: Reservation | null | undefined,
): VoucherViewRecord {
  if (!reservation) return voucher;
  return {
    ...voucher,
    // With its time, the day would be taken for a UTC stamp.
    reservation_date: reservation.reservation_time.slice(0, 10),
    is_slot_membership_discounted: reservation.is_slot_membership_discounted,
    membershipPlanName: reservation.membership_plan_name,
  };
}
