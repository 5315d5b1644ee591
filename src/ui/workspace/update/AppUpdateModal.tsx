/*
 * Shows the pending update in a dialog whose content follows the stage held in the config slice.
 * The download, retry and restart buttons only call the bridge; the stage moves on when updater
 * events reach the store. Two buttons write to the store directly: a successful force sync sets
 * the stage to synced, and Later hides the dialog and starts the sync processes.
 */
import { Button, Group, Progress, Stack, Text, ThemeIcon, Title } from "@mantine/core";
import { type Icon, IconAlertTriangle, IconCheck, IconDownload, IconRefresh } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { api, bridge } from "#ui/core/bridge.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { putOff, selectUpdate, stageReached, type UpdateStage } from "./configSlice.ts";

const forcePushPendingItems = asyncAction(
  "config/forcePushPendingItems",
  async (_: undefined, { dispatch }) => {
    const answer = await api.forceSyncPendingItems();
    // A refusal arrives as an ordinary answer. Throwing skips the dispatch below, so the stage
    // stays as it was and the retry button of the synced panel is not offered.
    if (!answer.success) throw new Error(answer.message);
    dispatch(stageReached({ name: "synced" }));
  },
  { logAs: "Unable to update app" },
);

function ForceSyncButton() {
  const dispatch = useAppDispatch();
  const { busy, run } = useBusy(() => notify.error("Error while force Update. Please try again later."));
  return (
    <Button disabled={busy} onClick={() => run(() => dispatch(forcePushPendingItems()).unwrap())}>
      {busy ? translate("Syncing...") : translate("Force Sync")}
    </Button>
  );
}

interface PanelProps {
  icon: Icon;
  color?: string;
  title: string;
  message?: string;
  children?: ReactNode;
}

/**
 * Title and message pass through translate here; children are drawn as given and have to translate
 * their own text.
 */
function Panel({ icon: PanelIcon, color, title, message, children }: PanelProps) {
  return (
    <Stack align="center" ta="center" gap="sm" py="md">
      <ThemeIcon variant="light" color={color} size={56} radius="xl">
        <PanelIcon size={28} stroke={1.6} />
      </ThemeIcon>
      <Title order={3}>{translate(title)}</Title>
      {message && <Text c="dimmed">{translate(message)}</Text>}
      {children}
    </Stack>
  );
}

/** The next offer stops synchronisation again. */
function LaterButton() {
  const dispatch = useAppDispatch();
  function goOn() {
    // This only sets a flag: the update and its stage stay in the store. A stage reached in the
    // meantime does not reopen the dialog; the next updateAvailable action does, because it clears
    // the flag.
    dispatch(putOff());
    bridge.sync.startProcesses();
  }
  return (
    <Button variant="default" onClick={goOn}>
      {translate("Later")}
    </Button>
  );
}

/**
 * The stage name picks the panel and gives access to the one value that stage carries. A new name
 * in UpdateStage needs a case here, or the dialog opens without content.
 */
function StagePanel({ stage, version }: { stage: UpdateStage; version: string | null }) {
  const updateApp = () => bridge.config.updateApp();
  const retry = <ToolButton primary label="Retry Update" icon={IconRefresh} onClick={updateApp} />;
  const failed = { icon: IconAlertTriangle, color: "red", title: "Update Failed" };
  switch (stage.name) {
    case "available":
      return (
        <Panel
          icon={IconDownload}
          title="New Update Available"
          message="This update is required before continuing. It may contain schema, sync, performance, security, or reliability changes."
        >
          {version && <Text fw={600}>{`${translate("Version")} ${version}`}</Text>}
          <ToolButton primary label="Download Update" icon={IconDownload} onClick={updateApp} />
        </Panel>
      );
    // This panel has no button and the dialog no close button, so the user waits here until a
    // later event changes the stage.
    case "syncing":
      return (
        <Panel
          icon={IconRefresh}
          title="Preparing Update"
          message="Checking pending sync items and pushing local changes before downloading."
        />
      );
    // No plain retry here: a force sync has to succeed first, which leads to the synced panel and
    // its retry button.
    case "blocked":
      return (
        <Panel
          {...failed}
          message={`${stage.pendingCount} ${translate("item(s) are still pending in sync queue. Please connect to the internet and try again.")}`}
        >
          <Group>
            <LaterButton />
            <ForceSyncButton />
          </Group>
        </Panel>
      );
    case "synced":
      return (
        <Panel icon={IconCheck} color="green" title="All pending items have been synced successfully">
          {retry}
        </Panel>
      );
    // The progress was rounded when the event came in, so 41.6 percent fills the bar to 42 and
    // reads as 42 in the text.
    case "downloading":
      return (
        <Panel icon={IconDownload} title="Downloading Update" message="Please don't close the app.">
          <Progress
            w="100%"
            size="lg"
            animated
            aria-label={translate("Downloading Update")}
            value={stage.downloadProgress}
          />
          <Text>{`${stage.downloadProgress}${translate("% downloaded")}`}</Text>
        </Panel>
      );
    // An update offered with its downloaded mark already set starts at this panel and skips the
    // earlier ones.
    case "downloaded":
      return (
        <Panel
          icon={IconCheck}
          color="green"
          title="Update Ready to Install"
          message="The update has been downloaded. Restart the app to apply it."
        >
          <ToolButton primary label="Restart & Install" icon={IconRefresh} onClick={() => bridge.config.restartApp()} />
        </Panel>
      );
    case "failed":
      return (
        <Panel {...failed} message={stage.updateError}>
          <Group>
            <LaterButton />
            {retry}
          </Group>
        </Panel>
      );
  }
}

/**
 * Every update is mandatory, so this cannot be closed while the update can be had. One that failed or is blocked can be
 * put off, or the shop could not bill. A failed check alone never opens it.
 */
export function AppUpdateModal() {
  const { updateInfo, stage, isPutOff } = useAppSelector(selectUpdate);
  // An updater error can set the stage to failed while updateInfo is null; the first test keeps
  // the dialog shut then.
  if (!updateInfo || isPutOff) return null;
  return (
    <Dialog title="App Update" withCloseButton={false} onClose={() => {}}>
      <StagePanel stage={stage} version={updateInfo.version} />
    </Dialog>
  );
}
