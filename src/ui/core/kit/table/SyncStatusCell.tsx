import { Group, Tooltip } from "@mantine/core";
import { IconAlertTriangle, IconCloudCheck, IconCloudUp, IconCloudX } from "@tabler/icons-react";
import type { MouseEvent, ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";

interface SyncColumns {
  sync_status?: string | null;
  syncstamp?: number | string | null;
  sync_message?: string | null;
}

const looks = new Map([
  ["queued", { label: "Queued", color: "blue-6", icon: IconCloudUp }],
  ["synced", { label: "Synced", color: "green-6", icon: IconCloudCheck }],
  ["errored", { label: "Errored", color: "red-6", icon: IconCloudX }],
  ["validation_failed", { label: "Validation failed", color: "orange-8", icon: IconAlertTriangle }],
]);

/** A tap on the sign asks for the reason, and not for the row. A mouse need not click for it. */
function keepTap(event: MouseEvent) {
  if ("pointerType" in event.nativeEvent && event.nativeEvent.pointerType === "touch") event.stopPropagation();
}

function SyncStatusIcon({ row }: { row: SyncColumns }) {
  // Only the server gives a row its stamp. The row keeps it when a later change is refused.
  const isRefused = row.sync_status === "validation_failed" || row.sync_status === "errored";
  const status = isRefused || row.syncstamp === null ? row.sync_status : "synced";
  const look = looks.get(status ?? "");
  if (!look) return null;
  const label = (isRefused && row.sync_message) || translate(look.label);
  return (
    <Tooltip label={label}>
      <look.icon
        role="img"
        aria-label={label}
        size={16}
        stroke={1.7}
        color={`var(--mantine-color-${look.color})`}
        style={{ flex: "none" }}
        onClick={isRefused ? keepTap : undefined}
      />
    </Tooltip>
  );
}

/** A cell's content with the row's synchronisation state at its right. */
export function SyncStatusCell({ row, children }: { row: SyncColumns; children?: ReactNode }) {
  return (
    <Group gap="xs" justify="space-between" wrap="nowrap">
      {children}
      <SyncStatusIcon row={row} />
    </Group>
  );
}
