import { Text } from "@mantine/core";
import type { ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";

/** One labelled value of a record's details; an empty one reads "-". */
export function Detail({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div>
      <Text size="xs" c="dimmed">
        {translate(label)}
      </Text>
      <Text component="div" fw={500} style={{ overflowWrap: "anywhere" }}>
        {children === 0 ? 0 : children || "-"}
      </Text>
    </div>
  );
}
