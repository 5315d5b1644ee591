import { Group } from "@mantine/core";
import { IconTrash } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { bridge, dataOf } from "#ui/core/bridge.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { logoutLocally } from "#ui/signin/index.ts";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";

export default function AdvanceSettingsPage() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();

  async function clear() {
    const question = { title: "Clear Data", message: "Do you want to clear all data and logout?" };
    if (!(await confirm({ ...question, confirmLabel: "Yes", cancelLabel: "No", danger: true }))) return;
    await dataOf(bridge.config.clearAllData());
    await dispatch(logoutLocally());
  }

  return (
    <SettingsPage title="Advance Settings" onCancel={() => navigate("/")}>
      <SettingsSection title="Clear Data">
        <Group>
          <ToolButton label="Clear" icon={IconTrash} color="red" onClick={clear} />
        </Group>
      </SettingsSection>
    </SettingsPage>
  );
}
