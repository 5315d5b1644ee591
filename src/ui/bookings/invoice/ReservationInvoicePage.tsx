/*
 * Shows one reservation's invoice, with its ticket, payments, cancellation and PDF buttons. The
 * page reads the reservation by the id in its route and hands it to `ShownReservation` together
 * with the query's refresh. Cancelling and paying both call that refresh, so the badge, buttons
 * and preview follow from the reservation as read again, not from local changes.
 */
import { Group } from "@mantine/core";
import { IconCalendarX, IconCash, IconTicket } from "@tabler/icons-react";
import { useState } from "react";
import { useNavigate, useParams } from "react-router";
import type { Reservation } from "#shared/records/bookings.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { InvoicePreview, PdfButtons } from "#ui/invoices/index.ts";
import { useFreshSettings, withReservation } from "#ui/vouchers/index.ts";
import { BookingsPage } from "../BookingsPage.tsx";
import { PaymentBadge } from "../reservations/badges.tsx";
import { isLive } from "../reservations/rows.ts";
import { cancelReservation, reservationInvoice } from "../reservations/store.ts";
import { ReservationPaymentDialog } from "./ReservationPaymentDialog.tsx";
import { TicketDialog } from "./TicketDialog.tsx";

const confirmCancellation = () =>
  confirm({
    title: "Cancel Reservation",
    message: "Are you sure you want to cancel this reservation?",
    confirmLabel: "Yes, Cancel",
    cancelLabel: "No, Keep",
    danger: true,
  });

/**
 * Gives the voucher in the shape that the preview and the PDF buttons take: its lines and address
 * are put under `items` and `address`, and the reservation is joined to it. Without a voucher the
 * result is empty, and the page then shows "No data found." and no PDF buttons.
 */
function printedInvoice(reservation: Reservation) {
  const { voucher } = reservation;
  return (
    voucher &&
    withReservation({ ...voucher, items: voucher.voucher_items, address: voucher.voucher_address }, reservation)
  );
}

function ShownReservation({ reservation, reload }: { reservation: Reservation; reload(): Promise<unknown> }) {
  const dispatch = useAppDispatch();
  const settings = useSettings();
  // One state for both dialogs, so at most one is open; undefined means none.
  const [dialog, setDialog] = useState<"ticket" | "payments">();
  const voucher = printedInvoice(reservation);
  const close = () => setDialog(undefined);

  // Nothing is sent unless the user confirms. The reservation is read again even if the
  // cancellation fails, since it may have changed elsewhere; the error then skips both notices.
  async function cancel() {
    if (!(await confirmCancellation())) return;
    await dispatch(cancelReservation(reservation.id)).unwrap().finally(reload);
    notify.success("Reservation Cancelled");
    // This is the reservation as it was when the button was clicked, so the reload above does not
    // alter the amount tested. The advice on refunds is left out when nothing was paid.
    if (reservation.paid_amount > 0)
      notify.info(
        "Enter a refund as a payment on the credit note. Do the same if the booking moves, or if the caller never paid: else the money counts twice.",
        { duration: 15_000 },
      );
  }

  return (
    <>
      <Group gap="sm">
        <ToolButton label="Ticket View" primary icon={IconTicket} onClick={() => setDialog("ticket")} />
        <ToolButton label="Payments" icon={IconCash} onClick={() => setDialog("payments")} />
        {isLive(reservation) && <ToolButton label="cancelBooking" color="red" icon={IconCalendarX} onClick={cancel} />}
        {voucher && <PdfButtons voucher={voucher} settings={settings} />}
      </Group>
      <Group flex={1} mih={0} align="stretch" wrap="nowrap">
        {voucher ? <InvoicePreview voucher={voucher} settings={settings} /> : <EmptyState message="No data found." />}
      </Group>
      {dialog === "ticket" && <TicketDialog reservation={reservation} onClose={close} />}
      {dialog === "payments" && <ReservationPaymentDialog reservation={reservation} reload={reload} onClose={close} />}
    </>
  );
}

/**
 * The title gains the reservation number, and the payment badge appears, once the data is there.
 * The reservation's id serves as the key of `ShownReservation`, so moving to another reservation
 * closes a dialog left open.
 */
export default function ReservationInvoicePage() {
  const navigate = useNavigate();
  useFreshSettings();
  // Route parameters are strings, whereas the query takes a number.
  const query = useQuery(reservationInvoice, Number(useParams().id));
  const { data } = query;
  return (
    <BookingsPage
      title={`${translate("Reservation Invoice")}${data ? ` : ${data.reservation_number}` : ""}`}
      beside={data && <PaymentBadge reservation={data} />}
      onBack={() => navigate("/reservation/index")}
    >
      <Loaded query={query}>
        {(reservation) => <ShownReservation key={reservation.id} reservation={reservation} reload={query.refresh} />}
      </Loaded>
    </BookingsPage>
  );
}
