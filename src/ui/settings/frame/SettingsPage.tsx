/*
 * Lays out a settings page and ties its buttons to what the form is doing. An activity passed in
 * by the form wins over the page's own refresh, and while either is set the fields are disabled
 * and covered. Save first checks the text fields and then calls the page's handler, while refresh
 * fetches the settings into the store. Save and Cancel appear only on pages that pass a handler
 * for them.
 */
import { Button, Divider, Flex, Group, Loader, Overlay, Paper, Stack, Text, Title } from "@mantine/core";
import type { ReactNode } from "react";
import { RefreshButton } from "#ui/core/kit/buttons.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { fetchSettings } from "#ui/core/settings/actions.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { SettingsMenu } from "./SettingsMenu.tsx";

export type SettingsActivity = "loading" | "saving";

/**
 * `Cover` looks its text up here, so a new activity needs an entry too.
 */
const activityLabels = { loading: "Loading settings…", saving: "Saving settings…" };

/** An answer of the server fills the form anew, so nothing can be typed while one is awaited. */
function Cover({ activity }: { activity: SettingsActivity }) {
  return (
    <Overlay center color="#fff" backgroundOpacity={0.6} zIndex={5}>
      <Group role="status" gap="sm">
        <Loader size="sm" />
        {translate(activityLabels[activity])}
      </Group>
    </Overlay>
  );
}

interface SettingsPageProps {
  title: string;
  activity?: SettingsActivity | null;
  /** What it throws is shown as a toast. */
  onSave?(): unknown;
  onCancel?(): void;
  children: ReactNode;
}

/** The frame of the settings pages: their title bar with Save and Cancel, and the side menu. */
export function SettingsPage({ title, activity: formActivity, onSave, onCancel, children }: SettingsPageProps) {
  const dispatch = useAppDispatch();
  // Kept apart from the busy state of the refresh, so that only a save spins the Save button, and
  // a refresh shows the cover instead.
  const { busy, run } = useBusy();
  const refreshing = useBusy();
  // A form activity of null falls through to the refresh: null during a refresh gives "loading",
  // while "saving" stays "saving".
  const activity = formActivity ?? (refreshing.busy ? "loading" : null);

  // If `requireOnline` rejects, no fetch is sent. A failure of the fetch itself ends in the toast
  // here and does not reach `run`.
  async function refresh() {
    await requireOnline();
    await dispatch(fetchSettings()).catch(() => notify.error("Unable to get settings. Please try again later."));
  }

  // The check comes first, so when it throws, the page's handler is never called. The handler's
  // promise is returned so that `run` can wait for the save and see its failure.
  function save() {
    requireTakenTexts();
    return onSave?.();
  }

  const actions = (
    <>
      {onCancel && (
        <Button variant="default" onClick={onCancel}>
          {translate("Cancel")}
        </Button>
      )}
      {onSave && (
        <Button loading={busy} disabled={activity === "loading"} onClick={() => run(save)}>
          {translate("Save")}
        </Button>
      )}
    </>
  );
  // A disabled fieldset disables the controls inside it, and `display: contents` keeps it from
  // adding a box to the layout. The cover sits beside the scrolling stack, not in it, so it does
  // not scroll away with the fields.
  return (
    <Page title={title} beside={<RefreshButton onClick={() => refreshing.run(refresh)} />} actions={actions} leadsOn>
      <Paper withBorder display="flex" flex={1} mih={0}>
        <SettingsMenu />
        <Divider orientation="vertical" color="gray.2" />
        <Flex flex={1} miw={0} pos="relative">
          <Stack flex={1} miw={0} p="lg" gap="lg" pos="relative" style={{ overflowY: "auto" }}>
            <fieldset disabled={activity !== null} style={{ display: "contents" }}>
              {children}
            </fieldset>
          </Stack>
          {activity && <Cover activity={activity} />}
        </Flex>
      </Paper>
    </Page>
  );
}

export function SettingsSection({
  title,
  description,
  children,
}: {
  title: string;
  description?: string;
  children: ReactNode;
}) {
  return (
    <Stack component="section" gap="sm">
      <div>
        <Title order={2} size="h3">
          {translate(title)}
        </Title>
        {description && <Text c="dimmed">{translate(description)}</Text>}
      </div>
      {children}
    </Stack>
  );
}
