/*
 * Puts the notification page together from the cached history, the unread count in the store and
 * the filters held here. The full list of entries goes to the leave tabs and to "Clear all", while
 * the list below gets what `filterEntries` lets through. One `useCenterActions` result serves the
 * toolbar, the rows and the undo bar, so its `busy` flag disables their buttons together.
 */
import { Affix, Alert, Button, CloseButton, Group, Paper, Text } from "@mantine/core";
import { IconRefresh, IconTrash, IconWifiOff } from "@tabler/icons-react";
import { useState } from "react";
import { today } from "#shared/time/dates.ts";
import { IconButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { LoadingState } from "#ui/core/kit/states.tsx";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { FilterBar, LeaveTabs } from "./FilterBar.tsx";
import { type Filters, filterEntries, noFilters } from "./filters.ts";
import { NotificationList } from "./NotificationList.tsx";
import { notificationHistory, selectAccount, selectUnreadCount } from "./store.ts";
import { shortCount } from "./UnreadBadge.tsx";
import { useCenterActions } from "./useCenterActions.ts";

/**
 * Takes the whole result of `useCenterActions`, so the page can spread it in. One undoable entry
 * reads as dismissed; five read "5 notifications cleared". Undo is given the same entries that
 * were counted.
 */
function UndoBar({ undoable, busy, undo, closeUndo }: ReturnType<typeof useCenterActions>) {
  if (!undoable) return null;
  return (
    // The toasts have the middle of the window's foot.
    <Affix position={{ bottom: 28, right: 28 }} zIndex={150}>
      <Paper role="status" shadow="lg" withBorder py="xs" pl="md" pr="xs">
        <Group gap="sm" wrap="nowrap">
          <Text>
            {undoable.length === 1
              ? translate("Notification dismissed")
              : `${undoable.length} ${translate("notifications cleared")}`}
          </Text>
          <Button variant="subtle" size="compact-sm" disabled={busy} onClick={() => undo(undoable)}>
            {translate("Undo")}
          </Button>
          <CloseButton aria-label={translate("Close undo")} onClick={closeUndo} />
        </Group>
      </Paper>
    </Affix>
  );
}

export default function NotificationCenter() {
  // Without an account, `skip` takes the place of the query's argument.
  const { data, error, refresh } = useQuery(notificationHistory, useAppSelector(selectAccount) ?? skip);
  // This count comes from the store and not from the entries below, so filtering does not change
  // it.
  const unreadCount = useAppSelector(selectUnreadCount);
  const isOnline = useOnlineStatus();
  const actions = useCenterActions();
  const [filters, setFilters] = useState(noFilters);
  // Merges into the filters of the current render. Changes that belong together must go in one
  // call, since a second call in the same event would start from the old filters and undo the
  // first.
  const changeFilters = (changes: Partial<Filters>) => setFilters({ ...filters, ...changes });
  // Stays empty until data arrives, which also keeps "Clear all" disabled.
  const entries = data?.entries ?? [];

  const tools = (
    <>
      <Text c="dimmed" role="img" aria-label={`${unreadCount} ${translate("unread notifications")}`}>
        {shortCount(unreadCount)} {translate("unread")}
      </Text>
      <IconButton label="Refresh notifications" icon={IconRefresh} disabled={actions.busy} onClick={refresh} />
      <ToolButton
        label="Clear all"
        icon={IconTrash}
        disabled={actions.busy || entries.length === 0}
        onClick={() => void actions.clearAll(entries)}
      />
    </>
  );
  // Data and error are checked apart: when both are present, the alert with its retry button
  // stands above the list, and the loading state needs both to be missing. The undo bar sits
  // outside the keyed list, so a change of filters does not remount it.
  return (
    <Page title="My Notifications" actions={tools}>
      {!isOnline && (
        <Alert color="orange" py="xs" flex="none" icon={<IconWifiOff size={18} />}>
          {translate("You’re offline. Showing saved notifications.")}
        </Alert>
      )}
      {error && (
        <Alert color="red" py="xs" flex="none">
          {translate("Unable to load notifications.")}{" "}
          <Button variant="subtle" size="compact-sm" onClick={refresh}>
            {translate("Retry")}
          </Button>
        </Alert>
      )}
      <LeaveTabs filters={filters} onChange={changeFilters} entries={entries} />
      <FilterBar filters={filters} onChange={changeFilters} />
      {/* A new key starts the list at its top, with its first rows. */}
      {data && (
        <NotificationList
          key={JSON.stringify(filters)}
          entries={filterEntries(entries, filters, today())}
          actions={actions}
        />
      )}
      {!data && !error && <LoadingState message="Loading notifications…" />}
      <UndoBar {...actions} />
    </Page>
  );
}
