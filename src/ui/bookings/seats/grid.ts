/*
 * Converts between the seats of a block and the form that describes them, and holds the rules for
 * changing a grid. Seats become form values through gridFormOf, sideRule checks a typed side, and
 * gridFieldsOf makes the numbers that are sent.
 */
import { LONGEST_GRID_SIDE } from "#shared/bookings/schedule.ts";
import type { Block, BlockSeat } from "#shared/records/bookings.ts";
import type { TypedNumber } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";

export type GridForm = Record<"rows" | "columns" | "seat_price", TypedNumber>;

export interface GridFields {
  num_rows: number;
  num_columns: number;
  seat_price: number;
}

/**
 * Rows are counted as distinct values, but columns are the highest number: seats in rows 1 and 3
 * with columns up to 4 give 2 rows and 4 columns. The 0 keeps Math.max from returning -Infinity
 * when there are no seats.
 */
export function gridSizeOf(seats: readonly BlockSeat[]) {
  return {
    rows: new Set(seats.map(({ row }) => row)).size,
    columns: Math.max(0, ...seats.map(({ column }) => column)),
  };
}

/**
 * The price is read from the first seat alone, as the form has one price for the whole grid.
 */
export function gridFormOf(seats: readonly BlockSeat[]): GridForm {
  return seats[0]
    ? { ...gridSizeOf(seats), seat_price: seats[0].seat_price }
    : { rows: "", columns: "", seat_price: "" };
}

export function gridFieldsOf({ rows, columns, seat_price }: GridForm): GridFields {
  return { num_rows: Number(rows), num_columns: Number(columns), seat_price: Number(seat_price) };
}

/** The rule of Rows or Columns, in the words of its dialog. */
export function sideRule(missing: string, tooMany: string) {
  return (typed: TypedNumber) => {
    if (typed === "") return missing;
    if (typed > LONGEST_GRID_SIDE) return tooMany;
    return typed >= 1 ? null : translate("Enter a whole number from 1 to 25");
  };
}

/** Reservations name seats, so not even a cancelled one lets the grid or the seat type change. */
export function requireNoReservations(block: Block): void {
  if (block.block_slots.some((slot) => slot.has_reservations)) {
    throw new Error("This block has reservations and cannot be edited or deleted.");
  }
}
