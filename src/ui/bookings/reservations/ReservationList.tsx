/*
 * Shows all reservations in a table that can be filtered and sorted, with buttons to reload the
 * data and to reset the filters. The query supplies the rows, newest first, and the column
 * definitions derive text and sort values from them through the shared row helpers. A click on a
 * row leads to the invoice of that reservation.
 */
import { Group } from "@mantine/core";
import { useNavigate } from "react-router";
import { spanOf } from "#shared/bookings/schedule.ts";
import type { ReservationRow } from "#shared/records/bookings.ts";
import { formatDate } from "#shared/time/dates.ts";
import { RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import {
  byDay,
  byText,
  dateTimeColumn,
  moneyColumn,
  nameColumn,
  numberColumn,
  textColumn,
} from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { StatusBadge } from "./badges.tsx";
import { customerOf, dayOf, heldSlotsOf, invoicePath, reservationSlotTimesText } from "./rows.ts";
import { reservations } from "./store.ts";

/**
 * Takes the first figure that is not zero or missing. With reserved_persons 0 and seats_reserved 2
 * it gives 2; if both are 0, a reservation of three slots gives 3.
 */
const placesOf = (row: ReservationRow) => row.reserved_persons || row.seats_reserved || row.reservation_slots.length;

/**
 * Serves as the sort key of the booked slots, whose text could not be relied on for order. A
 * reservation that holds slots from 09:00 and 07:00 sorts by the earlier one. Without any slot the
 * result is Infinity, which is above every real start.
 */
const firstStart = (row: ReservationRow) => Math.min(...heldSlotsOf(row).map((slot) => spanOf(slot).start));

const statuses = [
  { value: "booked", label: "Booked" },
  { value: "cancelled", label: "Cancelled" },
];

/**
 * Defined outside the component so that the array stays the same on every render. The booking date
 * keeps the plain day as its value and formats it only in the cell; the booked slots likewise show
 * text but sort by their first start.
 */
const columns = [
  textColumn<ReservationRow>("Reservation Number", (row) => row.reservation_number, { ...byText, width: 110 }),
  nameColumn<ReservationRow>("Party / Guest Name", customerOf, byText),
  textColumn<ReservationRow>("Booking Date", dayOf, { ...byDay, width: 125, cell: (row) => formatDate(dayOf(row)) }),
  numberColumn<ReservationRow>("Seats Reserved", placesOf, { filter: { kind: "select" }, width: 90 }),
  moneyColumn<ReservationRow>("Amount", (row) => row.paid_amount, { ...byText, width: 105 }),
  textColumn<ReservationRow>("Status", (row) => row.status, {
    filter: { kind: "select", options: statuses },
    width: 105,
    // The badge handles statuses beyond the two offered in the filter.
    cell: (row) => <StatusBadge status={row.status} />,
  }),
  textColumn<ReservationRow>("Booked Slot", reservationSlotTimesText, { ...byText, width: 165, sortKey: firstStart }),
  dateTimeColumn<ReservationRow>("Created At", (row) => row.created_at, { ...byDay, width: 170 }),
];

export function ReservationList() {
  const navigate = useNavigate();
  // An empty filter names no slot, so reservations of all slots are returned.
  const query = useQuery(reservations, {});
  const table = useTable(query.data, columns);
  return (
    <>
      <Group gap="sm">
        <RefreshButton onClick={query.refresh} />
        <ResetButton onClick={table.resetFilters} />
      </Group>
      <DataTable
        label="Reservations"
        table={table}
        query={query}
        empty="No reservations found. Please create new reservation."
        onRowClick={(row) => navigate(invoicePath(row))}
        fill
      />
    </>
  );
}
