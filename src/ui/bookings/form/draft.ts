import { type BookingPrice, type BookingTerms, dayKindOf, priceBooking } from "#shared/bookings/pricing.ts";
import { supplyTo } from "#shared/gst/placeOfSupply.ts";
import type { Block, ReservationRequest } from "#shared/records/bookings.ts";
import type { DiscountType, PartyRow, PaymentMode } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";

/** What "Book" in the calendar puts in the location's state. */
export interface BookingStart {
  block?: { id: number };
  slot?: { id: number };
  reservationDate?: string;
}

/** The choices of the form. Every figure is derived from them by `quoteOf`. */
export interface Draft {
  party: PartyRow | null;
  /** Null until a day or a slot is chosen. */
  day: string | null;
  blockId: number | null;
  /** In the order in which they were picked. A block with seats has one at most. */
  slotIds: number[];
  seatIds: number[];
  /** Null books the whole block; 0 is a count that is still to be typed. */
  persons: number | null;
  discount: { type: DiscountType; value: number };
  /** The party's membership is not to be used. */
  waivesMembership: boolean;
  isPaid: boolean;
  mode: PaymentMode;
  reference: string;
}

const noDiscount = { type: "rate", value: 0 } as const;
const noPlaces = { slotIds: [], seatIds: [], persons: null, isPaid: false };

export function newDraft({ block, slot, reservationDate }: BookingStart = {}): Draft {
  return {
    ...noPlaces,
    party: null,
    day: reservationDate ?? null,
    blockId: block?.id ?? null,
    slotIds: slot ? [slot.id] : [],
    discount: noDiscount,
    waivesMembership: false,
    mode: "cash",
    reference: "",
  };
}

/** Each choice, with what it takes back of the others. */
export const choose = {
  party: (party: PartyRow | null) => ({ party, waivesMembership: false, isPaid: false }),
  day: (day: string | null) => ({ ...noPlaces, day }),
  block: (blockId: number | null) => ({ ...noPlaces, blockId }),
  slots: (slotIds: number[]) => ({ slotIds, seatIds: [], isPaid: false }),
  membership: (isUsed: boolean) => ({ waivesMembership: !isUsed, discount: noDiscount, isPaid: false }),
} satisfies Record<string, (choice: never) => Partial<Draft>>;

export const toggled = (ids: readonly number[], id: number) =>
  ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];

/** What a price depends on besides the choices. */
export interface Surroundings extends Omit<BookingTerms["tax"], "isSameState"> {
  homeState: number | null;
  blocks: readonly Block[];
  holidays: ReadonlySet<string>;
  membershipId: number | null;
}

const noPrice: BookingPrice = {
  lines: [],
  base: 0,
  discount_amount: 0,
  grand_total: 0,
  tax: { cgst: 0, sgst: 0, igst: 0, total: 0 },
  payable: 0,
};

/** The records that a draft names, and its figures. */
export function quoteOf(draft: Draft, { blocks, holidays, membershipId, homeState, ...taxes }: Surroundings) {
  const tax = { ...taxes, isSameState: supplyTo(draft.party, homeState).isSameState };
  const block = blocks.find(({ id }) => id === draft.blockId);
  const slots = draft.slotIds.flatMap((id) => block?.block_slots.find((slot) => slot.id === id) ?? []);
  const seats = block?.block_seats.filter(({ id }) => draft.seatIds.includes(id)) ?? [];
  const isFree = draft.party !== null && membershipId !== null && !draft.waivesMembership;
  const terms = { ...draft, slotIds: slots.map(({ id }) => id), seatCount: seats.length, isFree, tax };
  const price = block && draft.day ? priceBooking({ ...terms, block, day: dayKindOf(draft.day, holidays) }) : noPrice;
  const discount = isFree ? { type: noDiscount.type, value: 100 } : draft.discount;
  return {
    block,
    slots,
    seats,
    hasSeats: block?.block_seat_type === "fixed_seats",
    membershipId,
    isFree,
    price,
    discount,
    mostDiscount: discount.type === "rate" ? 100 : price.base,
    paid: draft.isPaid ? price.payable : 0,
  };
}

export type Quote = ReturnType<typeof quoteOf>;

function missingChoice({ party, day, persons }: Draft, { block, hasSeats, slots, seats }: Quote) {
  if (!party) return { message: "Please select a party!" };
  if (!day) return { message: "Please select a date!" };
  if (!block) return { message: "Please select a block!" };
  if (hasSeats && slots.length === 0) return { message: "Please select a slot!" };
  if (hasSeats) return seats.length > 0 ? undefined : { message: "Please select seats" };
  if (slots.length === 0) return { message: "Please select at least one slot!" };
  const isCounted = persons === null || (Number.isInteger(persons) && persons >= 1);
  return isCounted ? undefined : { message: "Please enter number of persons" };
}

/** Why the draft cannot be saved: the first choice that it lacks, and that it is not paid. */
export function refusalsOf(draft: Draft, quote: Quote): { message: string }[] {
  const unpaid = quote.paid < quote.price.payable && {
    message:
      "Please mark as fully paid to confirm this reservation. Billed by the month? Hold the place with a discount of 100%.",
  };
  return [missingChoice(draft, quote), unpaid].flatMap((refusal) => refusal || []);
}

/** For a draft without refusals. */
export function requestOf(draft: Draft, quote: Quote): ReservationRequest {
  const { hasSeats, seats, price, discount, mostDiscount } = quote;
  const slotIds = quote.slots.map(({ id }) => id);
  const persons = hasSeats ? null : draft.persons;
  return {
    slot_id: hasSeats ? (slotIds[0] ?? null) : null,
    reservation_number: null,
    reference_number: draft.reference,
    reserved_by: Number(draft.party?.id),
    guest_name: null,
    subscription_id: quote.membershipId,
    reservation_time: formatDate(draft.day, "DD-MM-YYYY"),
    seats_reserved: hasSeats ? seats.length : (persons ?? slotIds.length),
    seat_id: seats.map(({ id }) => id),
    seat_numbers: seats.map(({ seat_number }) => seat_number),
    status: "booked",
    grand_total: price.grand_total,
    paid_amount: quote.paid,
    payment_mode: draft.mode,
    block_seat_type: hasSeats ? "fixed_seats" : "no_seats",
    multi_slots_ids: hasSeats ? [] : slotIds,
    reserved_persons: persons,
    discount_type: discount.type,
    discount_value: Math.min(discount.value, mostDiscount),
    discount_amount: price.discount_amount,
    is_slot_membership_discounted: quote.isFree ? 1 : 0,
  };
}
