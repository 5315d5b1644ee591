/*
 * Frames a chart or list in a titled section with optional controls and a caption. The title is
 * translated here, but the caption is shown as it comes, so it must arrive translated. The
 * caller's paper props are spread last and win over the defaults, such as a `mih` of 240 over 300.
 */
import { Group, Paper, type PaperProps, Stack, Text, Title } from "@mantine/core";
import type { ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";

interface ChartCardProps extends PaperProps {
  title: string;
  caption?: string;
  /** The card's own selects, at the right of its title. */
  controls?: ReactNode;
  children: ReactNode;
}

export function ChartCard({ title, caption, controls, children, ...paper }: ChartCardProps) {
  return (
    <Paper component="section" aria-label={translate(title)} withBorder p="md" miw={0} mih={300} {...paper}>
      <Stack gap="sm" h="100%">
        <div>
          <Group justify="space-between" gap="xs" wrap="nowrap" mih={32}>
            <Title order={2} size="h3">
              {translate(title)}
            </Title>
            <Group gap="xs" wrap="nowrap">
              {controls}
            </Group>
          </Group>
          {caption && (
            <Text size="xs" c="dimmed">
              {caption}
            </Text>
          )}
        </div>
        {children}
      </Stack>
    </Paper>
  );
}
