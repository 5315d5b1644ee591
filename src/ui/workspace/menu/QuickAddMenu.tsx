/*
 * Offers the commands that carry a quick-add entry in a dropdown, divided into sections. The
 * commands come already filtered for the user, and choosing one hands it back to the same hook to
 * be started. Without any entry the button is not drawn at all.
 */
import { Button, Menu } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { Fragment } from "react";
import { translate } from "#ui/i18n/index.ts";
import { useCommands } from "./useCommands.tsx";

/**
 * The sections appear in this order. The titles must equal the entries' `section` exactly, as an
 * entry is drawn only beneath a matching title.
 */
const sections = [{ title: "General" }, { title: "Sales" }, { title: "Purchase" }, { title: "Subscription" }];

export function QuickAddMenu() {
  const { commands, start } = useCommands();
  // Each entry keeps its command, which `start` needs later. Sorting once over all entries is
  // enough, because the filter for each section keeps their order.
  const entries = commands
    .flatMap((command) => (command.quickAdd ? [{ ...command.quickAdd, command }] : []))
    .sort((a, b) => a.order - b.order);
  if (entries.length === 0) return null;

  // Sections without entries go first, so that the divider, drawn before all but the first, never
  // stands at the top or twice in a row.
  const filled = sections.filter(({ title }) => entries.some((entry) => entry.section === title));
  return (
    <Menu position="bottom-end" width="target">
      <Menu.Target>
        <Button mx="sm" mb="xs" flex="none" leftSection={<IconPlus size={16} />}>
          {translate("Quick Add")}
        </Button>
      </Menu.Target>
      <Menu.Dropdown mah="75dvh" style={{ overflowY: "auto" }}>
        {filled.map(({ title }, index) => (
          <Fragment key={title}>
            {index > 0 && <Menu.Divider />}
            <Menu.Label>{translate(title)}</Menu.Label>
            {entries
              .filter((entry) => entry.section === title)
              .map(({ label, command }) => (
                <Menu.Item key={label} py={5} onClick={() => start(command)}>
                  {translate(label)}
                </Menu.Item>
              ))}
          </Fragment>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}
