/*
 * Shows one block, chosen by the id in the route and looked up in the list that the blocks query
 * holds. The page component finds the block and passes it on with the whole list, because the edit
 * dialog opened from here has to compare names with the other blocks. Which details appear depends
 * on the seat type: a seat count and grid size, or a block price and a per person cost. The back
 * button and a finished delete both lead to the block list.
 */
import { Group } from "@mantine/core";
import { IconClockPlus, IconPencil } from "@tabler/icons-react";
import { useNavigate, useParams } from "react-router";
import { basePriceOf } from "#shared/bookings/pricing.ts";
import type { Block } from "#shared/records/bookings.ts";
import { DeleteButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { BookingsPage } from "../BookingsPage.tsx";
import { gridSizeOf } from "../seats/grid.ts";
import { SeatLayout } from "../seats/SeatLayout.tsx";
import { openGenerateSlotsDialog } from "../slots/GenerateSlotsDialog.tsx";
import { openBlockDialog } from "./BlockDialog.tsx";
import { seatTypes } from "./blockForm.ts";
import { blocks, deleteBlock } from "./store.ts";

/**
 * The dialogs opened here report back nothing that is used: their promises are dropped with void,
 * so fresh figures arrive through the block prop. Slots can be generated from here while the block
 * has none, and Delete is left out for staff.
 */
function BlockDetails({ block, all, onDeleted }: { block: Block; all: Block[]; onDeleted(): unknown }) {
  const isStaff = useAppSelector(selectIsStaff);
  const hasSeats = block.block_seat_type === "fixed_seats";
  // Worked out for both seat types, but shown only in the branch for fixed seats.
  const { rows, columns } = gridSizeOf(block.block_seats);
  // One element serves both branches under different labels, as basePriceOf takes the whole block
  // and not a named price field.
  const price = <PriceText price={basePriceOf(block)} />;
  return (
    <>
      <Group gap="sm" justify="flex-end">
        {block.block_slots.length === 0 && (
          <ToolButton label="Generate Slot" icon={IconClockPlus} onClick={() => void openGenerateSlotsDialog(block)} />
        )}
        <ToolButton label="Edit Block" icon={IconPencil} onClick={() => void openBlockDialog({ block, blocks: all })} />
        {!isStaff && (
          <DeleteButton
            named
            action={() => deleteBlock(block.id)}
            message="Block deleted successfully"
            onDeleted={onDeleted}
          />
        )}
      </Group>
      <DetailPanel title="Details">
        <Detail label="Block Name">{block.name}</Detail>
        <Detail label="Seat Type">{labelOf(seatTypes, block.block_seat_type)}</Detail>
        <Detail label="Description">{block.description}</Detail>
        {hasSeats ? (
          <>
            <Detail label="Seats">{block.block_seats.length}</Detail>
            <Detail label="Rows / Columns">{`${rows} × ${columns}`}</Detail>
            <Detail label="Amount Per Seat">{price}</Detail>
          </>
        ) : (
          <>
            <Detail label="Block Price">{price}</Detail>
            <Detail label="Per Person Cost">
              <PriceText price={block.per_person_cost} />
            </Detail>
          </>
        )}
      </DetailPanel>
      {hasSeats && <SeatLayout block={block} />}
    </>
  );
}

export default function BlockDetailPage() {
  const navigate = useNavigate();
  // A missing or non-numeric id becomes NaN, which equals no id, so the page ends at "No data
  // found."
  const id = Number(useParams().id);
  const query = useQuery(blocks);
  // Undefined while the list is loading too; the empty state is not drawn then, since it sits
  // inside the function given to Loaded.
  const block = query.data?.find((each) => each.id === id);
  const back = () => navigate("/block/index");
  return (
    <BookingsPage title="Blocks" onBack={back}>
      <Loaded query={query}>
        {(all) =>
          block ? <BlockDetails block={block} all={all} onDeleted={back} /> : <EmptyState message="No data found." />
        }
      </Loaded>
    </BookingsPage>
  );
}
