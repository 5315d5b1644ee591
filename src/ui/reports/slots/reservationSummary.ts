/*
 * Shows reservation counts and revenue per block. useData hands the chosen period to
 * useSlotReport, and the rows that come back go straight to the columns, which serve both the
 * screen and the CSV.
 */
import type { ReservationSummaryRow } from "#shared/records/bookings.ts";
import { slotSummary } from "#ui/bookings/index.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import type { Choice } from "../frame/report.ts";
import { slotPeriods, useSlotReport } from "./periods.ts";

const { text, quantity, summed } = columnsOf<ReservationSummaryRow>();

function useData(choice: Choice) {
  return useSlotReport(slotSummary, choice);
}

/**
 * slotSummary.ts spreads this definition into a second screen, so a change to the columns, the
 * data or the CSV name reaches that one too.
 */
export default reportScreen({
  title: "Slot Reservation Summary",
  periods: slotPeriods,
  useData,
  rowsOf: (rows) => rows,
  columns: [
    text("BLOCK NAME", "block_name"),
    quantity("TOTAL RESERVATION", "total_reservations", { csvHeader: "TOTAL RESERVATIONS", write: written.orZero }),
    summed("TOTAL REVENUE", "total_revenue"),
  ],
  csv: { baseName: "slot-reservation-summary", filterTexts: periodTexts },
});
