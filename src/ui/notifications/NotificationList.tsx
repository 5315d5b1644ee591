/*
 * Shows the entries under day headings, a limited number of rows at a time. The parent filters the
 * entries and supplies the actions; the only state kept here is how many rows are visible.
 * `groupByDay` decides the headings and whether a group's rows need the date beside the time, and
 * each row reports opening or dismissing back through `actions`.
 */
import { Box, Button, Group, Paper, Text, ThemeIcon, Title, UnstyledButton } from "@mantine/core";
import { IconBell, IconX } from "@tabler/icons-react";
import { useState } from "react";
import type { NotificationHistoryEntry } from "#shared/notifications/history.ts";
import { formatDate, formatDateTime, today } from "#shared/time/dates.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { groupByDay } from "./filters.ts";
import { lookOf } from "./looks.ts";
import classes from "./NotificationList.module.css";

/**
 * Both the first portion and the step: 70 entries show 30, then 60, then all of them, and the
 * button goes once the limit reaches 90.
 */
const ROWS_AT_A_TIME = 30;

interface RowActions {
  busy: boolean;
  /**
   * The result is ignored, so a handler may return a promise; it has to deal with its own
   * failures.
   */
  open(entry: NotificationHistoryEntry): unknown;
  dismiss(entry: NotificationHistoryEntry): unknown;
}

function Row({
  entry,
  showsDate,
  actions,
}: {
  entry: NotificationHistoryEntry;
  showsDate: boolean;
  actions: RowActions;
}) {
  // The icon is renamed with a capital because JSX reads a lower-case tag as an HTML element.
  const { label, color, icon: TypeIcon } = lookOf(entry.type);
  const isUnread = !entry.read_at;
  // For a read entry the attribute is left out altogether: React would write false as the text
  // "false", and a selector on the attribute's presence would still match. Dismiss stands beside
  // the opener and not inside it, since buttons must not be nested. The tooltip gives the full
  // date even where the row shows only the time.
  return (
    <li className={classes.row} data-unread={isUnread || undefined}>
      <UnstyledButton
        className={classes.opener}
        aria-label={isUnread ? `${entry.title}, ${translate("unread")}` : entry.title}
        disabled={actions.busy}
        onClick={() => actions.open(entry)}
      >
        <ThemeIcon variant="light" color={color} size={36} radius="xl">
          <TypeIcon size={19} stroke={1.7} />
        </ThemeIcon>
        <Box flex={1}>
          <Group gap="xs">
            <Text fw={isUnread ? 700 : 500}>{entry.title}</Text>
            {isUnread && <Box role="img" aria-label={translate("Unread")} w={7} h={7} bdrs="xl" bg="brand" />}
          </Group>
          <Text c="gray.7">{entry.message}</Text>
        </Box>
        <Text size="xs" fw={500} c={color} tt="capitalize">
          {translate(label)}
        </Text>
      </UnstyledButton>
      <Text size="xs" c="dimmed" ta="right" w={140} title={formatDateTime(entry.created_at)}>
        {showsDate ? formatDateTime(entry.created_at) : formatDate(entry.created_at, "hh:mm A")}
      </Text>
      <IconButton
        label="Dismiss"
        icon={IconX}
        disabled={actions.busy}
        deletesAtOnce
        onClick={() => actions.dismiss(entry)}
      />
    </li>
  );
}

export function NotificationList({
  entries,
  actions,
}: {
  entries: readonly NotificationHistoryEntry[];
  actions: RowActions;
}) {
  // Lasts as long as this instance does, so the parent's new key brings it back to the first
  // portion.
  const [visibleCount, setVisibleCount] = useState(ROWS_AT_A_TIME);
  // The entries are cut before they are grouped, so the limit counts rows across all days, and the
  // last day shown may be incomplete until more are loaded. Group titles serve as React keys and
  // must differ from one another.
  return (
    <Paper withBorder className={classes.list}>
      {entries.length === 0 && <EmptyState icon={IconBell} message="No notifications" />}
      {groupByDay(entries.slice(0, visibleCount), today()).map((group) => (
        <section key={group.title}>
          <Title order={2} size="h4" className={classes.heading}>
            {translate(group.title)}
          </Title>
          <Box component="ul" m={0} p={0}>
            {group.entries.map((entry) => (
              <Row key={entry.id} entry={entry} showsDate={group.showsDate} actions={actions} />
            ))}
          </Box>
        </section>
      ))}
      {entries.length > visibleCount && (
        <Group justify="center" p="md">
          <Button variant="default" onClick={() => setVisibleCount(visibleCount + ROWS_AT_A_TIME)}>
            {translate("Show more notifications")}
          </Button>
          <Text c="dimmed">{`${visibleCount} ${translate("of")} ${entries.length}`}</Text>
        </Group>
      )}
    </Paper>
  );
}
