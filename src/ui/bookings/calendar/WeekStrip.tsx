/*
 * Draws seven consecutive day buttons behind a month button with an arrow on either side. The
 * chosen day belongs to the caller and is changed through onChange, while the strip keeps its own
 * first day and whether the month grid is open. Arrows and paging in the grid move that first day
 * and choose nothing, so the chosen day may be out of sight.
 */
import { Button, Group, Popover } from "@mantine/core";
import { IconChevronDown, IconChevronLeft, IconChevronRight } from "@tabler/icons-react";
import dayjs from "dayjs";
import { useState } from "react";
import { addDays, formatDate, localDay } from "#shared/time/dates.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { MonthGrid } from "#ui/core/kit/calendar/MonthGrid.tsx";
import { mondayOf, monthTitle } from "#ui/core/kit/calendar/monthDays.ts";
import { useChosenDay } from "#ui/core/kit/calendar/useChosenDay.ts";
import { translate } from "#ui/i18n/index.ts";

/** Seven days to choose from, beside their month, which opens to offer all of its days. */
export function WeekStrip({ day, onChange }: { day: string; onChange(day: string): void }) {
  // Starts at the Monday of the chosen day, but turn can hand it another weekday: from Monday
  // 2027-01-04 a month on is 2027-02-04, a Thursday.
  const [first, setFirst] = useChosenDay(mondayOf(day));
  // The popover is controlled, so its own requests to close, such as on Escape, must come back
  // through setOpen.
  const [isOpen, setOpen] = useState(false);
  // A day that the other month lacks becomes its last.
  const turn = (months: number) => () => setFirst(localDay(dayjs(first).add(months, "month").valueOf()));

  // No day goes to setFirst here, since the picked day may fall midweek and is not itself a start
  // for the strip.
  function pick(picked: string) {
    onChange(picked);
    setFirst();
    setOpen(false);
  }

  return (
    <Group gap="xs" wrap="nowrap">
      <IconButton label="Previous month" icon={IconChevronLeft} onClick={turn(-1)} />
      <Popover opened={isOpen} onChange={setOpen} shadow="md" position="bottom-start" trapFocus returnFocus width={370}>
        <Popover.Target>
          <Button
            variant="subtle"
            w={175}
            rightSection={<IconChevronDown size={15} />}
            onClick={() => setOpen(!isOpen)}
          >
            {monthTitle(first)}
          </Button>
        </Popover.Target>
        <Popover.Dropdown p={0} bd={0}>
          <MonthGrid month={first} onMonthChange={setFirst} selectedDay={day} onDayClick={pick} />
        </Popover.Dropdown>
      </Popover>
      <IconButton label="Next month" icon={IconChevronRight} onClick={turn(1)} />
      {Array.from({ length: 7 }, (_, index) => addDays(first, index)).map((shown) => (
        <Button
          key={shown}
          flex={1}
          px={0}
          variant={shown === day ? "filled" : "default"}
          aria-label={formatDate(shown)}
          aria-pressed={shown === day}
          onClick={() => onChange(shown)}
        >
          {`${translate(formatDate(shown, "ddd"))} ${formatDate(shown, "D")}`}
        </Button>
      ))}
    </Group>
  );
}
