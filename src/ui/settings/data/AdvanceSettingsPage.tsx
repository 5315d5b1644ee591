/*
 * Lets the user wipe the app's local data and sign out. The click handler first counts unsent
 * changes, then asks for confirmation with that count in the message, and then clears and logs
 * out.
 */
import { Group, Text } from "@mantine/core";
import { IconTrash } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { bridge } from "#ui/core/bridge.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { logoutLocally } from "#ui/signin/index.ts";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";

/**
 * Zero hides the warning. Null means the count could not be told, so the warning still appears and
 * says the number is unknown.
 */
function ClearQuestion({ unsentChanges }: { unsentChanges: number | null }) {
  return (
    <>
      {translate("Do you want to clear all data and logout?")}
      {unsentChanges !== 0 && (
        <Text c="red" mt="xs">
          {translate("Changes that have not reached the server will be lost")}:{" "}
          {unsentChanges ?? translate("their number is unknown")}
        </Text>
      )}
    </>
  );
}

export default function AdvanceSettingsPage() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();

  async function clear() {
    // The count is read before the dialog opens, so the user decides knowing what would be lost.
    const message = <ClearQuestion unsentChanges={await bridge.config.getUnsentChanges()} />;
    if (!(await confirm({ title: "Clear Data", message, confirmLabel: "Yes", cancelLabel: "No", danger: true })))
      return;
    const { success } = await bridge.config.clearAllData();
    // Throwing here keeps the logout from running after a failed clear.
    if (!success) throw new Error("The data could not be cleared. Please restart the app.");
    await dispatch(logoutLocally());
  }

  return (
    <SettingsPage title="Advance Settings" onCancel={() => navigate("/")}>
      <SettingsSection title="Clear Data">
        <Group>
          <ToolButton label="clearData" icon={IconTrash} color="red" onClick={clear} />
        </Group>
      </SettingsSection>
    </SettingsPage>
  );
}
