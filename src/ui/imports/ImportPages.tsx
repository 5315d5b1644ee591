/*
 * Draws the pages on which data is imported, either from the settings or from a list. Both put an
 * ImportPanel into the same Frame, which checks the user's right and covers the content while
 * offline. The settings page adds a side menu for switching between kinds; a list's page has a way
 * back to its list in its place. The menu reads from the store whether an import is running and
 * blocks the other kinds meanwhile.
 */
import { Divider, Flex, Paper, Stack } from "@mantine/core";
import { IconLock } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { type ImportKind, importKinds } from "#shared/imports/kinds.ts";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { SideMenu } from "#ui/core/kit/page/SideMenu.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { menuKinds, resourceLabel, settingsPages } from "./kinds.ts";
import type { ImportList, ImportTarget } from "./lists.ts";
import { ImportPanel } from "./panel/ImportPanel.tsx";
import { selectIsRunning } from "./status/store.ts";

function ImportExportMenu() {
  // Finds the first kind in menu order with a running import, or undefined when there is none.
  const running = useAppSelector((state) => menuKinds.find((kind) => selectIsRunning(state, kind)));
  // The running kind's own entry stays open, so the user can return to its progress; the others
  // carry the reason they are blocked.
  const entries = menuKinds.map((kind) => ({
    ...settingsPages[kind],
    blockedBy:
      running && running !== kind
        ? `${resourceLabel(running)} ${translate("import is already in progress. Please wait until it completes.")}`
        : undefined,
  }));
  return (
    <>
      <SideMenu label="Import" entries={entries} />
      <Divider orientation="vertical" color="gray.2" />
    </>
  );
}

function Frame({ target, menu }: { target: ImportTarget; menu?: ReactNode }) {
  // The selector yields a function, which is then asked about the right of this target's kind.
  // Without that right the panel is not mounted at all, and a notice takes its place.
  const hasRight = useAppSelector(selectMayAccess)({ right: importKinds[target.kind].right });
  return (
    <Paper withBorder display="flex" flex={1} mih={0}>
      {menu}
      <Flex flex={1} miw={0} pos="relative">
        <OfflineOverlay>
          <Stack flex={1} miw={0} p="lg" style={{ overflowY: "auto" }}>
            {hasRight ? (
              <ImportPanel target={target} />
            ) : (
              <EmptyState icon={IconLock} message="You do not have permission to do this." />
            )}
          </Stack>
        </OfflineOverlay>
      </Flex>
    </Paper>
  );
}

/**
 * The target here is the bare kind, with no list attached.
 */
export function ImportSettingsPage({ kind }: { kind: ImportKind }) {
  return (
    <Page title={settingsPages[kind].title}>
      <Frame target={{ kind }} menu={<ImportExportMenu />} />
    </Page>
  );
}

/**
 * The list itself serves as the target, so its kind decides the right that Frame checks, and its
 * path is where the back button leads.
 */
export function ListImportPage({ list }: { list: ImportList }) {
  const navigate = useNavigate();
  return (
    <Page title={list.title} onBack={() => navigate(list.path)}>
      <Frame target={list} />
    </Page>
  );
}
