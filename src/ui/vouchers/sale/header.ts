import { deliveryState } from "#shared/gst/placeOfSupply.ts";
import { usualAddress } from "#shared/records/parties.ts";
import { addDays, daysBetween, toLocalTime } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import { type Bill, type BillAddress, type BillParty, type BillRules, isMarkedAsPaid } from "./bill.ts";
import { applyRules } from "./lines.ts";

type Addresses = Pick<Bill, "billing" | "isBillingCleared" | "shipTo" | "shipping">;

/** Fields that bear on nothing but the totals, which are derived. */
type PlainFields = Omit<
  Bill,
  keyof Addresses | "type" | "party" | "place_of_supply" | "voucher_date" | "lines" | "discountEnabled" | "hsnEnabled"
>;

/** For the order discount, charges, round-off, redemption, Mark as Paid and texts. */
export function setFields(bill: Bill, fields: Partial<PlainFields>): Bill {
  return { ...bill, ...fields };
}

/**
 * The amount, the mode or the reference number; the others stay. An amount takes the place of Mark as Paid. Who enters the number of
 * a payment has got it, also if the Walk-in gives a name later.
 */
export function setPayment(bill: Bill, payment: Partial<Bill["payment"]>): Bill {
  const isTaken = Boolean(payment.reference_number) && isMarkedAsPaid(bill);
  const markAsPaid = payment.amount === undefined ? isTaken || bill.markAsPaid : false;
  return { ...bill, markAsPaid, payment: { ...bill.payment, ...payment } };
}

/**
 * The state that a bill's party or address names. Goods that go to another address than the billed one are supplied there,
 * if that says in which state it lies.
 */
export function placeNamedBy(bill: Pick<Bill, "party" | keyof Addresses>, homeState: number | null): number | null {
  const { shipTo, shipping, billing } = bill;
  const address = shipTo === "other" && toNumber(shipping?.state) ? shipping : billing;
  return deliveryState(bill.party, address, homeState);
}

const usualPlace = (bill: Bill, { homeState }: BillRules) => placeNamedBy(bill, homeState) ?? homeState;

/** With none chosen, the bill takes the state of its party or address, else the business's own. */
export function setPlaceOfSupply(bill: Bill, chosen: number | null, rules: BillRules): Bill {
  return applyRules({ ...bill, place_of_supply: chosen || usualPlace(bill, rules) }, rules);
}

/** The `next` state of a bill, with its usual place of supply unless another was chosen for this bill alone. */
function withItsPlace(next: Bill, bill: Bill, rules: BillRules): Bill {
  const isUsualPlace = bill.place_of_supply === usualPlace(bill, rules);
  return setPlaceOfSupply(next, isUsualPlace ? null : bill.place_of_supply, rules);
}

export function setAddresses(bill: Bill, addresses: Partial<Addresses>, rules: BillRules): Bill {
  return withItsPlace({ ...bill, ...addresses }, bill, rules);
}

/** An address without a street line is none. */
export function toBillAddress(source: BillAddress | null | undefined): BillAddress | null {
  if (!source?.address?.trim()) return null;
  const { name, phone_number, address, city, state, pincode } = source;
  return { name, phone_number, address, city, state, pincode };
}

export const isSameAddress = (one: BillAddress | null, other: BillAddress | null) =>
  JSON.stringify(one) === JSON.stringify(other);

/** Takes the party's place of supply and default address. Points and member pricing never pass to another party. */
export function setParty(bill: Bill, party: BillParty | null, rules: BillRules): Bill {
  const usual = usualAddress(party?.party_addresses, party?.default_address_id);
  const isSameParty = party?.id !== undefined && party.id === bill.party?.id;
  const next: Bill = {
    ...bill,
    ...(!isSameParty && { memberPricing: null, redemption: null, shipTo: "billing", shipping: null }),
    party,
    billing: bill.isBillingCleared ? null : toBillAddress(usual),
  };
  return setPlaceOfSupply(next, null, rules);
}

/** The bill with its party as that has been corrected since it was chosen. What was chosen for this bill alone stays. */
export function withPresentParty(bill: Bill, present: BillParty, rules: BillRules): Bill {
  const [before, now] = [setParty(bill, bill.party, rules), setParty(bill, present, rules)];
  const corrected = (chosen: BillAddress | null) => {
    const isChosen = (address: BillAddress) => chosen !== null && isSameAddress(toBillAddress(address), chosen);
    const was = bill.party?.party_addresses?.find(isChosen);
    return toBillAddress(present.party_addresses?.find(({ id }) => id === was?.id)) ?? chosen;
  };
  const billing = isSameAddress(bill.billing, before.billing) ? now.billing : corrected(bill.billing);
  return withItsPlace({ ...now, billing, shipping: corrected(bill.shipping) }, bill, rules);
}

const atNoon = (day: string) => new Date(`${day}T12:00`).toISOString();

export const setDueDay = (bill: Bill, day: string): Bill => ({ ...bill, due_date: atNoon(day) });

/** Moves the voucher to another day, keeping its time of day and the number of days in which it is due. */
export function setVoucherDay(bill: Bill, day: string, rules: BillRules): Bill {
  const date = bill.voucher_date ?? new Date();
  const time = toLocalTime(date)?.format("HH:mm:ss") ?? "12:00:00";
  const dueIn = bill.due_date ? daysBetween(date, bill.due_date) : 0;
  const due_date = dueIn > 0 ? atNoon(addDays(day, dueIn)) : null;
  return applyRules({ ...bill, voucher_date: new Date(`${day}T${time}`).toISOString(), due_date }, rules);
}
