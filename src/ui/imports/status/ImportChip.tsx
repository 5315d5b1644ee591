import { Badge, CloseButton, Group, Loader, Popover, Text } from "@mantine/core";
import { useState } from "react";
import { allImportKinds, importKinds } from "#shared/imports/kinds.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { backgroundText } from "../kinds.ts";
import { selectIsRunning } from "./store.ts";

/** Stands in every title bar while an import runs. */
export function ImportChip() {
  const kind = useAppSelector((state) => allImportKinds.find((each) => selectIsRunning(state, each)));
  const [isOpen, setIsOpen] = useState(false);
  if (!kind) return null;
  const label = translate(importKinds[kind].label);
  return (
    <Popover opened={isOpen} onChange={setIsOpen} width={300} position="bottom-end" shadow="md">
      <Popover.Target>
        <Badge
          component="button"
          fw={500}
          leftSection={<Loader size={10} />}
          style={{ cursor: "pointer" }}
          onClick={() => setIsOpen(!isOpen)}
        >
          {translate("Importing...")}
        </Badge>
      </Popover.Target>
      <Popover.Dropdown>
        <Group justify="space-between">
          <Text size="xs" c="dimmed">{`${translate("Type")}: ${label}`}</Text>
          <CloseButton size="sm" aria-label={translate("Close")} onClick={() => setIsOpen(false)} />
        </Group>
        <Text fw={600}>{`${label} ${translate("import in progress")}`}</Text>
        <Text c="dimmed">{backgroundText(kind)}</Text>
      </Popover.Dropdown>
    </Popover>
  );
}
