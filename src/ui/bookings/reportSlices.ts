/*
 * Fetches two reports on reservations, a summary by rows and the revenue, each by posting the same
 * kind of request to the server. Each slice passes on just the report, without the object around
 * it.
 */
import type { ReservationRevenue, ReservationSummaryRow } from "#shared/records/bookings.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { bookingKinds, setupKinds } from "./requests.ts";

export interface SlotReportRequest {
  from_date: string;
  to_date: string;
  date_selector: string;
}

/**
 * Reports depend on the slots as well as on their bookings, so a change to a product, a voucher or
 * a payment reloads them.
 */
const watches = [...setupKinds, ...bookingKinds];

/**
 * An answer without a summary becomes an empty list, so readers can loop over the result.
 */
export const slotSummary = querySlice(
  "slotSummary",
  "slotSummary/fetch",
  async (request: SlotReportRequest, { server }) =>
    (await server.post<{ reservation_summary?: ReservationSummaryRow[] }>("reservation/summary", request))
      .reservation_summary ?? [],
  { logAs: "Error while fetching slot summary", watches },
);

export const slotRevenue = querySlice(
  "slotReservation",
  "slotReservation/fetch",
  async (request: SlotReportRequest, { server }) =>
    (await server.post<{ reservation_revenue: ReservationRevenue }>("reservation/revenue", request))
      .reservation_revenue,
  { logAs: "Error while fetching reservation", watches },
);
