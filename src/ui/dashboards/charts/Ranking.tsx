/*
 * Draws points as a numbered list with a bar for each, measured against the largest value. Nothing
 * here sorts them: the rank is the position in the array, so the caller must pass the best first.
 */
import { Group, Progress, Stack, Text, ThemeIcon, Tooltip } from "@mantine/core";
import { formatAmount } from "#shared/values/money.ts";
import { PriceText, useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { Point } from "./axis.ts";

/** Even the smallest entry gets a bar that can be seen. */
const LEAST_SHARE = 4;

interface RankingProps {
  points: Point[];
  isMoney: boolean;
  /** Names the values in a tooltip, which also has their paise. */
  seriesLabel?: string;
}

/** The best entries in order, each with a bar that compares it with the best. */
export function Ranking({ points, isMoney, seriesLabel }: RankingProps) {
  const formatPrice = useFormatPrice();
  // Gives no text without a `seriesLabel`; the tooltip is then disabled too.
  const tipOf = (value: number) =>
    seriesLabel && `${translate(seriesLabel)}: ${isMoney ? formatPrice(value) : formatAmount(value)}`;
  // The floor of 1 prevents a division by zero when all values are 0, and gives an empty list a
  // finite best. Values of 200, 50 and 2 get bars of 100, 25 and 4 percent, the last lifted from 1
  // by `LEAST_SHARE`.
  const best = Math.max(1, ...points.map(({ value }) => value));
  // The rank also serves as the React key, which stays unique when two entries share a label.
  const ranked = points.map((point, index) => ({ ...point, rank: index + 1 }));
  return (
    <Stack component="ol" m={0} p={0} gap="sm" flex={1} justify={points.length >= 5 ? "space-around" : undefined}>
      {ranked.map(({ rank, label, value }) => (
        <Tooltip key={rank} label={tipOf(value)} disabled={!seriesLabel}>
          <Group component="li" gap="sm" wrap="nowrap">
            <ThemeIcon variant={rank === 1 ? "filled" : "light"} radius="xl" size={26} fz="xs" fw={600}>
              {rank}
            </ThemeIcon>
            <Stack gap={3} flex={1} miw={0}>
              <Group justify="space-between" gap="sm" wrap="nowrap">
                <Text truncate title={label}>
                  {label}
                </Text>
                <Text fw={600}>{isMoney ? <PriceText price={value} roundOff /> : formatAmount(value)}</Text>
              </Group>
              <Progress
                aria-hidden
                size={5}
                color="brand.4"
                bg="gray.1"
                value={Math.max(LEAST_SHARE, (100 * value) / best)}
              />
            </Stack>
          </Group>
        </Tooltip>
      ))}
    </Stack>
  );
}
