import { Group, Paper, SimpleGrid, Text, ThemeIcon } from "@mantine/core";
import type { Icon } from "@tabler/icons-react";
import { Children, type ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";
import type { Trend } from "./trend.ts";

interface MetricCardProps {
  label: string;
  value: ReactNode;
  trend?: Trend;
  /** A few grey words after the value, such as "from 12 parties". */
  note?: string;
  icon?: Icon;
  color?: string;
}

export function MetricCard({ label, value, trend, note, icon: CardIcon, color }: MetricCardProps) {
  return (
    <Paper withBorder role="group" aria-label={translate(label)} px="sm" py={8}>
      <Group gap="sm" wrap="nowrap">
        {CardIcon && (
          <ThemeIcon variant="light" color={color} size={32} radius="md">
            <CardIcon size={18} stroke={1.7} />
          </ThemeIcon>
        )}
        <div style={{ minWidth: 0 }}>
          <Text size="xs" c="dimmed" truncate>
            {translate(label)}
          </Text>
          <Group gap="0 6px" align="baseline" title={trend?.tooltip}>
            <Text component="div" size="lg" lh={1.3} fw={600}>
              {value}
            </Text>
            {(trend || note) && (
              <Text size="xs" c={trend?.color ?? "dimmed"} fw={trend && 500} truncate>
                {trend?.text ?? note}
              </Text>
            )}
          </Group>
        </div>
      </Group>
    </Paper>
  );
}

/** A row of equally wide tiles above a list. */
export function SummaryStrip({ children }: { children: ReactNode }) {
  return (
    <SimpleGrid cols={Children.toArray(children).length} spacing="sm">
      {children}
    </SimpleGrid>
  );
}
