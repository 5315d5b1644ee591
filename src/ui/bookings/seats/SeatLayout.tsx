/*
 * Loads a block's seats and shows them as a plain grid under their count, or offers to add seats
 * when there are none. Adding and editing both open the seat grid dialog, and deleting removes the
 * whole grid; staff users do not get the delete button. The grid and the count come from the
 * blockSeats query, while the dialog and the reservation check read the block prop.
 */
import { Group, Text } from "@mantine/core";
import { IconArmchair, IconPencil, IconTrash } from "@tabler/icons-react";
import type { Block } from "#shared/records/bookings.ts";
import { CreateButton, IconButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { requireNoReservations } from "./grid.ts";
import { SeatGrid } from "./SeatGrid.tsx";
import { openSeatGridDialog } from "./SeatGridDialog.tsx";
import { blockSeats, deleteBlockSeats } from "./store.ts";

/** The seats of a block that has them, with the buttons that change the whole grid. */
export function SeatLayout({ block }: { block: Block }) {
  const dispatch = useAppDispatch();
  const isStaff = useAppSelector(selectIsStaff);
  const query = useQuery(blockSeats, block.id);

  function edit() {
    // Throws before the dialog opens, so nobody fills in a grid that the block cannot take.
    requireNoReservations(block);
    return openSeatGridDialog(block);
  }

  async function remove() {
    // Comes before the question, so the user is not asked to confirm a deletion that is then
    // refused.
    requireNoReservations(block);
    if (!(await confirmDelete())) return;
    // A failed deletion throws here and skips the notice. The action names setupKinds as changed,
    // which blockSeats watches.
    await dispatch(deleteBlockSeats(block.id)).unwrap();
    notify.success("Seat deleted successfully");
  }

  return (
    <Loaded query={query}>
      {(seats) => (
        <>
          <Group gap={2}>
            <Text fw={600} mr="sm">{`${translate("Seats")}: ${seats.length}`}</Text>
            {seats.length > 0 && <IconButton label="Edit" icon={IconPencil} onClick={edit} />}
            {seats.length > 0 && !isStaff && (
              <IconButton label="Delete" icon={IconTrash} color="red" onClick={remove} />
            )}
          </Group>
          {seats.length > 0 ? (
            <SeatGrid seats={seats} />
          ) : (
            <EmptyState icon={IconArmchair} message="No Block Seats">
              <CreateButton label="Add Seats" onClick={edit} />
            </EmptyState>
          )}
        </>
      )}
    </Loaded>
  );
}
