import { ClosingScreen } from "./status/covers.tsx";
import { useAppStatus } from "./status/useAppStatus.ts";
import { useLifecycleSync } from "./status/useLifecycleSync.ts";
import { useSyncStatus } from "./status/useSyncStatus.ts";

/** The page-wide listeners and dialogs. They stand above the routes, so no event is lost between two screens. */
export function WorkspaceResident() {
  useLifecycleSync();
  useSyncStatus();
  const { isClosing } = useAppStatus();
  return isClosing && <ClosingScreen />;
}
