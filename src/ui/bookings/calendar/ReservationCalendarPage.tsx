/*
 * Puts the reservation calendar into the common bookings page under its own title.
 */
import { BookingsPage } from "../BookingsPage.tsx";
import { ReservationCalendar } from "./ReservationCalendar.tsx";

export default function ReservationCalendarPage() {
  return (
    <BookingsPage title="Reservations">
      <ReservationCalendar />
    </BookingsPage>
  );
}
