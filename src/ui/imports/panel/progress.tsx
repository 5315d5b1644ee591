/*
 * Shows that an import is running, as a dialog or as a single line, and asks before the user
 * leaves the page meanwhile. Neither part starts, stops or follows the job itself: the overlay
 * draws what its props say and remembers only that it was closed.
 */
import { Button, Group, Loader, Stack, Text, Title } from "@mantine/core";
import { useState } from "react";
import { type ImportKind, importKinds } from "#shared/imports/kinds.ts";
import { formatAmount } from "#shared/values/money.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { translate } from "#ui/i18n/index.ts";
import { backgroundText, resourceLabel } from "../kinds.ts";

interface OverlayProps {
  kind: ImportKind;
  total?: number;
  /** Another dialog is open, which it must not hide. */
  isCovered: boolean;
}

/** It is mounted for one job, so once closed it stays closed, and leaves a line in the panel. */
export function ImportProgressOverlay({ kind, total, isCovered }: OverlayProps) {
  // Nothing sets this back to false, so the next job needs a new mount, for instance through
  // another key.
  const [isClosed, setIsClosed] = useState(false);
  const close = () => setIsClosed(true);
  const title = `${translate(importKinds[kind].label)} ${translate("importing...")}`;
  // Being covered changes no state, so the dialog returns once the other one is gone, unless the
  // user has closed it.
  if (isClosed || isCovered) {
    return (
      <Group role="status" gap="sm">
        <Loader size="xs" />
        {title}
      </Group>
    );
  }
  // Clicks outside don't close it. A total of 0 is left out like a missing one.
  return (
    <Dialog size={420} withCloseButton={false} closeOnClickOutside={false} onClose={close}>
      <Stack align="center" gap="sm" ta="center" py="md">
        <Loader />
        <Title order={2} size="h3">
          {title}
        </Title>
        {Boolean(total) && <Text fw={500}>{`${translate("Total records")}: ${formatAmount(total)}`}</Text>}
        <Text c="dimmed">{backgroundText(kind)}</Text>
        <Button variant="default" onClick={close}>
          {translate("Close")}
        </Button>
      </Stack>
    </Dialog>
  );
}

/**
 * Returns what `confirm` gives, so the caller has to wait for the answer before leaving.
 */
export const confirmLeavingImport = (kind: ImportKind) =>
  confirm({
    title: "Import In Progress",
    message: `${resourceLabel(kind)} ${translate("import is currently in progress. Leaving this page may interrupt the import process. Do you want to continue?")}`,
    confirmLabel: "YES",
    cancelLabel: "NO",
  });
