import { Anchor, Group, Stack, Text } from "@mantine/core";
import type { ReactNode } from "react";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";

export function LinkButton({ label, onClick }: { label: string; onClick(): unknown }) {
  return (
    <Anchor component="button" type="button" size="xs" ta="left" onClick={onClick}>
      {translate(label)}
    </Anchor>
  );
}

/** Stands for a field that is folded away. Its text is saved all the same, so its beginning stays in view. */
export function FoldedLink({ text, ...link }: { label: string; text: string; onClick(): unknown }) {
  return (
    <Stack gap={0} align="flex-start">
      <LinkButton {...link} />
      <Text size="xs" c="dimmed" lineClamp={1}>
        {text}
      </Text>
    </Stack>
  );
}

/** The heading of a block of the form, with its links at the right. */
export function BlockHeading({ title, beside, children }: { title: string; beside?: ReactNode; children?: ReactNode }) {
  return (
    <Group gap="xs" wrap="nowrap" mih={20}>
      <Text size="xs" fw={600} c="dimmed" textWrap="nowrap">
        {translate(title)}
      </Text>
      {beside}
      <Group gap="sm" wrap="nowrap" ml="auto">
        {children}
      </Group>
    </Group>
  );
}

interface FigureRowProps {
  label: string;
  amount: number;
  color?: string;
  isMain?: boolean;
  children?: ReactNode;
}

export function FigureRow({ label, amount, color, isMain, children }: FigureRowProps) {
  return (
    <Group gap="sm" wrap="nowrap">
      <Text fw={isMain ? 600 : undefined}>{translate(label)}</Text>
      {children}
      <Text
        component="output"
        aria-live="off"
        aria-label={translate(label)}
        ml="auto"
        c={color}
        fw={isMain ? 600 : undefined}
        size={isMain ? "lg" : "sm"}
      >
        <PriceText fixed price={amount} />
      </Text>
    </Group>
  );
}
