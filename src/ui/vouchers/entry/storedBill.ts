import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { billedGstin } from "#shared/gst/billedGstin.ts";
import { storedOrderDiscount } from "#shared/gst/deductions.ts";
import { normalizeVoucherLine } from "#shared/gst/voucherLine.ts";
import type { VoucherGraph } from "#shared/records/index.ts";
import { addDays, daysBetween, today } from "#shared/time/dates.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { isRecord, parseRecord } from "#shared/values/json.ts";
import { roundPositiveMoney, subtractMoney, sumMoney, toFixed2, toNumber, toPaise } from "#shared/values/money.ts";
import { translate } from "#ui/i18n/index.ts";
import { type Bill, type BillAddress, type BillLine, newBill, type StoredTerms } from "../sale/bill.ts";
import { isSameAddress, placeNamedBy, setDueDay, toBillAddress } from "../sale/header.ts";
import { billTotals } from "../sale/totals.ts";

export function addressesOf({ address, metadata }: VoucherGraph): Pick<Bill, "billing" | "shipping" | "shipTo"> {
  const billing = toBillAddress(address.find(({ type }) => type === "billing"));
  const shipping = toBillAddress(address.find(({ type }) => type === "shipping"));
  const flags = parseRecord(metadata);
  const hasShipping =
    isRecord(flags) && typeof flags.has_shipping === "boolean" ? flags.has_shipping : shipping !== null;
  if (!hasShipping) return { billing, shipping: null, shipTo: "none" };
  return { billing, shipping, shipTo: isSameAddress(shipping, billing) ? "billing" : "other" };
}

/** What was taken off the lines of a stored voucher. Redeemed points show only as a gap in its total. */
function deductionsOf(voucher: VoucherGraph, bill: Bill) {
  const { linesTotal, charges, sums } = billTotals(bill);
  const before = sumMoney([linesTotal, charges, voucher.roundoff, -toNumber(voucher.member_discount)]);
  const takenOff = subtractMoney(before, voucher.grand_total);
  const onOrder = storedOrderDiscount(voucher.discount_amount, sums.discount_amount, takenOff);
  const percent = toNumber(voucher.discount);
  const isInMoney = parseRecord(voucher.metadata)?.order_discount_type === "amount";
  const isRate = !isInMoney && roundPositiveMoney((linesTotal * percent) / 100) === onOrder;
  const orderDiscount: Bill["orderDiscount"] = isRate
    ? { type: "rate", value: percent }
    : { type: "amount", value: onOrder };
  return {
    orderDiscount: onOrder > 0 ? orderDiscount : null,
    discounted: subtractMoney(linesTotal, onOrder),
    redeemedAmount: Math.max(subtractMoney(takenOff, onOrder), 0),
  };
}

/** Only a member discount's amount is stored. Its rate is the plainest that gives it, before or after the round-off. */
function memberDiscountOf(voucher: VoucherGraph, base: number): StoredTerms["memberDiscount"] {
  const amount = toFixed2(voucher.member_discount);
  const exact = base > 0 ? (amount / base) * 100 : 0;
  const gives = (rate: number) =>
    [base, sumMoney([base, voucher.roundoff])].some((total) => roundPositiveMoney((total * rate) / 100) === amount);
  return { base, amount, rate: [0, 1, 2].map((decimals) => Number(exact.toFixed(decimals))).find(gives) ?? exact };
}

/** An older line does not say how its discount was given: in money, if the stored percentage does not give the amount. */
function storedLine(item: VoucherGraph["items"][number], index: number): BillLine {
  const line = normalizeVoucherLine(item);
  const isRate = toFixed2((line.subtotal * line.item_discount) / 100) === line.item_discount_amount;
  return {
    ...line,
    ...(!item.discount_type && !isRate && { discount_type: "amount" }),
    key: index + 1,
    followsPriceList: false,
    hasTypedQuantity: true,
  };
}

/** The goods, the party and the texts of a stored voucher, at the figures that it was saved with. */
function contentsOf(voucher: VoucherGraph, type: VoucherType): Bill {
  const lines = voucher.items.map(storedLine);
  return {
    ...newBill(type),
    ...addressesOf(voucher),
    party: voucher.party,
    place_of_supply: toNumber(voucher.place_of_supply) || null,
    lines,
    discountEnabled: lines.some((line) => line.item_discount_amount > 0),
    hsnEnabled: lines.some((line) => line.hsn),
    cessEnabled: lines.some((line) => line.cess > 0),
    isRoundedOff: toPaise(voucher.roundoff) !== 0,
    charges: voucher.charges.map(({ charge_type, charge_value }, at) => ({ key: `${at}`, charge_type, charge_value })),
    notes: voucher.notes ?? "",
    reference: voucher.reference ?? "",
    tnc: voucher.tnc ?? "",
    custom_attributes: voucher.custom_attributes ?? "{}",
  };
}

export function receiptsOf({ paid_amount, payments }: VoucherGraph) {
  const parts = Map.groupBy(payments, ({ payment_id }) => payment_id);
  const ownParts = [...parts.values()].flatMap((own) => {
    const amounts = own.map(({ amount }) => amount);
    return subtractMoney(own[0]?.payment?.amount, sumMoney(amounts)) <= 0 ? amounts : [];
  });
  return { received: toNumber(paid_amount), receivedForItAlone: sumMoney(ownParts) };
}

export function billToEdit(voucher: VoucherGraph): Bill {
  const bill = contentsOf(voucher, voucher.type);
  const { id, voucher_number, voucher_date, due_date } = voucher;
  const { orderDiscount, discounted, redeemedAmount } = deductionsOf(voucher, bill);
  const stored: StoredTerms = {
    id,
    partyId: voucher.party?.id,
    ...receiptsOf(voucher),
    redeemedAmount,
    memberDiscount: memberDiscountOf(voucher, discounted),
    roundoff: { base: subtractMoney(voucher.grand_total, voucher.roundoff), amount: toFixed2(voucher.roundoff) },
  };
  const party = voucher.party && { ...voucher.party, gstin: billedGstin(voucher) };
  return { ...bill, party, voucher_number, voucher_date, due_date, orderDiscount, stored };
}

/** Whether a stored voucher's party has another GSTIN by now. */
export const hasNewGstin = (voucher: VoucherGraph) => billedGstin(voucher) !== (voucher.party?.gstin?.trim() || null);

/** The state that the party by now, or the address on the `bill` made of a stored voucher, names in place of its own. */
export function newPlaceOf(voucher: VoucherGraph, bill: Bill, homeState: number | null): number | null {
  const { party, place_of_supply } = voucher;
  const [stored, present] = [toNumber(place_of_supply), placeNamedBy({ ...bill, party }, homeState)];
  return stored && present && stored !== present ? present : null;
}

/** A voucher's address as its party has it by now, if the street tells which it is. */
function presentAddress(stored: BillAddress | null, addresses: readonly BillAddress[]): BillAddress | null {
  const onStreet = addresses.filter(({ address }) => matchKey(address) === matchKey(stored?.address));
  return (onStreet.length === 1 && toBillAddress(onStreet[0])) || stored;
}

/** Likewise for the one billed. A party's only address is its own, unless another was typed, which names no place. */
function presentBilling(stored: BillAddress | null, addresses: readonly BillAddress[]): BillAddress | null {
  const isPartys = stored?.city || stored?.state || stored?.pincode;
  return isPartys && addresses.length === 1
    ? (toBillAddress(addresses[0]) ?? stored)
    : presentAddress(stored, addresses);
}

/** The invoice that an offer or order becomes: its contents, with a number, a date and payments of its own. */
export function billToConvert(source: VoucherGraph, type: VoucherType): Bill {
  const contents = contentsOf(source, type);
  // The user is asked whether the bill follows a party to another state.
  const addresses = (!newPlaceOf(source, contents, null) && source.party?.party_addresses) || [];
  const billing = presentBilling(contents.billing, addresses);
  // Goods that were listed as a service when they were offered move stock all the same.
  const lines = contents.lines.map((line, index) => ({
    ...line,
    type: source.items[index]?.product?.type ?? line.type,
  }));
  const isRoundedOff = contents.isRoundedOff || newBill(type).isRoundedOff;
  const bill = { ...contents, isRoundedOff, lines, billing, shipping: presentAddress(contents.shipping, addresses) };
  const conversion = {
    convertType: source.type,
    conversionSourceId: source.id,
    sourceUpdatedAt: source.updated_at,
  };
  const invoice = { ...bill, orderDiscount: deductionsOf(source, bill).orderDiscount, conversion };
  // The other two expire on that day.
  const daysOfCredit = source.type === "proforma_invoice" ? daysBetween(source.voucher_date, source.due_date) : 0;
  return daysOfCredit > 0 ? setDueDay(invoice, addDays(today(), daysOfCredit)) : invoice;
}

const reductions = [
  { field: "quantity", message: "You cannot reduce the quantity. This sale is already partially paid (₹" },
  { field: "item_price", message: "You cannot reduce the item price. This sale is already partially paid (₹" },
  { field: "item_discount", message: "This sale is already partially paid (₹" },
] as const;

/** Names the change to a line that took the total below what has been received, when there is one. */
export function partialPaymentWarning(bill: Bill, voucher: VoucherGraph): string | undefined {
  const { payable, receivedEarlier } = billTotals(bill);
  if (payable >= receivedEarlier) return undefined;
  const differs = (field: (typeof reductions)[number]["field"]) =>
    bill.lines.some((line) => {
      const before = voucher.items[line.key - 1];
      return before?.product_id === line.product_id && toNumber(before[field]) !== line[field];
    });
  const reduction = reductions.find(({ field }) => differs(field));
  return reduction && `${translate(reduction.message)}${receivedEarlier}).`;
}
