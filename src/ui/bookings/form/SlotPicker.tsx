/*
 * Offers the slots of the chosen block as buttons and writes the pick to the draft. It answers
 * with a message while block or day is missing, when no slot is left, or when the block is closed.
 * Otherwise the day's slots are narrowed to the block, sorted, judged by slotDayOf and filtered by
 * the search text. A slot that cannot be booked is disabled unless it is chosen, so it can still
 * be released.
 */
import { Button, Group, SimpleGrid, Text } from "@mantine/core";
import { IconClock, IconTool } from "@tabler/icons-react";
import { useState } from "react";
import { byStartTime, isUnderMaintenance } from "#shared/bookings/schedule.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { EmptyState, LoadingState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type SlotDay, slotDayOf } from "../calendar/slotDay.ts";
import { slotTimesText } from "../slots/times.ts";
import { choose, toggled } from "./draft.ts";
import type { BookingForm } from "./useBookingForm.ts";

/**
 * With seats the number left matters; without them a slot is either free or not. At 0 places the
 * text is "Full" for the one and "Booked" for the other.
 */
function roomText({ available }: SlotDay, hasSeats: boolean): string {
  if (hasSeats) return available > 0 ? `${available} ${translate("seats available")}` : translate("Full");
  return available > 0 ? translate("Whole block") : translate("Booked");
}

/** The chosen block's slots on the chosen day. */
export function SlotPicker({ form: { draft, change, quote, daySlots } }: { form: BookingForm }) {
  // Stays above the early returns, because React needs the same hooks in the same order on each
  // render.
  const [search, setSearch] = useState("");
  const { day, slotIds } = draft;
  const { block, hasSeats } = quote;
  if (!block) return <EmptyState icon={IconClock} message="Please select Block first" />;
  if (!day) return <EmptyState icon={IconClock} message="Please select a date!" />;

  // A chosen slot that has since run out or been taken stays, so that it can be let go of.
  const candidates = (daySlots.data ?? [])
    .filter((slot) => slot.block_id === block.id)
    .sort(byStartTime)
    .map((slot) => ({ ...slotDayOf(slot, day), isChosen: slotIds.includes(slot.id) }))
    .filter(({ isOver, isChosen }) => !isOver || isChosen);
  // Waits for the data, since an empty list during loading says nothing about the day.
  if (daySlots.data && candidates.length === 0)
    return <EmptyState icon={IconClock} message="No current or upcoming slots" />;
  // Covers chosen slots too: on a closed day no button is shown at all.
  if (isUnderMaintenance(block, day)) return <EmptyState icon={IconTool} message="Block is under maintenance" />;

  // A block with seats holds one slot, so a pick replaces the last one. Otherwise slots add up,
  // and a second click on one takes it out again. The day is written along with them, as the slots
  // shown belong to it.
  const pick = (id: number) => change({ day, ...choose.slots(hasSeats ? [id] : toggled(slotIds, id)) });
  const wanted = matchKey(search);
  // Narrows the display alone: a chosen slot that does not match stays in the draft. The search
  // runs over the times as shown on the buttons.
  const shown = candidates.filter(({ slot }) => matchKey(slotTimesText(slot)).includes(wanted));
  return (
    <>
      {/* Also while the slots load, since Enter leads here from the block. */}
      <Group justify="space-between">
        <Text fw={500}>{translate("SLOT")}</Text>
        <SearchInput w={300} placeholder='Search slot (e.g., "10:00 AM")' value={search} onChange={setSearch} />
      </Group>
      {!daySlots.data && daySlots.loading && <LoadingState />}
      <SimpleGrid
        cols={{ base: 3, xl: 5 }}
        spacing="xs"
        verticalSpacing="xs"
        p={2}
        mih={52}
        style={{ overflow: "auto" }}
      >
        {shown.map(({ isChosen, ...slotDay }) => (
          <Button
            key={slotDay.slot.id}
            h={48}
            px={4}
            variant={isChosen ? "filled" : "default"}
            aria-pressed={isChosen}
            disabled={!slotDay.isBookable && !isChosen}
            onClick={() => pick(slotDay.slot.id)}
          >
            <span>
              {slotTimesText(slotDay.slot)}
              <Text span display="block" size="xs" fw={400} mt={2}>
                {roomText(slotDay, hasSeats)}
              </Text>
            </span>
          </Button>
        ))}
      </SimpleGrid>
    </>
  );
}
