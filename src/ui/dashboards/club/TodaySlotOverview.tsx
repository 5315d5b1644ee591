/*
 * Shows how many of today's slots there are in total, booked and available, and opens the list
 * behind a tile in a popup. `slotsNow` gives the lists and the counts in one call, so tiles and
 * popup work from the same slots. The chosen block is held in the overview, not in the popup, so
 * it survives closing the popup and opening another tile.
 */
import { Group, Select, Stack, Text } from "@mantine/core";
import { IconCalendarCheck, IconCalendarTime, IconCircleCheck, IconClockOff, IconClockPlay } from "@tabler/icons-react";
import dayjs from "dayjs";
import { useState } from "react";
import type { Slot } from "#shared/records/bookings.ts";
import { slotDayOf, slotTimesText, useSlots } from "#ui/bookings/index.ts";
import { useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { Highlight, TodayCard, TodayRow } from "../TodayCard.tsx";
import { type SlotStatus, slotsNow } from "./todaySlots.ts";

/**
 * `tile` is the key into the lists and counts of `slotsNow`, and `empty` is what the popup says
 * when it has no slot to show.
 */
const tiles = [
  { tile: "total", label: "Total Slots", empty: "No Slots Available", color: "blue", icon: IconCalendarTime },
  { tile: "booked", label: "Booked", empty: "No Booked Slots", color: "orange", icon: IconCalendarCheck },
  { tile: "available", label: "Available", empty: "No Available Slots", color: "green", icon: IconCircleCheck },
] as const;

/**
 * `lookOf` compares each `label` with a slot's `forcedStatus`, so changing a text here also
 * changes which forced statuses are recognised.
 */
const statusLooks = {
  available: { label: "Available", color: "#22C55E", icon: IconCircleCheck },
  booked: { label: "Booked", color: "#F59E0B", icon: IconCalendarCheck },
  running: { label: "In Progress", color: "#3B82F6", icon: IconClockPlay },
  over: { label: "Time Up", color: "#9CA3AF", icon: IconClockOff },
};

/**
 * A forced status wins over the computed one. "Booked" finds the look of `booked`, while an
 * unlisted text such as "Closed" keeps its own wording with the colour and icon of `available`.
 * The match is exact, so "booked" counts as unlisted.
 */
function lookOf({ forcedStatus }: Slot, status: SlotStatus) {
  if (!forcedStatus) return statusLooks[status];
  const known = Object.values(statusLooks).find(({ label }) => label === forcedStatus);
  return known ?? { ...statusLooks.available, label: forcedStatus };
}

/**
 * Stands for no filter, so no real block may have the id 0.
 */
const ALL_BLOCKS = 0;

interface TodaySlotsPopupProps {
  rows: { slot: Slot; status: SlotStatus }[];
  empty: string;
  blockId: number;
  onBlockChange(id: number): void;
  onClose(): void;
}

function TodaySlotsPopup({ rows, empty, blockId, onBlockChange, onClose }: TodaySlotsPopupProps) {
  // The map drops repeats, so a block with ten slots is offered once. A block without a name is
  // not offered, but its slots still show under all blocks.
  const blocks = new Map(rows.flatMap(({ slot: { block } }) => (block.name ? [[block.id, block.name]] : [])));
  // The block chosen under another tile may have no slot in this list.
  const shownId = blocks.has(blockId) ? blockId : ALL_BLOCKS;
  const shown = rows.filter(({ slot }) => shownId === ALL_BLOCKS || slot.block.id === shownId);
  const choices = [...blocks, [ALL_BLOCKS, translate("All Block")] as const].map(([value, label]) => ({
    value,
    label,
  }));
  return (
    <Dialog title="Today's Slots" size={520} onClose={onClose}>
      <Select
        w={220}
        aria-label={translate("Block")}
        data={choices}
        value={shownId}
        onChange={(id) => onBlockChange(id ?? ALL_BLOCKS)}
      />
      {shown.length === 0 && <EmptyState message={empty} />}
      <Stack component="ul" gap="sm" p={0} mb={0} mah="55dvh" style={{ overflowY: "auto" }}>
        {shown.map(({ slot, status }) => {
          const { label, color, icon: StatusIcon } = lookOf(slot, status);
          return (
            <Group key={slot.id} component="li" gap="sm" wrap="nowrap">
              <Group gap={6} w={160} flex="none" c={color} fw={600} wrap="nowrap">
                <StatusIcon size={17} />
                {translate(label)}
              </Group>
              <Text flex="none">{slotTimesText(slot, { padHour: false })}</Text>
              <Text c="dimmed" ml="auto" truncate>
                {slot.block.name}
              </Text>
            </Group>
          );
        })}
      </Stack>
    </Dialog>
  );
}

export function TodaySlotOverview() {
  const day = useToday();
  const { data, error } = useSlots(day);
  // Holds the tile's entry rather than its rows, so an open popup looks its rows up again at each
  // render and follows new data.
  const [opened, setOpened] = useState<(typeof tiles)[number]>();
  const [blockId, setBlockId] = useState(ALL_BLOCKS);
  // A slot passes as booked from a `booked` of 1 up. The empty list only bridges the time without
  // data: the tiles then show a dash instead of 0 and cannot be clicked.
  const { lists, countOf } = slotsNow(data ?? [], (slot) => slotDayOf(slot, day).booked > 0, dayjs());

  return (
    <>
      <TodayRow title="Today's Slot Overview" action={error && <Text c="red.8">{translate(error)}</Text>}>
        {tiles.map((entry) => (
          <TodayCard key={entry.tile} icon={entry.icon} color={entry.color} onClick={data && (() => setOpened(entry))}>
            <Highlight>{data ? countOf(entry.tile) : "-"}</Highlight>
            &nbsp;&nbsp;{translate(entry.label)}
          </TodayCard>
        ))}
      </TodayRow>
      {opened && (
        <TodaySlotsPopup
          rows={lists[opened.tile]}
          empty={opened.empty}
          blockId={blockId}
          onBlockChange={setBlockId}
          onClose={() => setOpened(undefined)}
        />
      )}
    </>
  );
}
