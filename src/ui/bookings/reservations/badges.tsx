/*
 * Turns the state of a reservation into a coloured badge, either its plain status or how far it
 * has been paid. The payment badge falls back on the status badge for a cancelled reservation.
 */
import { Badge } from "@mantine/core";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import type { ReservationRow } from "#shared/records/bookings.ts";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { translate } from "#ui/i18n/index.ts";
import { isLive } from "./rows.ts";

const looks = {
  booked: { label: "Booked", color: "green" },
  cancelled: { label: "Cancelled", color: "red" },
  partially_paid: { label: "Partially Paid", color: "orange" },
};

export function StatusBadge({ status, inEnglish }: Pick<ReservationRow, "status"> & { inEnglish?: boolean }) {
  // A status without an entry shows its own text in gray, so an unknown value from the server does
  // not break the screen.
  const { label, color } = looks[status] ?? { label: status, color: "gray" };
  return <Badge color={color}>{inEnglish ? label : translate(label)}</Badge>;
}

/** How far a live reservation is paid. */
export function PaymentBadge({ reservation }: { reservation: ReservationRow }) {
  // Checked first, so a cancelled reservation reads as cancelled no matter how much was paid.
  if (!isLive(reservation)) return <StatusBadge status={reservation.status} />;
  return <PaymentStatusBadge status={paymentStatus(reservation.grand_total, reservation.paid_amount)} />;
}
