/*
 * Shows the keyboard shortcuts in a popover that a button or Alt+K toggles and Escape closes. The
 * open state lives in the menu alone, while the legend it shows is also exported and needs only
 * the features' context. Its "Create" rows are gathered from the features' commands; the rows of
 * the other groups are fixed texts, bound to no key here.
 */
import { ActionIcon, Divider, Group, Kbd, Popover, ScrollArea, Stack, Text, Tooltip } from "@mantine/core";
import { useDisclosure, useHotkeys } from "@mantine/hooks";
import { IconKeyboard } from "@tabler/icons-react";
import { memo, use } from "react";
import { translate } from "#ui/i18n/index.ts";
import { FeaturesContext } from "../../routing/feature.ts";
import { onlyNames } from "../tips.ts";

/**
 * Plain text for the legend: changing a key here changes no behaviour, so keep these rows in step
 * with what the forms really answer to.
 */
const formShortcuts = [
  { label: "Add Party", keys: "shift+Y" },
  { label: "Add Item", keys: "shift+M" },
  { label: "Save", keys: "alt+Enter" },
  { label: "Cancel", keys: "Escape" },
  { label: "Next item", keys: "Enter" },
  { label: "Move Rows", keys: "Up / Down" },
  { label: "Go to next field", keys: "Tab" },
  { label: "Go to prev field", keys: "shift+Tab" },
];

/**
 * Only the first letter is raised, and each plus gets its spaces: "shift+Tab" becomes "Shift +
 * Tab", while "Up / Down" stays as it is.
 */
const keyText = (keys: string) => keys.replace(/^\w/, (first) => first.toUpperCase()).replaceAll("+", " + ");

/**
 * The keys text also serves as the React key, so no two rows of one group may share it.
 */
function ShortcutGroup({ title, rows }: { title: string; rows: { label: string; keys: string }[] }) {
  return (
    <Stack gap={4}>
      <Divider label={translate(title)} labelPosition="left" />
      {rows.map(({ label, keys }) => (
        <Group key={keys} justify="space-between" wrap="nowrap">
          <Text>{translate(label)}</Text>
          <Kbd size="sm">{keyText(keys)}</Kbd>
        </Group>
      ))}
    </Stack>
  );
}

/** The legend of the page-wide shortcuts, drawn from the same commands that answer them. */
export function ShortcutLegend() {
  // A command without a shortcut, or whose shortcut has no legend, gives no row. The sort works in
  // place, but on the new array that flatMap made, so the context's own lists keep their order.
  const createShortcuts = use(FeaturesContext)
    .flatMap(({ commands }) => commands ?? [])
    .flatMap(({ shortcut }) => (shortcut?.legend ? [{ ...shortcut.legend, keys: shortcut.keys }] : []))
    .sort((a, b) => a.order - b.order);
  return (
    <Stack gap="sm">
      <ShortcutGroup title="Create" rows={createShortcuts} />
      <ShortcutGroup title="Create Invoice Form Actions" rows={formShortcuts} />
      <ShortcutGroup
        title="Payments, bookings, memberships, settings"
        rows={[{ label: "Go to next field", keys: "Enter" }]}
      />
      <ShortcutGroup title="Other forms" rows={[{ label: "Save", keys: "Enter" }]} />
    </Stack>
  );
}

export const KeyboardShortcutsMenu = memo(function KeyboardShortcutsMenu() {
  // The empty list of ignored tags lets both keys work while the user types in a field, where the
  // hook would by default stay silent.
  const [opened, { toggle, close }] = useDisclosure();
  // The list itself hears Escape only once it has taken the keyboard.
  useHotkeys(
    [
      ["alt+K", toggle],
      ["Escape", close, { preventDefault: false }],
    ],
    [],
  );
  return (
    <Popover opened={opened} onDismiss={close} position="bottom-end" shadow="md" width={300} trapFocus returnFocus>
      <Tooltip {...onlyNames} label={translate("Keyboard shorctcuts")} position="left" disabled={opened}>
        <Popover.Target>
          <ActionIcon aria-label={translate("Keyboard shortcuts")} onClick={toggle}>
            <IconKeyboard size={20} stroke={1.6} />
          </ActionIcon>
        </Popover.Target>
      </Tooltip>
      <Popover.Dropdown>
        <Text fw={600} mb="xs">
          {translate("Keyboard shortcuts")}
        </Text>
        <ScrollArea.Autosize mah="min(600px, 75dvh)" scrollbars="y">
          <ShortcutLegend />
        </ScrollArea.Autosize>
      </Popover.Dropdown>
    </Popover>
  );
});
