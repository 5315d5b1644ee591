/*
 * Draws seats on a CSS grid, inside a box whose height maxHeight can limit. With picking, each
 * seat is a button that shows its state and reports a click; without it, the seats are plain text.
 */
import type { BlockSeat } from "#shared/records/bookings.ts";
import classes from "./SeatGrid.module.css";

export type SeatState = "available" | "selected" | "taken";

interface SeatGridProps {
  seats: readonly BlockSeat[];
  /** Makes the seats buttons. */
  picking?: { stateOf(seat: BlockSeat): SeatState; onPick(seat: BlockSeat): void };
  maxHeight?: number;
}

export function SeatGrid({ seats, picking, maxHeight }: SeatGridProps) {
  function draw(seat: BlockSeat) {
    // CSS grid lines count from 1. A seat with row 2 and column 3 stands in that cell wherever it
    // comes in the array.
    const cell = { className: classes.seat, style: { gridRow: seat.row, gridColumn: seat.column } };
    const state = picking?.stateOf(seat);
    return picking ? (
      <button
        key={seat.id}
        {...cell}
        type="button"
        data-state={state}
        aria-pressed={state === "selected"}
        onClick={() => picking.onPick(seat)}
      >
        {seat.seat_number}
      </button>
    ) : (
      <div key={seat.id} {...cell}>
        {seat.seat_number}
      </div>
    );
  }
  return (
    <div className={classes.scroller} style={{ maxHeight }}>
      <div className={classes.grid}>{seats.map(draw)}</div>
    </div>
  );
}
