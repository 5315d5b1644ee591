/*
 * Keeps the workspace's page-wide hooks running and its global dialogs mounted. The hooks are
 * called for their effects alone, except the app status, which decides whether the closing screen
 * lies over the rest. The other two dialogs are mounted throughout and decide for themselves when
 * to show.
 */
import { useEffect } from "react";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useNotifications } from "#ui/notifications/index.ts";
import { About } from "./about/AboutDialog.tsx";
import { useCommandShortcuts } from "./menu/useCommands.tsx";
import { ClosingScreen } from "./status/covers.tsx";
import { useAppStatus } from "./status/useAppStatus.ts";
import { useLifecycleSync } from "./status/useLifecycleSync.ts";
import { useSyncStatus } from "./status/useSyncStatus.ts";
import { AppUpdateModal } from "./update/AppUpdateModal.tsx";
import { followUpdates } from "./update/updateEvents.ts";

/** The page-wide listeners and dialogs. They stand above the routes, so no event is lost between two screens. */
export function WorkspaceResident() {
  const dispatch = useAppDispatch();
  useLifecycleSync();
  useSyncStatus();
  useNotifications();
  useCommandShortcuts();
  // The arrow has no braces on purpose: what the dispatch returns goes to React as the effect's
  // cleanup.
  useEffect(() => dispatch(followUpdates()), [dispatch]);
  const { isClosing } = useAppStatus();
  return (
    <>
      <About />
      <AppUpdateModal />
      {isClosing && <ClosingScreen />}
    </>
  );
}
