/*
 * Shows the slots of one day as a timeline, with a week strip to change the day and a legend that
 * counts the states. The chosen day drives the slot query, and each slot is combined with that day
 * into the record that the legend, timeline and dialog all read. Clicking a slot's details stores
 * its id here, which opens the dialog.
 */
import { Group, Text } from "@mantine/core";
import { useState } from "react";
import { useChosenDay, useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { Loaded } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { useSlots } from "../slots/store.ts";
import classes from "./calendar.module.css";
import { SlotDayDialog } from "./SlotDayDialog.tsx";
import { dayCounts, type SlotDay, type SlotState, slotDayOf } from "./slotDay.ts";
import { Timeline } from "./Timeline.tsx";
import { WeekStrip } from "./WeekStrip.tsx";

function Legend({ slotDays }: { slotDays: readonly SlotDay[] }) {
  const counts = dayCounts(slotDays);
  // An entry without a count shows its label alone, whereas a count of 0 is still shown as "(0)".
  const entries: { state: SlotState; label: string; count?: number }[] = [
    { state: "available", label: "Available", count: counts.available },
    { state: "booked", label: "Booked", count: counts.booked },
    { state: "cancelled", label: "Cancelled" },
    { state: "maintenance", label: "Maintenance", count: counts.maintenance },
    { state: "over", label: "Time Up" },
  ];
  return (
    <Group gap="md">
      <Text fw={600}>{`${translate("Slots")} :`}</Text>
      {entries.map(({ state, label, count }) => (
        <Group key={state} gap={5}>
          <span className={`${classes.swatch} ${classes.tinted}`} data-state={state} />
          <Text>{count === undefined ? translate(label) : `${translate(label)} (${count})`}</Text>
        </Group>
      ))}
      <Text fw={600} ml="auto">{`${translate("Total Bookings")}: ${counts.bookings}`}</Text>
      <Text fw={600}>{`${translate("Total Cancellations")}: ${counts.cancellations}`}</Text>
    </Group>
  );
}

export function ReservationCalendar() {
  const [day, setDay] = useChosenDay(useToday());
  // Kept as an id, so an open dialog follows the data when the slots load again.
  const [openSlotId, setOpenSlotId] = useState<number>();
  const query = useSlots(day);
  const slotDays = query.data?.map((slot) => slotDayOf(slot, day));
  // Undefined when that slot is not among the loaded ones, in which case no dialog is drawn.
  const opened = slotDays?.find(({ slot }) => slot.id === openSlotId);
  // On an error the data handed to Loaded is cleared, even if the query still holds slots from
  // before.
  return (
    <>
      <WeekStrip day={day} onChange={setDay} />
      <Loaded query={{ ...query, data: query.error ? undefined : slotDays }}>
        {(shown) => (
          <>
            <Legend slotDays={shown} />
            <Timeline slotDays={shown} onDetails={setOpenSlotId} />
          </>
        )}
      </Loaded>
      {opened && <SlotDayDialog slotDay={opened} onClose={() => setOpenSlotId(undefined)} />}
    </>
  );
}
