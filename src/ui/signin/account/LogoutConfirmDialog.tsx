/*
 * Takes the user from the logout entry to the sign-out through a row of checks. `askToLogOut`
 * needs the server and the count of unsent changes before it opens the dialog; the dialog checks
 * again on each confirmation, because syncs, imports and the connection may have changed while it
 * stood open.
 */
import { Button, Group, Text } from "@mantine/core";
import { useState } from "react";
import { serverAwayMessage } from "#shared/errors.ts";
import { api, bridge, logError } from "#ui/core/bridge.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { checkOnline } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { signOut } from "../session/signOut.ts";

const statusFailure = "Unable to check logout status. Please try again.";

/**
 * A running import takes precedence over pending changes, so at that stage the count is not
 * mentioned.
 */
function questionOf(isImportStage: boolean, syncCount: number): string {
  if (isImportStage) return translate("Import is in progress. Do you still want to log out?");
  if (syncCount > 0) return translate("Sync data is still pending Are you sure you want to force logout?");
  return translate("Are you sure you want to log out?");
}

function LogoutConfirmDialog({ syncCount, onClose }: { syncCount: number; onClose(): void }) {
  const dispatch = useAppDispatch();
  const { busy, run } = useBusy();
  // Set once the user has confirmed during an import. The dialog then asks a second time, about
  // the import.
  const [isImportStage, setIsImportStage] = useState(false);

  async function confirm() {
    try {
      // A running reconciliation blocks the logout outright. An import only costs one more
      // confirmation: the first press changes the question, the second passes this check. Each
      // early return leaves the dialog open.
      const { reconciliationRunning, importRunning } = await bridge.syncStatus.getManualLogoutStatus();
      if (reconciliationRunning) return notify.warning("Sync is in progress. Please try logging out again later.");
      if (importRunning && !isImportStage) return setIsImportStage(true);
      if (!(await checkOnline())) return notify.warning(serverAwayMessage);
      await dispatch(signOut());
      onClose();
    } catch (error) {
      logError("Error logging out", error);
      notify.error(statusFailure);
    }
  }

  return (
    <Dialog title="Logout" size={420} closeOnClickOutside={false} onClose={onClose}>
      <Text>{questionOf(isImportStage, syncCount)}</Text>
      <Group justify="flex-end" gap="sm" mt="lg">
        <Button variant="default" data-autofocus onClick={onClose}>
          {translate("No, Cancel")}
        </Button>
        <Button color="red" loading={busy} onClick={() => run(confirm)}>
          {translate(isImportStage ? "Yes, Log out" : "Logout")}
        </Button>
      </Group>
    </Dialog>
  );
}

/** The logout that the user asks for. It warns of unsent changes, which wait until the same user signs in again. */
export async function askToLogOut(): Promise<void> {
  if (!(await checkOnline())) return void notify.warning(serverAwayMessage);
  // A call that fails becomes undefined and is treated like an answer without success: no dialog
  // opens, as the number of pending changes would be unknown.
  const pending = await api.getLogOutSyncStatus().catch(() => undefined);
  if (!pending?.success) return void notify.error(statusFailure);
  await openDialog((close) => <LogoutConfirmDialog syncCount={pending.data} onClose={() => close()} />);
}
