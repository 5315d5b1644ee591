/*
 * Draws dated entries as day sections and offers the bubble that stands for one entry. Timeline
 * knows nothing of what an entry looks like: the caller passes a function as its child, which
 * usually returns a Bubble. Headings come from the caller too, who can ask nearDayName first and
 * fall back to a date.
 */
import { Divider, Group, Paper, Stack, Text } from "@mantine/core";
import { Fragment, type ReactNode } from "react";
import { daysBetween, formatDate, localDay, type StoredDate, today } from "#shared/time/dates.ts";
import { translate } from "#ui/i18n/index.ts";

/** "Today" or "Yesterday"; nothing for any other day. */
export function nearDayName(day: string): string | undefined {
  // The distance in days is the index: 0 is today and 1 is yesterday. At 2 or more, or below 0 for
  // a day to come, the array has nothing.
  return [translate("Today"), translate("Yesterday")][daysBetween(day, today())];
}

interface TimelineProps<Entry> {
  entries: readonly Entry[];
  headingOf(day: string): string;
  children(entry: Entry): ReactNode;
}

/** Entries in the order given, under a heading for each day. A heading's `data-day` lets a list scroll to it. */
export function Timeline<Entry extends { id: number; created_at: StoredDate }>(props: TimelineProps<Entry>) {
  // A Map keeps its keys in the order in which they first came up, so the days follow the order of
  // the entries. Entries of one day share a section even if they are not neighbours in the list.
  const days = Map.groupBy(props.entries, (entry) => localDay(entry.created_at));
  return [...days].map(([day, entries]) => (
    <Stack key={day} gap="xs" data-day={day}>
      <Divider label={props.headingOf(day)} />
      {entries.map((entry) => (
        <Fragment key={entry.id}>{props.children(entry)}</Fragment>
      ))}
    </Stack>
  ));
}

interface BubbleProps {
  text: string;
  time: StoredDate;
  highlighted?: boolean;
  /** Stands beside the time. */
  children: ReactNode;
}

/**
 * The text keeps its own line breaks, and a long word without spaces is broken rather than
 * widening the bubble.
 */
export function Bubble({ text, time, highlighted, children }: BubbleProps) {
  return (
    <Paper
      component="article"
      withBorder
      px="sm"
      py="xs"
      miw={220}
      maw="80%"
      ml="auto"
      w="fit-content"
      bg={highlighted ? "yellow.1" : "gray.0"}
    >
      <Text style={{ whiteSpace: "pre-wrap", overflowWrap: "anywhere" }}>{text}</Text>
      <Group gap={4}>
        <Text size="xs" c="dimmed" mr="auto" pr="sm">
          {formatDate(time, "hh:mm A")}
        </Text>
        {children}
      </Group>
    </Paper>
  );
}
