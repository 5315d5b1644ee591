/*
 * Fits a reservation to the payments dialog shared with vouchers. It passes the voucher as the
 * bill and the balance still due, and `pay` records what the dialog hands back as a payment of the
 * reservation.
 */
import type { Reservation } from "#shared/records/bookings.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { type NewPayment, PaymentsDialog } from "#ui/vouchers/index.ts";
import { isLive } from "../reservations/rows.ts";
import { addReservationPayment } from "../reservations/store.ts";

interface ReservationPaymentDialogProps {
  reservation: Reservation;
  /** Reads the reservation again. */
  reload(): Promise<unknown>;
  onClose(): void;
}

/** What is paid of a reservation. It takes the balance of one that is live. */
export function ReservationPaymentDialog({ reservation, reload, onClose }: ReservationPaymentDialogProps) {
  const dispatch = useAppDispatch();
  const { id, voucher_id, reservation_number, grand_total, paid_amount } = reservation;

  // Reads the reservation again after success and failure alike, but announces and closes only
  // after success.
  async function pay({ amount, mode }: NewPayment) {
    if (amount <= 0) throw new Error("Please enter a valid amount");
    await dispatch(addReservationPayment({ reservation_id: id, paid_amount: amount, payment_mode: mode }))
      .unwrap()
      .finally(reload);
    notify.success("Reservation Payment Successful");
    onClose();
  }

  // The bill carries the voucher's id in place of the reservation's own, while `pay` keeps using
  // the latter. The balance is 0 for a reservation that is not live or is overpaid, and
  // `wholeOnly` asks for it undivided.
  return (
    <PaymentsDialog
      title={`${translate("Reservation")} ${reservation_number}`}
      bill={{ ...reservation, id: voucher_id }}
      partyId={reservation.party?.id}
      paidBy="payment_in"
      balance={isLive(reservation) ? Math.max(subtractMoney(grand_total, paid_amount), 0) : 0}
      wholeOnly
      onAdd={pay}
      onClose={onClose}
    />
  );
}
