/*
 * Breaks slot revenue down into four kinds of slots and a net line, on screen and as a CSV file.
 * One record of figures arrives through the shared slot hook and is spread into five lines, which
 * the columns then write.
 */
import { Text } from "@mantine/core";
import type { ReservationRevenue } from "#shared/records/bookings.ts";
import { slotRevenue } from "#ui/bookings/index.ts";
import { translate } from "#ui/i18n/index.ts";
import { columnsOf } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { FigureText } from "../frame/Figures.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import type { Choice, FigureColor } from "../frame/report.ts";
import { slotPeriods, useSlotReport } from "./periods.ts";

interface Line {
  label: string;
  /** The number of slots; the net revenue has none. */
  count?: number;
  amount: number;
  color: FigureColor;
}

/**
 * Each kind is the start of two field names, so "booked" reads booked_slots_count and
 * booked_slots_amount. The const assertion keeps the literals, which lets the compiler check those
 * names.
 */
const kinds = [
  { kind: "available", label: "Available Slots", color: "green" },
  { kind: "booked", label: "Booked Slots", color: "green" },
  { kind: "unbooked", label: "Unbooked Slots", color: "red" },
  { kind: "maintenance", label: "Maintenance Loss", color: "red" },
] as const;

const linesOf = (figures: ReservationRevenue): Line[] => [
  ...kinds.map(({ kind, ...look }) => ({
    ...look,
    count: figures[`${kind}_slots_count`],
    amount: figures[`${kind}_slots_amount`],
  })),
  { label: "Net Revenue", amount: figures.revenue, color: figures.revenue < 0 ? "red" : "green" },
];

/**
 * A count of 0 is still written, as in "Booked Slots (0)"; a missing one leaves the bare name.
 */
const withCount = (name: string, count?: number) => (count === undefined ? name : `${name} (${count})`);
/**
 * The missing count marks the net revenue, which is set bolder than the rest.
 */
const weightOf = ({ count }: Line) => (count === undefined ? 700 : undefined);

const { text, money } = columnsOf<Line>();

/**
 * Sorting is off in both columns so that the net revenue stays at the bottom.
 */
const columns = [
  text("PARTICULARS", ({ label, count }) => withCount(label, count), {
    sortable: false,
    // The label is translated before the count is added, because the joined text would vary with
    // the number.
    cell: (line) => <Text fw={weightOf(line)}>{withCount(translate(line.label), line.count)}</Text>,
  }),
  money("AMOUNT", "amount", {
    sortable: false,
    cell: (line) => (
      <Text fw={weightOf(line) ?? 600}>
        <FigureText value={line.amount} color={line.color} />
      </Text>
    ),
  }),
];

function useData(choice: Choice) {
  return useSlotReport(slotRevenue, choice);
}

export default reportScreen({
  title: "Slot Reservation Revenue",
  periods: slotPeriods,
  useData,
  rowsOf: linesOf,
  columns,
  csv: {
    baseName: "slot-reservation-revenue-",
    filterTexts: periodTexts,
    // The empty third column makes the table as wide as the line of filters above it.
    columns: [...columns, { csvHeader: "", csvValue: () => "" }],
  },
});
