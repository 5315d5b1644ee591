/*
 * Draws a titled, bordered section that sets its children out in two columns, and a price followed
 * by a small dimmed note on its tax mode. Neither component keeps state; what they show follows
 * from their props.
 */
import { Paper, SimpleGrid, Text, Title } from "@mantine/core";
import type { ReactNode } from "react";
import { isFlagOnByDefault } from "#shared/flags.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";

/** A titled group of `Detail`s. */
export function DetailPanel({ title, children }: { title: string; children: ReactNode }) {
  // The title arrives untranslated, and translating it here for both the heading and the
  // `aria-label` keeps the two the same.
  return (
    <Paper withBorder component="section" aria-label={translate(title)} p="md">
      <Title order={3} fz="md" mb="sm">
        {translate(title)}
      </Title>
      <SimpleGrid cols={2} verticalSpacing="sm">
        {children}
      </SimpleGrid>
    </Paper>
  );
}

export function PriceWithTaxMode({ price, included }: { price: number | null; included: number | null }) {
  return (
    <>
      <PriceText price={price} />{" "}
      <Text span size="xs" c="dimmed">
        {isFlagOnByDefault(included) ? translate("With Tax") : translate("Without Tax")}
      </Text>
    </>
  );
}
