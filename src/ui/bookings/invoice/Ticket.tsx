/*
 * Draws the ticket of a reservation as a card: the business's letterhead, the customer with number
 * and QR code, the venue and seats, the date and times, and the total. The business details come
 * from the settings and the rest from the reservation. `Entry` gives the fields their common look,
 * and labels are written out rather than translated.
 */
import { Alert, Divider, Group, Image, Stack, Text } from "@mantine/core";
import type { ReactNode } from "react";
import { stateName } from "#shared/gst/states.ts";
import type { Reservation } from "#shared/records/bookings.ts";
import { formatDate } from "#shared/time/dates.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { QrCode } from "#ui/core/kit/images/QrCode.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { StatusBadge } from "../reservations/badges.tsx";
import { customerOf, dayOf, heldSlotsOf, isLive } from "../reservations/rows.ts";
import { SeatNumbers } from "../seats/SeatNumbers.tsx";
import { slotTimesText } from "../slots/times.ts";
import classes from "./Ticket.module.css";

/**
 * Drops empty parts first, so no separator is left dangling: a city, a state and a pincode give
 * "City, State - 400001", and without the pincode just "City, State".
 */
const joined = (parts: unknown[], separator: string) => parts.filter(Boolean).join(separator);

/**
 * The logo, address and phone are left out entirely when the settings lack them.
 */
function Letterhead() {
  const { logo, business_name, business_address, city, state, pincode, business_phone } = useSettings();
  return (
    <Group wrap="nowrap">
      {logo && <Image src={logo} alt="" w="auto" maw={120} mah={70} fit="contain" />}
      <div>
        <Text size="lg" fw={700}>
          {business_name}
        </Text>
        {business_address && <Text>{`${business_address}, `}</Text>}
        <Text>{joined([joined([city, stateName(state)], ", "), pincode], " - ")}</Text>
        {business_phone && <Text>{`Phone: ${business_phone}`}</Text>}
      </div>
    </Group>
  );
}

/**
 * A small label above its value. The value sits in a `div` because some callers pass blocks such
 * as `Text`, which may not be nested in a paragraph. Long names break anywhere rather than widen
 * the card.
 */
function Entry({ name, isRight, children }: { name: string; isRight?: boolean; children: ReactNode }) {
  return (
    <div style={{ flex: 1, textAlign: isRight ? "right" : undefined, overflowWrap: "anywhere" }}>
      <Text size="xs" c="dimmed">
        {name}
      </Text>
      <Text component="div" fw={600}>
        {children}
      </Text>
    </div>
  );
}

/** Like an invoice, a ticket is always in English. */
export function Ticket({ reservation }: { reservation: Reservation }) {
  const { reservation_number: number, seats_reserved, slot_seat_reservation } = reservation;
  // The venue is taken from the first held slot, or "-" if there is none.
  const slots = heldSlotsOf(reservation);
  // A positive seat count is shown with the seat numbers; otherwise the number of persons is
  // shown, or "Whole Block" when that is null or 0. A reservation with a `slot` of its own is
  // headed "Slot", any other by its count, such as "Slots (3)". The red note appears only for the
  // latter kind, once it is no longer live.
  return (
    <div className={classes.ground}>
      <Stack className={classes.card} gap="md">
        <Letterhead />
        <div className={classes.perforation} />
        <Group align="flex-start" wrap="nowrap">
          <Entry name="Customer">
            {customerOf(reservation)}
            <Text>{reservation.party?.phone_number}</Text>
          </Entry>
          <Text size="lg" fw={700}>{`#${number || "-"}`}</Text>
          <QrCode text={number ? `NO- ${number}` : "-"} size={72} />
        </Group>
        <Group align="flex-start" wrap="nowrap">
          <Entry name="Venue">{slots[0]?.block?.name ?? "-"}</Entry>
          <StatusBadge status={reservation.status} inEnglish />
          {seats_reserved > 0 ? (
            <Entry name="Seats" isRight>
              {`${seats_reserved} - `}
              <SeatNumbers seats={slot_seat_reservation.map(({ seat }) => seat)} />
            </Entry>
          ) : (
            <Entry name="No. of Seats" isRight>
              {reservation.reserved_persons || "Whole Block"}
            </Entry>
          )}
        </Group>
        <Divider />
        <Group align="flex-start" wrap="nowrap">
          <Entry name="Date">{formatDate(dayOf(reservation), "D MMMM YYYY")}</Entry>
          <Entry name={reservation.slot ? "Slot" : `Slots (${slots.length})`} isRight>
            {slots.map((slot) => (
              <div key={slot.id}>{slotTimesText(slot)}</div>
            ))}
          </Entry>
        </Group>
        <Divider />
        {!reservation.slot && !isLive(reservation) && (
          <Alert role="note" color="red" ta="center" py="xs">
            <b>No seats available.</b>
            <div>Reservations have been cancelled.</div>
          </Alert>
        )}
        <Group justify="space-between" fz="lg" fw={700}>
          <span>Total Amount</span>
          <PriceText fixed price={reservation.grand_total} />
        </Group>
      </Stack>
    </div>
  );
}
