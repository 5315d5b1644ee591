/*
 * Lets the user pick seats for one slot on one day, against the seats already reserved there. The
 * draft keeps the chosen ids; this dialog reads them, leaves out what has been taken meanwhile and
 * sends each change back at once. Done therefore confirms nothing new, it just closes.
 */
import { Badge, Button, Group, Stack, Text } from "@mantine/core";
import type { Block, BlockSeat, SlotRow } from "#shared/records/bookings.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { EmptyState, FailedState, LoadingState } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { reservedSeats } from "../reservations/store.ts";
import { SeatGrid } from "../seats/SeatGrid.tsx";
import { SeatNumbers } from "../seats/SeatNumbers.tsx";
import { toggled } from "./draft.ts";

interface SeatPickerProps {
  block: Block;
  slot: SlotRow;
  day: string;
  seatIds: readonly number[];
  onChange(seatIds: number[]): void;
  onClose(): void;
}

export function SeatPickerDialog({
  block: { block_seats: seats },
  slot,
  day,
  seatIds,
  onChange,
  onClose,
}: SeatPickerProps) {
  const query = useQuery(reservedSeats, { slot_id: slot.id, reservation_time: day });
  // Empty until the query answers, so up to then no chosen seat is dropped.
  const taken = new Set(query.data);
  // Another desk may have taken a seat since it was chosen here.
  const chosen = seats.filter(({ id }) => seatIds.includes(id) && !taken.has(id));
  // These follow the order of the block's seats, not the order of clicking.
  const chosenIds = chosen.map(({ id }) => id);

  // Giving up a seat is allowed even at the limit, since the limit is tested just for seats not
  // yet chosen. With a capacity of 40 and 12 taken, 28 may be chosen and the 29th is refused.
  function onPick({ id }: BlockSeat) {
    if (taken.has(id)) notify.error("This seat is not available");
    else if (!chosenIds.includes(id) && chosen.length >= slot.capacity - taken.size)
      notify.error("Selected seats reached the limits");
    else onChange(toggled(chosenIds, id));
  }

  // Writes the ids once more, so that seats found taken leave the draft even if nothing was
  // clicked.
  function close() {
    onChange(chosenIds);
    onClose();
  }

  function body() {
    // Errors come before the missing data, or a failed first load would look like one still
    // running.
    if (query.error) return <FailedState message={query.error} onRetry={query.refresh} />;
    if (!query.data) return <LoadingState message="Featching Seats ..." />;
    if (seats.length === 0) return <EmptyState message="No Block Seats" />;
    // Chosen seats exclude taken ones, so the badges never count a seat twice: 50 seats with 12
    // taken and 3 chosen leave 35 available.
    const stateOf = ({ id }: BlockSeat) =>
      taken.has(id) ? "taken" : chosenIds.includes(id) ? "selected" : "available";
    return (
      <>
        <Group gap="sm">
          <Text fw={600} mr="auto">
            {translate("SELECT SEATS")}
          </Text>
          <Badge
            variant="outline"
            color="green.9"
          >{`${seats.length - taken.size - chosen.length} ${translate("Available")}`}</Badge>
          <Badge variant="filled" color="green.8">{`${chosen.length} ${translate("Selected")}`}</Badge>
          <Badge variant="filled" color="gray.6">{`${taken.size} ${translate("Not Available")}`}</Badge>
        </Group>
        <SeatGrid seats={seats} picking={{ stateOf, onPick }} maxHeight={400} />
      </>
    );
  }

  return (
    <Dialog title="Select Seats" size="auto" onClose={close}>
      <Stack gap="md" miw={520}>
        {body()}
        <Group gap="sm" wrap="nowrap" align="flex-end">
          <Text flex={1} w={0} style={{ overflowWrap: "anywhere" }}>
            <SeatNumbers seats={chosen} />
            {chosen.length > 0 && ` (${chosen.length})`}
          </Text>
          <Button onClick={close}>{translate("Done")}</Button>
        </Group>
      </Stack>
    </Dialog>
  );
}
