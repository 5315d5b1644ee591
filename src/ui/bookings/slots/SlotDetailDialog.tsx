/*
 * Shows one slot of a block: its times and capacity, the seats still available today and a table
 * of its reservations. One reservations query feeds the table, the available count and the choice
 * of buttons. Edit and Delete appear only when that query has answered with an empty list, so a
 * slot with reservations can only be looked at here.
 */
import { SimpleGrid, Stack, Text } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import type { Block, ReservationRow, SlotRow } from "#shared/records/bookings.ts";
import { formatDate, today } from "#shared/time/dates.ts";
import { DeleteButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { HeadedDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { PaymentBadge } from "../reservations/badges.tsx";
import { dayOf, isLive, seatsTaken } from "../reservations/rows.ts";
import { reservations } from "../reservations/store.ts";
import { openSlotDialog } from "./SlotDialog.tsx";
import { deleteSlot } from "./store.ts";
import { slotTimesText } from "./times.ts";

/**
 * The date and the status draw a cell of their own beside the column's plain value. For a
 * reservation that is not live the status value is an empty string, so no payment status is worked
 * out for it, while the badge still gets the whole row.
 */
const columns = [
  textColumn<ReservationRow>("Date", dayOf, { cell: (row) => formatDate(dayOf(row), "DD-MM-YYYY") }),
  textColumn<ReservationRow>("Res No", (row) => row.reservation_number),
  moneyColumn<ReservationRow>("Amount", (row) => row.grand_total),
  textColumn<ReservationRow>("Status", (row) => (isLive(row) ? paymentStatus(row.grand_total, row.paid_amount) : ""), {
    cell: (row) => <PaymentBadge reservation={row} />,
  }),
];

export function SlotDetailDialog({ slot, block, onClose }: { slot: SlotRow; block: Block; onClose(): void }) {
  const isStaff = useAppSelector(selectIsStaff);
  const query = useQuery(reservations, { slot_id: slot.id });
  const table = useTable(query.data, columns);
  // Counted from the block and not from the slot's capacity, which slotFields sets to 1 for a
  // block without seats. Available Seats subtracts only what today's reservations take: 20 seats
  // with 3 taken today show 17, whatever is reserved for tomorrow.
  const seats = block.block_seats.length;

  function edit() {
    // This dialog goes first, so the edit dialog does not open on top of it.
    onClose();
    void openSlotDialog({ slot, blocks: [block] });
  }

  // While there is no data the comparison is undefined === 0, which is false, so no button shows
  // before it is known that the slot has no reservations.
  const actions = query.data?.length === 0 && (
    <>
      <ToolButton label="Edit" icon={IconPencil} onClick={edit} />
      {!isStaff && (
        <DeleteButton
          named
          action={() => deleteSlot(slot.id)}
          message="Slot Deleted Successfully"
          onDeleted={onClose}
        />
      )}
    </>
  );
  return (
    <HeadedDialog title={block.name} actions={actions} size={720} onClose={onClose}>
      <Stack gap="sm" h={480}>
        <SimpleGrid cols={4}>
          <Detail label="Slot Time">{slotTimesText(slot)}</Detail>
          <Detail label="Capacity">{slot.capacity}</Detail>
          <Detail label="Block Seats">{seats}</Detail>
          <Detail label="Available Seats">
            {query.data && seats - seatsTaken(query.data.filter((row) => dayOf(row) === today()))}
          </Detail>
        </SimpleGrid>
        <Text fw={600}>{translate("Reservations")}</Text>
        <DataTable label="Reservations" table={table} query={query} fill />
      </Stack>
    </HeadedDialog>
  );
}
