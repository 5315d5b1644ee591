/*
 * Sets up bookable blocks through the server's own calls and books them with the requests that the
 * real form would send. A block is posted first, then its slots, and is read back whole; its slots
 * and seats then fill a draft, from which the form's code works out the quote and the request.
 */
import { taxes } from "#shared/gst/taxes.ts";
import type { Block, Reservation } from "#shared/records/bookings.ts";
import type { PartyRow } from "#shared/records/index.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { type Draft, newDraft, quoteOf, requestOf, type Surroundings } from "#ui/bookings/form/draft.ts";
import type { TestClient } from "./server.ts";

export const studioFields = {
  name: "Spin Studio",
  block_seat_type: "fixed_seats",
  num_rows: 2,
  num_columns: 3,
  seat_price: 500,
  tax_code: "GST_18",
  is_tax_included: 0,
};

export const courtFields = {
  name: "VIP Court",
  block_seat_type: "no_seats",
  block_price: 600,
  per_person_cost: 150,
  tax_code: "GST_18",
  is_tax_included: 1,
};

export async function readBlock(client: TestClient, id: number): Promise<Block> {
  const block = (await client.call<{ blocks: Block[] }>("GET blocks/")).blocks.find((each) => each.id === id);
  if (!block) throw new Error(`There is no block ${id}`);
  return block;
}

/** A block with slots of an hour, from six in the morning on. */
export async function addBlock(client: TestClient, fields: object, slotCount = 3): Promise<Block> {
  const { id } = (await client.call<{ block: Block }>("POST blocks/", fields)).block;
  // Slots follow each other without a gap: a count of 3 gives 6:00 to 7:00, 7:00 to 8:00 and 8:00
  // to 9:00.
  for (let hour = 6; hour < 6 + slotCount; hour++) {
    await client.call("POST slots", { block_id: id, start_time: `${hour}:00`, end_time: `${hour + 1}:00` });
  }
  // The answer to the first call is older than the slots, so the block is fetched again to have
  // them in `block_slots`.
  return readBlock(client, id);
}

type Choices = Partial<Draft & Surroundings>;

/** What the form shows and sends: by default for the first slot and seat, tomorrow, paid in cash. */
export function bookingOf(block: Block, party: PartyRow, choices: Choices = {}) {
  // Gives an empty list when there are no rows, so a block without seats gets a draft with no seat
  // chosen.
  const firstOf = (rows: { id: number }[]) => rows.slice(0, 1).map(({ id }) => id);
  const draft: Draft = {
    ...newDraft({ block, reservationDate: addDays(today(), 1) }),
    party,
    slotIds: firstOf(block.block_slots),
    seatIds: firstOf(block.block_seats),
    isPaid: true,
    ...choices,
  };
  const usual = { holidays: new Set<string>(), membershipId: null, taxList: taxes, isGstEnabled: true, homeState: 33 };
  // `choices` overrides both the draft and its surroundings, but `blocks` comes last, so the quote
  // is always worked out for the block passed in.
  const quote = quoteOf(draft, { ...usual, ...choices, blocks: [block] });
  return { draft, quote, request: requestOf(draft, quote) };
}

export async function book(client: TestClient, ...booking: Parameters<typeof bookingOf>): Promise<Reservation> {
  const { request } = bookingOf(...booking);
  return (await client.call<{ reservation: Reservation }>("POST reservation/party", request)).reservation;
}
