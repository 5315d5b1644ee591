/*
 * Lists the slots of all blocks in one table, newest first, and opens the details of a slot when
 * its row is clicked. Slots and blocks come from separate queries: the clicked id is looked up in
 * the first, and the slot's block_id in the second. The details show only when both are found.
 */
import { Group } from "@mantine/core";
import { useState } from "react";
import type { Slot } from "#shared/records/bookings.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";
import { CreateButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { byDay, byText, dateTimeColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { BookingsPage } from "../BookingsPage.tsx";
import { blocks } from "../blocks/store.ts";
import { SlotDetailDialog } from "./SlotDetailDialog.tsx";
import { openSlotDialog } from "./SlotDialog.tsx";
import { useSlots } from "./store.ts";

/**
 * The column's value stays the stored time and only the cell shows the 12-hour text, because as
 * text "01:00 PM" would sort before "09:00 AM".
 */
const timeColumn = (header: string, time: (slot: Slot) => string) =>
  textColumn(header, time, { cell: (slot) => to12HourTime(time(slot)), ...byText });

const columns = [
  textColumn<Slot>("Block", (slot) => slot.block.name, { filter: { kind: "select" } }),
  timeColumn("Start Time", (slot) => slot.start_time),
  timeColumn("End Time", (slot) => slot.end_time),
  dateTimeColumn<Slot>("Created At", (slot) => slot.created_at, byDay),
];

export default function SlotsPage() {
  const query = useSlots(null);
  const all = useQuery(blocks).data ?? [];
  const table = useTable(query.data, columns, { header: "Created At", descending: true });
  const [openId, setOpenId] = useState<number>();
  // State holds only the id, so an open dialog follows the query: new data gives it the new
  // record, and a slot that is gone from the list closes it.
  const slot = query.data?.find(({ id }) => id === openId);
  const block = all.find(({ id }) => id === slot?.block_id);
  // Blocks without seats are not offered for a new slot on this page. If a single block is left,
  // SlotDialog has it chosen already.
  const seated = all.filter(({ block_seats }) => block_seats.length > 0);

  return (
    <BookingsPage title="Slots" beside={<RefreshButton onClick={query.refresh} />}>
      <Group gap="sm">
        <ResetButton onClick={table.resetFilters} />
        <Group ml="auto">
          <CreateButton label="Create Slot" onClick={() => openSlotDialog({ blocks: seated })} />
        </Group>
      </Group>
      <DataTable
        label="Slots"
        table={table}
        query={query}
        empty="No slots found. Please create new slot."
        onRowClick={({ id }) => setOpenId(id)}
        fill
      />
      {slot && block && <SlotDetailDialog slot={slot} block={block} onClose={() => setOpenId(undefined)} />}
    </BookingsPage>
  );
}
