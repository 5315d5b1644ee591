/*
 * Pairs a check-in or check-out time with a coloured arrow icon, and names the two entry types for
 * the places that list them.
 */
import { Group } from "@mantine/core";
import { IconLogin2, IconLogout } from "@tabler/icons-react";
import type { ReactNode } from "react";
import type { EntryType } from "#shared/records/staff.ts";

/**
 * The Record type makes the compiler demand a label for each entry type.
 */
export const entryLabels: Record<EntryType, string> = { "Check In": "Check In", "Check Out": "Check Out" };

/** A check-in's or check-out's time behind its sign. */
export function CheckTime({ type, children }: { type: EntryType; children: ReactNode }) {
  const [Sign, color] = type === "Check In" ? [IconLogin2, "green"] : [IconLogout, "red"];
  return (
    <Group gap="xs" wrap="nowrap">
      <Sign size={16} color={`var(--mantine-color-${color}-7)`} />
      {children}
    </Group>
  );
}
