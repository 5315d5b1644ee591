import { Button, Group, Paper, Title } from "@mantine/core";
import { IconChevronLeft, IconChevronRight } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { formatDate, today } from "#shared/time/dates.ts";
import { translate } from "#ui/i18n/index.ts";
import { IconButton } from "../buttons.tsx";
import classes from "./MonthGrid.module.css";
import { monthGridDays, monthTitle, shiftMonth, weekdayLabels } from "./monthDays.ts";

interface DayProps {
  /** What a day shows under its number. */
  renderDay?(day: string): ReactNode;
  /** Makes each day a button, so its content must hold none. */
  onDayClick?(day: string): void;
  selectedDay?: string;
}

interface MonthGridProps extends DayProps {
  /** Any day of the month shown. All days are "YYYY-MM-DD". */
  month: string;
  onMonthChange(month: string): void;
  /** Leaves the days of the neighbouring months blank. */
  ownDaysOnly?: boolean;
  /** Adds a button that leads back to the current month. */
  withToday?: boolean;
  /** Takes the rest of the page's height, which the weeks share equally. */
  fill?: boolean;
}

function Day({ day, isOutside, renderDay, onDayClick, selectedDay }: DayProps & { day: string; isOutside: boolean }) {
  const cell = {
    className: classes.day,
    "data-day": day,
    "data-outside": isOutside || undefined,
    "aria-current": day === today() ? ("date" as const) : undefined,
  };
  const content = (
    <>
      <time className={classes.mark} dateTime={day} role="img" aria-label={formatDate(day)}>
        {Number(day.slice(8))}
      </time>
      {renderDay?.(day)}
    </>
  );
  return onDayClick ? (
    <button {...cell} type="button" aria-pressed={day === selectedDay} onClick={() => onDayClick(day)}>
      {content}
    </button>
  ) : (
    <div {...cell}>{content}</div>
  );
}

/** A month in weeks from Monday to Sunday, under its title and the buttons that turn it. */
export function MonthGrid({ month, onMonthChange, ownDaysOnly, withToday, fill, ...dayProps }: MonthGridProps) {
  const title = monthTitle(month);
  const turn = (months: number) => () => onMonthChange(shiftMonth(month, months));
  return (
    <Paper withBorder component="section" aria-label={title} className={classes.frame} mod={{ fill }}>
      <div className={classes.bar}>
        <IconButton label="Previous month" icon={IconChevronLeft} onClick={turn(-1)} />
        <Title order={2} fz="md">
          {title}
        </Title>
        <Group gap="xs" justify="flex-end" wrap="nowrap">
          {withToday && (
            <Button variant="default" size="compact-sm" onClick={() => onMonthChange(shiftMonth(today(), 0))}>
              {translate("Today")}
            </Button>
          )}
          <IconButton label="Next month" icon={IconChevronRight} onClick={turn(1)} />
        </Group>
      </div>
      <div className={classes.weekdays}>
        {weekdayLabels.map((label) => (
          <span key={label}>{translate(label)}</span>
        ))}
      </div>
      <div className={classes.days} data-with-content={dayProps.renderDay ? true : undefined}>
        {monthGridDays(month).map((day) => {
          const isOutside = !day.startsWith(month.slice(0, 7));
          if (isOutside && ownDaysOnly) return <div key={day} className={classes.day} data-outside />;
          return <Day key={day} day={day} isOutside={isOutside} {...dayProps} />;
        })}
      </div>
    </Paper>
  );
}
