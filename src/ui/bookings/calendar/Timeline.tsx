/*
 * Draws a day's slots as boxes on an hour scale, one row for each block. A single scale is
 * computed from all the slots, and the hour labels, the vertical lines and the boxes take their
 * positions from it, so they line up across rows. A bookable slot leads to the reservation form
 * with its block, slot and day as router state, while a slot with reservations can report its id
 * to the parent for the details.
 */
import { Paper, Text } from "@mantine/core";
import dayjs from "dayjs";
import { useLayoutEffect, useRef } from "react";
import { useNavigate } from "react-router";
import { spanOf } from "#shared/bookings/schedule.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";
import { today } from "#shared/time/dates.ts";
import { translate } from "#ui/i18n/index.ts";
import type { BookingStart } from "../form/draft.ts";
import { slotTimesText } from "../slots/times.ts";
import classes from "./calendar.module.css";
import { type SlotDay, timelineOf } from "./slotDay.ts";

/**
 * Hour 14 becomes 840 minutes, then "2:00 PM", and is shortened to "2 PM".
 */
const hourLabel = (hour: number) => to12HourTime(hour * 60, { padHour: false }).replace(":00", "");

/**
 * With a capacity of 10, 4 booked and 6 available, a coming slot shows all three figures. Once
 * over, it shows the 4 booked and "Expired". An unbooked slot that is over shows "Time Up", unless
 * it is closed. The available figure is left out where persons are counted.
 */
function Tags({ slot, booked, available, isOver, isClosed, countsPersons }: SlotDay) {
  return (
    <div className={classes.tags}>
      {!isOver && <span>{`${translate("Tot:")} ${slot.capacity}`}</span>}
      {booked > 0 && <span>{`${translate("Bkd:")} ${booked}`}</span>}
      {!isOver && booked > 0 && !countsPersons && <span>{`${translate("Avl:")} ${available}`}</span>}
      {isOver && booked > 0 && <span className={classes.expired}>{translate("Expired")}</span>}
      {isOver && booked === 0 && !isClosed && <span>{translate("Time Up")}</span>}
    </div>
  );
}

interface TimelineProps {
  slotDays: readonly SlotDay[];
  onDetails(slotId: number): void;
}

/** One row for each block, with its slots laid out along the hours of the day. Today opens at the present hour. */
export function Timeline({ slotDays, onDetails }: TimelineProps) {
  const navigate = useNavigate();
  const { hours, leftOf } = timelineOf(slotDays.map(({ slot }) => slot));
  const scroller = useRef<HTMLDivElement>(null);
  // The day is taken from the slots, so it changes when the slots of another day arrive and not at
  // the click. With no slots it is undefined, and the sheet goes to its left edge.
  const day = slotDays[0]?.day;
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another day moves what the user has scrolled to
  useLayoutEffect(() => {
    // Minutes are dropped: at 14:35 the sheet scrolls to 840, the start of the hour. As a layout
    // effect this runs before the browser paints, so no jump is seen.
    scroller.current?.scrollTo({ left: day === today() ? leftOf(dayjs().hour() * 60) : 0 });
  }, [day]);
  // Grouping keeps the slots of a block in their given order; the rows themselves are sorted by
  // block id as numbers.
  const rows = [...Map.groupBy(slotDays, ({ slot }) => slot.block_id)].sort(([a], [b]) => a - b);

  function drawCell(slotDay: SlotDay) {
    const { slot, day } = slotDay;
    const { start, end } = spanOf(slot);
    // The width is the distance between two positions on the shared scale, so a box ends exactly
    // where its end time lies.
    const place = { left: leftOf(start), width: leftOf(end) - leftOf(start) };
    const times = slotTimesText(slot, { padHour: false });
    // The slot alone does not say which day is meant, so the day travels along to the form.
    const state: BookingStart = { block: slot.block, slot, reservationDate: day };
    return (
      <section
        key={slot.id}
        className={`${classes.cell} ${classes.tinted}`}
        style={place}
        data-state={slotDay.state}
        aria-label={`${slot.block.name} ${times}`}
        title={slot.block.name}
      >
        <div className={classes.cellHead}>
          <b>{slot.block.name}</b>
          {slotDay.isBookable && (
            <button type="button" className={classes.book} onClick={() => navigate("/reservation/create", { state })}>
              {translate("Book")}
            </button>
          )}
        </div>
        {times.replace(/ (?=[AP]M)/g, "")}
        <Tags {...slotDay} />
        {slotDay.reservations.length > 0 && (
          <button
            type="button"
            className={classes.details}
            aria-label={translate("Reservation Slot Details")}
            onClick={() => onDetails(slot.id)}
          />
        )}
      </section>
    );
  }

  return (
    <Paper ref={scroller} withBorder className={classes.timeline}>
      <div className={classes.sheet}>
        <div className={classes.hours}>
          {hours.map(({ hour, width }) => (
            <span key={hour} style={{ width }}>
              {hourLabel(hour)}
            </span>
          ))}
        </div>
        {hours.map(({ hour }) => (
          <i key={hour} className={classes.line} style={{ left: leftOf(hour * 60) }} />
        ))}
        {rows.length === 0 && (
          <Text c="dimmed" p="md">
            {translate("No slots found. Please create new slot.")}
          </Text>
        )}
        {rows.map(([blockId, ofBlock]) => (
          <div key={blockId} className={classes.row}>
            {ofBlock.map(drawCell)}
          </div>
        ))}
      </div>
    </Paper>
  );
}
