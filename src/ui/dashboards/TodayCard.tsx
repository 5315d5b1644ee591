/*
 * Draws titled rows of cards that hold a sentence around a highlighted figure. The card sets a CSS
 * variable from its colour and the highlight inside reads it, so the colour need not be passed
 * through the sentence. A row puts a read failure above its cards and still draws them.
 */
import { Group, Paper, Text, ThemeIcon, Title, UnstyledButton } from "@mantine/core";
import type { Icon } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { ReadFailure } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";

interface TodayRowProps {
  title: string;
  /** Stands at the right of the title. */
  action?: ReactNode;
  error?: string;
  children: ReactNode;
}

/** A titled row of `TodayCard`s. */
export function TodayRow({ title, action, error, children }: TodayRowProps) {
  return (
    <section aria-label={translate(title)} style={{ display: "grid", gap: "var(--mantine-spacing-xs)" }}>
      <Group justify="space-between" align="flex-end">
        <Title order={2} size="h3">
          {translate(title)}
        </Title>
        {action}
      </Group>
      <ReadFailure error={error} />
      <SummaryStrip>{children}</SummaryStrip>
    </section>
  );
}

/** The figure in a card's sentence. It takes the card's colour. */
export function Highlight({ children }: { children: ReactNode }) {
  // Needs an ancestor that sets `--figure-color`, as `TodayCard` does; without one the text keeps
  // the inherited colour.
  return (
    <Text span size="lg" lh={1.2} fw={600} c="var(--figure-color)" textWrap="nowrap">
      {children}
    </Text>
  );
}

interface TodayCardProps {
  icon: Icon;
  /**
   * A Mantine colour name, not a CSS colour: "green" becomes `var(--mantine-color-green-8)`, and a
   * hex value would name no variable.
   */
  color: string;
  onClick?(): unknown;
  children: ReactNode;
}

export function TodayCard({ icon: CardIcon, color, onClick, children }: TodayCardProps) {
  const card = (
    <Paper withBorder p="sm" h="100%" style={{ "--figure-color": `var(--mantine-color-${color}-8)` }}>
      <Group gap="sm" wrap="nowrap" h="100%">
        <ThemeIcon variant="light" color={color} size={36} radius="xl">
          <CardIcon size={19} stroke={1.7} />
        </ThemeIcon>
        <Text>{children}</Text>
      </Group>
    </Paper>
  );
  // Without a handler the card stays plain, so keyboard and screen reader do not meet a button
  // that does nothing.
  return onClick ? <UnstyledButton onClick={onClick}>{card}</UnstyledButton> : card;
}
