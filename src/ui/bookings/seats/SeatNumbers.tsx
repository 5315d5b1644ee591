import { Fragment } from "react";

/** "A1,A2", which a narrow place breaks behind a comma and not inside a number. */
export function SeatNumbers({ seats }: { seats: { seat_number: string }[] }) {
  return seats.map(({ seat_number }, index) => (
    <Fragment key={seat_number}>
      {index > 0 && ","}
      <wbr />
      {seat_number}
    </Fragment>
  ));
}
