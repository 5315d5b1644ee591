/*
 * Offers one switch for a setting that is kept on the server. While a save runs, the switch shows
 * the value the user asked for; at all other times it shows the one in the settings store. A
 * failed save therefore makes it spring back without any code to undo the change.
 */
import { Paper } from "@mantine/core";
import { useEffect, useState } from "react";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { fetchSettings, saveSettings } from "#ui/core/settings/actions.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { SettingToggleRow } from "#ui/settings/index.ts";
import { DevModeLayout } from "./DevModeLayout.tsx";

export default function WhatsAppNotificationPage() {
  const dispatch = useAppDispatch();
  const saved = useSettings().is_whatsapp_notify;
  const { busy, run } = useBusy();
  /** Shown only while it is being saved, so the switch never stays where the server did not put it. */
  const [wanted, setWanted] = useState(false);

  // Fetches the settings again on opening. A failure is swallowed, and the switch then goes by
  // what the store already holds.
  useEffect(() => void dispatch(fetchSettings()).catch(() => {}), [dispatch]);

  // `wanted` is set before the first await, so the switch moves at once and does not wait for the
  // online check.
  async function save(isOn: boolean) {
    setWanted(isOn);
    await requireOnline();
    // Both outcomes are handled here, so a failed save does not reject and `run` sees a normal
    // end. Only a rejection from the online check above reaches `run`.
    await dispatch(saveSettings({ is_whatsapp_notify: isOn ? "1" : "0" })).then(
      () => notify.success("Notification Settings Updated Successfully"),
      () => notify.error("Failed to update notification settings"),
    );
  }

  return (
    <DevModeLayout title="Notifications">
      <Paper withBorder p="lg" maw={720}>
        <SettingToggleRow
          label="Enable WhatsApp Notifications"
          description="Enable to automatically send invoices via WhatsApp when an invoice is generated or shared"
          value={busy ? wanted : saved}
          onChange={(isOn) => run(() => save(isOn))}
        />
      </Paper>
    </DevModeLayout>
  );
}
