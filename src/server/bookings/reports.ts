/*
 * Answers two reports over a period of days: booked reservations and their revenue per block, and
 * a split of the slots into booked, unbooked and in maintenance. The request body becomes a
 * `DayRange` first. Both reports take the money for bookings from the query in `summarize`, so
 * they agree on revenue. The worth of unsold slots is reckoned from the blocks' current prices,
 * day by day, with the values kept per kind of day.
 */
import { z } from "zod";
import { type BookingTerms, type DayKind, dayKindOf, slotPriceFor, withGst } from "#shared/bookings/pricing.ts";
import { isUnderMaintenance } from "#shared/bookings/schedule.ts";
import type { Block, ReservationRevenue, ReservationSummaryRow } from "#shared/records/bookings.ts";
import { addDays, daysBetween, localDay } from "#shared/time/dates.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { isFlagOnByDefault } from "#shared/values/flags.ts";
import { fromPaise, sumMoney, toPaise } from "#shared/values/money.ts";
import type { Database } from "../frame/database.ts";
import { boundField } from "../frame/fields.ts";
import { invalid } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";
import { readSetting } from "../settings/settings.ts";
import { holidayDays } from "../staff/holidays.ts";
import { listTaxes } from "../taxes/area.ts";
import { listBlocks } from "./setup/reads.ts";

/** The revenue report visits every slot on every day. */
const MOST_DAYS = 3660;

/**
 * Two equal dates are allowed and make a period of one day, since the last day belongs to the
 * period.
 */
const periodField = z
  .object({ from_date: boundField, to_date: boundField })
  .refine(({ from_date, to_date }) => from_date <= to_date, {
    path: ["to_date"],
    message: "Must not precede the start",
  })
  .transform(({ from_date, to_date }): DayRange => ({ firstDay: from_date, lastDay: to_date }));

/**
 * The tests on day and status stand in the join and not in a WHERE, so that a block without
 * bookings in the period still gets a row with 0 reservations. For such a block `total` gives 0,
 * where `sum` would give null.
 */
function summarize(db: Database, days: DayRange): ReservationSummaryRow[] {
  return db.all<ReservationSummaryRow>(
    `SELECT blocks.id, name AS block_name, count(reservations.id) AS total_reservations,
       round(total(grand_total), 2) AS total_revenue
     FROM blocks LEFT JOIN reservations
       ON block_id = blocks.id AND day BETWEEN :firstDay AND :lastDay AND status = 'booked'
     GROUP BY blocks.id ORDER BY name COLLATE NOCASE`,
    days,
  );
}

/**
 * What each slot of a block is worth on a day, in paise and with GST, as what is booked is counted. All Mondays that
 * are no holiday, say, share their values.
 */
function slotValuesOf(block: Block, tax: BookingTerms["tax"]) {
  const known = new Map<string, { id: number; since: string; paise: number }[]>();
  return (kind: DayKind) => {
    // The key must hold whatever a price depends on in a day, or days with different prices would
    // share one entry.
    const key = `${kind.weekday} ${kind.isHoliday}`;
    // The creation day is carried along and not filtered here, because one list serves days both
    // before and after a slot was created.
    const values =
      known.get(key) ??
      block.block_slots.map(({ id, capacity, created_at }) => ({
        id,
        since: localDay(created_at),
        paise: toPaise(withGst(capacity * slotPriceFor(block, id, kind).price, { block, tax })),
      }));
    known.set(key, values);
    return values;
  };
}

/** From its first day on, a slot is booked, in maintenance or unbooked. Those in maintenance were never available. */
function revenueOf(db: Database, days: DayRange): ReservationRevenue {
  // Equal dates are 0 days apart, so a difference of 3659 is a period of 3660 days and the longest
  // one allowed.
  if (daysBetween(days.firstDay, days.lastDay) >= MOST_DAYS) throw invalid("Choose a period of ten years or less.");
  const holidays = holidayDays(db);
  const isGstEnabled = isFlagOnByDefault(readSetting(db, "gst_enable"));
  // An unsold slot has no customer whose state could be compared, so its tax is reckoned as for a
  // party of the home state.
  const tax = { taxList: listTaxes(db), isGstEnabled, isSameState: true };
  const blocks = listBlocks(db).map((block) => ({ block, valuesOn: slotValuesOf(block, tax) }));
  const [unbooked, closed] = [
    { count: 0, paise: 0 },
    { count: 0, paise: 0 },
  ];
  let bookedCount = 0;

  for (let offset = daysBetween(days.firstDay, days.lastDay); offset >= 0; offset--) {
    const day = addDays(days.firstDay, offset);
    const held = db.all<{ slot_id: number }>("SELECT slot_id FROM reserved_places WHERE day = ? AND is_held", day);
    // A slot has a row for each seat taken. Seats 1, 2 and 3 of one slot, even from two bookings,
    // count as one booked slot.
    const booked = new Set(held.map(({ slot_id }) => slot_id));
    bookedCount += booked.size;
    const kind = dayKindOf(day, holidays);
    for (const { block, valuesOn } of blocks) {
      // Booked slots are skipped below whatever the block's state, so one that was booked counts
      // as booked also during maintenance.
      const unsold = isUnderMaintenance(block, day) ? closed : unbooked;
      for (const { paise } of valuesOn(kind).filter(({ id, since }) => since <= day && !booked.has(id))) {
        unsold.count += 1;
        unsold.paise += paise;
      }
    }
  }

  // This is what was billed, not what the booked slots could have brought. The empty seats of a
  // partly booked slot appear in no figure.
  const revenue = sumMoney(summarize(db, days).map((row) => row.total_revenue));
  return {
    available_slots_count: bookedCount + unbooked.count,
    available_slots_amount: sumMoney([revenue, fromPaise(unbooked.paise)]),
    booked_slots_count: bookedCount,
    booked_slots_amount: revenue,
    unbooked_slots_count: unbooked.count,
    unbooked_slots_amount: fromPaise(unbooked.paise),
    maintenance_slots_count: closed.count,
    maintenance_slots_amount: fromPaise(closed.paise),
    revenue,
  };
}

const report = { needs: "reports", body: periodField } as const;

export const reportRoutes = [
  businessRoute("POST reservation/summary", report, ({ db, body }) => ({ reservation_summary: summarize(db, body) })),
  businessRoute("POST reservation/revenue", report, ({ db, body }) => ({ reservation_revenue: revenueOf(db, body) })),
];
