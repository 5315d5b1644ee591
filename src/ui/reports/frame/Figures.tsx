/*
 * Draws the row of totals above a report. Figures asks each figure for its value from the data and
 * filters, and FigureText gives a number its colour, format and arrow; text goes into the card as
 * it is. An optional hint opens from a button at the end of the row.
 */
import { ActionIcon, Group, Text, Tooltip } from "@mantine/core";
import { IconArrowDown, IconArrowUp, IconInfoCircle } from "@tabler/icons-react";
import { useMemo } from "react";
import { formatQuantity } from "#shared/values/money.ts";
import { MetricCard } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { Figure, FigureColor, Sheet } from "./report.ts";

interface FigureTextProps extends Pick<Figure<unknown>, "isPlain" | "hasArrow"> {
  value: number;
  color?: FigureColor;
}

export function FigureText({ value, color, isPlain, hasArrow }: FigureTextProps) {
  // Zero gets no colour, so the text keeps that of its surroundings.
  const colorOfSign = value < 0 ? "red" : value > 0 ? "green" : undefined;
  const shade = color === "bySign" ? colorOfSign : color;
  // Zero would pick the upward arrow here, but the check below draws none for it.
  const Arrow = value < 0 ? IconArrowDown : IconArrowUp;
  return (
    <Text span inherit c={shade && `${shade}.8`} textWrap="nowrap">
      {isPlain ? formatQuantity(value) : <PriceText fixed price={value} />}
      {hasArrow && value !== 0 && <Arrow size="0.95em" style={{ marginLeft: 4, verticalAlign: "-0.1em" }} />}
    </Text>
  );
}

interface FiguresProps<Data, Filters> extends Pick<Sheet<Data, never, Filters>, "figures" | "hint"> {
  data: Data | undefined;
  filters: Filters;
}

/** A sheet's totals. Until it has been read they are dashes: a zero would pass for a figure. */
export function Figures<Data, Filters>({ figures, hint, data, filters }: FiguresProps<Data, Filters>) {
  // Unread data gives an empty list, so each lookup by index finds nothing and falls back to "-".
  // The values keep the order of the figures, which is what pairs them up.
  const values = useMemo(
    () => (data === undefined ? [] : figures?.map((figure) => figure.value(data, filters))),
    [figures, data, filters],
  );
  // Stands after useMemo because React needs the same hooks to run on each render, with figures or
  // without.
  if (!figures) return null;
  return (
    <Group gap="xs" wrap="nowrap" align="flex-start">
      <Group gap="xs" flex={1}>
        {figures.map(({ label, color, isPlain, hasArrow }, index) => {
          const value = values?.[index];
          // A colour may depend on the filters, for instance on the type of voucher chosen, so it
          // is settled here before FigureText sees it.
          const look = { isPlain, hasArrow, color: typeof color === "function" ? color(filters) : color };
          return (
            <MetricCard
              key={label}
              label={label}
              value={typeof value === "number" ? <FigureText value={value} {...look} /> : (value ?? "-")}
            />
          );
        })}
      </Group>
      {hint && (
        <Tooltip
          multiline
          w={380}
          position="bottom-end"
          events={{ hover: true, focus: true, touch: true }}
          label={hint.map(({ message }) => <div key={message}>{translate(message)}</div>)}
        >
          <ActionIcon variant="default" size="lg" aria-label={translate("Information")}>
            <IconInfoCircle size={18} stroke={1.7} />
          </ActionIcon>
        </Tooltip>
      )}
    </Group>
  );
}
