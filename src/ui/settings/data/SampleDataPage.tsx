/*
 * Installs or deletes the demo data with a single button. The sampleDataStatus query decides which
 * of the two it offers, and toggle carries it out and then refreshes that query so the button
 * changes over.
 */
import { Button, Group } from "@mantine/core";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { deleteSampleData, installSampleData } from "#ui/signin/index.ts";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";
import { confirmDeletion } from "./confirmDeletion.tsx";
import { sampleDataStatus } from "./sampleDataStatus.ts";

export default function SampleDataPage() {
  const dispatch = useAppDispatch();
  const status = useQuery(sampleDataStatus, undefined);
  const { busy, run } = useBusy();
  // Anything but true, including a status not yet loaded, counts as not installed. The button is
  // disabled while the status loads, so this early guess cannot be clicked.
  const isInstalled = status.data === true;

  async function toggle() {
    // Comes first so that nobody confirms a deletion that cannot be sent.
    await requireOnline();
    if (isInstalled && !(await confirmDeletion())) return;
    // unwrap throws if the action was rejected, so a failure shows no success message and skips
    // the refresh.
    notify.success(await dispatch(isInstalled ? deleteSampleData() : installSampleData()).unwrap());
    await status.refresh();
  }

  const idle = isInstalled ? translate("Delete Sample Data") : translate("Install Sample Data");
  const working = isInstalled ? translate("Deleting...") : translate("Installing...");
  return (
    <SettingsPage title="Sample Data">
      <SettingsSection
        title="Manage Sample Data"
        description="You can install demo/sample data to explore the app features. You can also delete it later when it's not needed."
      >
        <Group>
          <Button color={isInstalled ? "red" : "green"} disabled={busy || status.loading} onClick={() => run(toggle)}>
            {busy ? working : idle}
          </Button>
        </Group>
      </SettingsSection>
    </SettingsPage>
  );
}
