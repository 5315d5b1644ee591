/*
 * Two full-window covers with a loader and a status text. The first decides for itself when to
 * show, from the first-sync flag in the store and the online state; the second draws whenever its
 * parent renders it. They share one layer number.
 */
import { Loader, Overlay, Paper, Stack, Text } from "@mantine/core";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";

const COVER_LAYER = 9999;

/** Without the server no run starts, and so none would ever lift the cover. */
export function FirstSyncCover() {
  const isFirstSync = useAppSelector((state) => state.sharedSlice.initialSyncStatus);
  const isOnline = useOnlineStatus();
  // Going offline in the middle of a first sync takes the cover away, and it returns with the
  // connection if the flag is still set.
  if (!isFirstSync || !isOnline) return null;
  return (
    <Overlay fixed center color="#fff" backgroundOpacity={0.5} blur={4} zIndex={COVER_LAYER}>
      <Paper shadow="md" withBorder p="xl">
        <Stack role="status" align="center">
          <Loader />
          <Text fw={600}>{translate("Syncing data...")}</Text>
        </Stack>
      </Paper>
    </Overlay>
  );
}

export function ClosingScreen() {
  return (
    <Overlay fixed center backgroundOpacity={0.75} blur={6} zIndex={COVER_LAYER}>
      <Stack role="status" align="center">
        <Loader color="white" />
        <Text c="white" size="lg">
          {translate("Closing app, please wait...")}
        </Text>
      </Stack>
    </Overlay>
  );
}
