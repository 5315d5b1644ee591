/*
 * Draws one series of points as bars or as an area, with a tooltip for the hovered point.
 * `useZoom` holds the zoom: both shapes draw its `shown` points, but only the area chart gets its
 * mouse handlers and shades the span of a drag. The reset button appears while fewer points are
 * shown than were given.
 */
import { AreaChart, BarChart } from "@mantine/charts";
import { Box, Button, Paper, Text } from "@mantine/core";
import { ReferenceArea } from "recharts";
import { formatAmount, formatCompact } from "#shared/values/money.ts";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { Point } from "./axis.ts";
import { useZoom } from "./useZoom.ts";

export interface Series {
  label: string;
  shape: "bars" | "area";
  isMoney: boolean;
}

/** Without room above it, the highest label is pushed off its line. */
const room = { margin: { top: 10, right: 5, bottom: 5, left: 5 } };

/**
 * Only an undefined `count` leaves out the brackets, so a count of 0 is still shown as "(0)".
 */
function PointTip({ point, series }: { point: Point; series: Series }) {
  const formatPrice = useFormatPrice();
  const value = series.isMoney ? formatPrice(point.value) : formatAmount(point.value);
  return (
    <Paper withBorder shadow="sm" px="sm" py="xs">
      <Text size="xs" c="dimmed">{`${point.label} · ${translate(series.label)}`}</Text>
      <Text fw={600}>{point.count === undefined ? value : `${value} (${point.count})`}</Text>
    </Paper>
  );
}

/** Values along days, months or hours. It fills the rest of its card; dragging across an area chart zooms in. */
export function TimeChart({ points, series }: { points: Point[]; series: Series }) {
  // `dragged` is a pair of point labels. The reference area can take them as its `x1` and `x2`
  // because the axis is keyed by `label`.
  const { shown, dragged, handlers, reset } = useZoom(points);
  // Both shapes share these settings. The absolute position makes the chart take the size of the
  // box without stretching it, and the box's least height of 160 keeps it from collapsing.
  const chart = {
    pos: "absolute" as const,
    inset: 0,
    data: shown,
    dataKey: "label",
    series: [{ name: "value", color: "brand.6" }],
    tickLine: "none" as const,
    gridColor: "gray.3",
    yAxisProps: {
      width: 44,
      allowDecimals: series.isMoney,
      // The axis is 44 wide whatever the values, so its ticks need the compact form.
      tickFormatter: (value: number) => String(formatCompact(value)),
    },
    tooltipProps: {
      // The hovered entry is `payload[0]`, and the point lies in that entry's own `payload`. If
      // the list is empty or absent, no tip is drawn.
      content: ({ payload }: { payload?: readonly { payload?: Point }[] }) =>
        payload?.[0]?.payload && <PointTip point={payload[0].payload} series={series} />,
    },
  };
  return (
    <Box pos="relative" flex={1} mih={160}>
      {series.shape === "bars" ? (
        <BarChart
          barChartProps={room}
          {...chart}
          xAxisProps={{ minTickGap: 16, interval: "equidistantPreserveStart" }}
          maxBarWidth={36}
          barProps={{ radius: [3, 3, 0, 0] }}
        />
      ) : (
        <AreaChart
          areaChartProps={{ ...room, ...handlers }}
          style={{ userSelect: "none" }}
          {...chart}
          xAxisProps={{ minTickGap: 16 }}
          withDots={false}
          curveType="monotone"
        >
          {dragged && <ReferenceArea x1={dragged[0]} x2={dragged[1]} fill="var(--brand-color)" fillOpacity={0.12} />}
        </AreaChart>
      )}
      {reset && (
        <Button pos="absolute" top={0} right={0} size="compact-xs" variant="default" onClick={reset}>
          {translate("Reset")}
        </Button>
      )}
    </Box>
  );
}
