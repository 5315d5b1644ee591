/*
 * Lists the slots of one block, earliest start first, with buttons to create, edit and delete
 * them. The rows come from the block prop and not from a query, so the list changes when the
 * caller passes a new block. The slot dialog gets this block as its only choice, which fixes the
 * Block field.
 */
import { Group } from "@mantine/core";
import { useMemo } from "react";
import { spanOf } from "#shared/bookings/schedule.ts";
import type { Block, BlockSlot } from "#shared/records/bookings.ts";
import { CreateButton } from "#ui/core/kit/buttons.tsx";
import { actionsColumn, dateTimeColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { RowActions } from "../RowActions.tsx";
import { openSlotDialog } from "./SlotDialog.tsx";
import { deleteSlot } from "./store.ts";
import { slotTimesText } from "./times.ts";

const lock = { message: "Slots with reservations cannot be edited/deleted" };

/**
 * The time column has the start from spanOf as its value, so sorting follows the start and not the
 * text in the cell.
 */
const columnsFor = (block: Block) => [
  textColumn<BlockSlot>("Time", (slot) => spanOf(slot).start, { cell: (slot) => slotTimesText(slot) }),
  numberColumn<BlockSlot>("Capacity", (slot) => slot.capacity),
  dateTimeColumn<BlockSlot>("Created At", (slot) => slot.created_at),
  actionsColumn<BlockSlot>(
    (slot) => (
      <RowActions
        lock={slot.has_reservations ? lock : undefined}
        onEdit={() => openSlotDialog({ slot, blocks: [block] })}
        action={() => deleteSlot(slot.id)}
        message="Slot deleted successfully"
      />
    ),
    "Actions",
  ),
];

export function SlotsTab({ block }: { block: Block }) {
  // The edit button in these columns holds the block that they were built with, so they must be
  // rebuilt when the block changes.
  const columns = useMemo(() => columnsFor(block), [block]);
  const table = useTable(block.block_slots, columns, { header: "Time", descending: false });
  return (
    <>
      <Group justify="flex-end">
        <CreateButton label="Create Slot" onClick={() => openSlotDialog({ blocks: [block] })} />
      </Group>
      <DataTable label="Slots" table={table} empty="No slots found for this block." pageSize={30} fill />
    </>
  );
}
