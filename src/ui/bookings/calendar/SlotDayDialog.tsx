/*
 * Shows the reservations of one slot on one day in a table, with the seat totals above it where
 * they mean something. The figures come ready-made in the slot day record; what is added here is
 * the name of a party that arrived as an id alone. The columns depend on whether the slot is over
 * and whether it counts persons or seats. Rows and columns are memoised before they go to the
 * table.
 */
import { Anchor, Group, Paper, SimpleGrid, Stack, Text } from "@mantine/core";
import { useMemo } from "react";
import { Link } from "react-router";
import type { ReservationRow } from "#shared/records/bookings.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { moneyColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { partyChoices } from "#ui/parties/index.ts";
import { StatusBadge } from "../reservations/badges.tsx";
import { customerOf, invoicePath, isLive } from "../reservations/rows.ts";
import { slotTimesText } from "../slots/times.ts";
import type { SlotDay } from "./slotDay.ts";

/**
 * Each || passes over 0 and null. A row with 4 persons gives 4, and one with no persons but 3
 * seats gives 3. With neither, a live reservation holds the whole block, and one that is not live
 * gives 0.
 */
const placesText = (row: ReservationRow) =>
  row.reserved_persons || row.seats_reserved || (isLive(row) ? translate("Whole Block") : 0);

const columnsFor = (isOver: boolean, countsPersons: boolean) => [
  textColumn<ReservationRow>("Reservation No", (row) => row.reservation_number, {
    // Replaces only what is drawn, with a link to the invoice; the plain number above remains the
    // column's value.
    cell: (row) => (
      <Anchor component={Link} to={invoicePath(row)} c={isOver ? "red.8" : undefined} fw={600}>
        {row.reservation_number}
      </Anchor>
    ),
  }),
  nameColumn<ReservationRow>("Party / Guest", customerOf),
  countsPersons ? textColumn("Persons", placesText) : textColumn("Seats", placesText),
  moneyColumn<ReservationRow>("Price", (row) => row.paid_amount),
  textColumn<ReservationRow>("Status", (row) => row.status, { cell: (row) => <StatusBadge status={row.status} /> }),
];

/** Another server may send a party's id alone. */
function useNamedParties(reservations: readonly ReservationRow[]): ReservationRow[] {
  // A row with a party is named, and so is a guest's row, which has neither party nor reserved_by.
  // Only an id without its party makes this false.
  const isNamed = ({ party, reserved_by }: ReservationRow) => Boolean(party ?? !reserved_by);
  // The party list is requested only if at least one row needs it.
  const parties = useQuery(partyChoices, reservations.every(isNamed) ? skip : undefined).data;
  return useMemo(() => {
    // Gives null while the parties are loading or when the id is unknown, so the row can be drawn
    // at once and gain its name later.
    const partyOf = (id: number | null) => parties?.find((party) => party.id === id) ?? null;
    return reservations.map((row) => ({ ...row, party: row.party ?? partyOf(row.reserved_by) }));
  }, [reservations, parties]);
}

/** The reservations of one slot on one day. */
export function SlotDayDialog({ slotDay, onClose }: { slotDay: SlotDay; onClose(): void }) {
  const { slot, reservations, booked, available, isOver, countsPersons } = slotDay;
  const columns = useMemo(() => columnsFor(isOver, countsPersons), [isOver, countsPersons]);
  const table = useTable(useNamedParties(reservations), columns);
  // Seat totals would mislead where a single reservation takes the slot, so they are hidden when
  // persons are counted or a live row has no seats. A row that is no longer live does not hide
  // them.
  const isTakenWhole = countsPersons || reservations.some((row) => isLive(row) && !row.seats_reserved);
  return (
    <Dialog title="Reservation Slot Details" size={720} onClose={onClose}>
      <Stack gap="sm">
        <Group gap="xl">
          <Text>
            {translate("Block:")} <b>{slot.block.name}</b>
          </Text>
          <Text>
            {translate("Slot Time:")} <b>{slotTimesText(slot, { padHour: false })}</b>
          </Text>
        </Group>
        {!isTakenWhole && (
          <Paper withBorder p="sm">
            <SimpleGrid cols={3}>
              <Detail label="Total">{slot.capacity}</Detail>
              <Detail label="Booked">{booked}</Detail>
              <Detail label="Available">{available}</Detail>
            </SimpleGrid>
          </Paper>
        )}
        <DataTable label="Reservations" table={table} />
      </Stack>
    </Dialog>
  );
}
