import { Paper, SimpleGrid, Text, Title } from "@mantine/core";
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

/** A titled group of `Detail`s. */
export function DetailPanel({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  return (
    <Paper withBorder component="section" aria-label={translate(title)} p="md">
      <Title order={3} fz="md" mb="sm">
        {translate(title)}
        {note && (
          <Text span c="dimmed" ml="xs">
            {note}
          </Text>
        )}
      </Title>
      <SimpleGrid cols={2} verticalSpacing="sm">
        {children}
      </SimpleGrid>
    </Paper>
  );
}
