import dayjs from "dayjs";
import { calculateTaxFromTaxable } from "../gst/lineTax.ts";
import type { Block, PriceRule, RuleType } from "../records/bookings.ts";
import type { DiscountType, TaxRow } from "../records/index.ts";
import { isFlagOn } from "../values/flags.ts";
import { shareOut, subtractMoney, sumMoney, toFixed2, toNumber } from "../values/money.ts";

export type PricedBlock = Pick<
  Block,
  "block_seat_type" | "block_price" | "per_person_cost" | "tax_code" | "is_tax_included" | "price_rules"
> & { block_seats: readonly { seat_price: number }[] };

/** All that prices ask about a day. */
export interface DayKind {
  /** Monday is 1, Sunday 7. */
  weekday: number;
  isHoliday: boolean;
}

export function dayKindOf(day: string, holidays: ReadonlySet<string>): DayKind {
  return { weekday: dayjs(day).day() || 7, isHoliday: holidays.has(day) };
}

export function basePriceOf(block: Pick<PricedBlock, "block_seat_type" | "block_price" | "block_seats">): number {
  return toNumber(block.block_seat_type === "fixed_seats" ? block.block_seats[0]?.seat_price : block.block_price);
}

/** The kind of day decides first: holiday, chosen days, then weekend or weekday. Among equals the first rule counts. */
function pickPriceRule(rules: readonly PriceRule[], { weekday, isHoliday }: DayKind): PriceRule | undefined {
  const ofType = (type: RuleType) => rules.filter((rule) => rule.rule_type === type);
  return (
    (isHoliday ? ofType("holidays")[0] : undefined) ??
    ofType("custom_days").find((rule) => rule.days_of_week?.includes(weekday)) ??
    ofType(weekday > 5 ? "weekends" : "weekdays")[0]
  );
}

/**
 * The price of one seat, or of the whole block without seats, and the type of the rule that set it. A newer rule takes the
 * place of an older one.
 */
export function slotPriceFor(block: PricedBlock, slotId: number, day: DayKind) {
  const active = block.price_rules.filter((rule) => rule.is_active).sort((a, b) => b.id - a.id);
  const ofSlot = active.filter((rule) => rule.slot_ids?.includes(slotId));
  const ofBlock = active.filter((rule) => !rule.slot_ids?.length);
  const rule = pickPriceRule([...ofSlot, ...ofBlock], day);
  return { price: rule ? toNumber(rule.price) : basePriceOf(block), rule_type: rule?.rule_type ?? null };
}

export interface BookingTerms {
  block: PricedBlock;
  slotIds: readonly number[];
  day: DayKind;
  /** Counts in a block with seats. */
  seatCount: number;
  /** For a block without seats: how many people pay its price per person, or null to book it as a whole. */
  persons: number | null;
  discount: { type: DiscountType; value: number };
  /** A membership covers it. */
  isFree: boolean;
  tax: { taxList: readonly TaxRow[]; isGstEnabled: boolean; isSameState: boolean };
}

function grossLine({ block, day, seatCount, persons }: BookingTerms, slot_id: number) {
  const hasSeats = block.block_seat_type === "fixed_seats";
  if (!hasSeats && persons !== null) {
    return { slot_id, price: toNumber(block.per_person_cost), rule_type: null, quantity: persons };
  }
  return { slot_id, ...slotPriceFor(block, slot_id, day), quantity: hasSeats ? seatCount : 1 };
}

function discountOn(base: number, { discount: { type, value }, isFree }: BookingTerms): number {
  if (isFree) return base;
  return toFixed2(Math.max(type === "rate" ? (base * Math.min(value, 100)) / 100 : Math.min(value, base), 0));
}

type TaxTerms = Pick<BookingTerms, "tax"> & { block: Pick<PricedBlock, "tax_code" | "is_tax_included"> };

/** What a price of the block comes to with GST. */
export const withGst = (price: number, terms: TaxTerms): number => taxOn(price, terms).net_total;

/** The GST on an amount, or inside it where the block's prices include it. */
function taxOn(amount: number, { block, tax }: TaxTerms) {
  const isTaxIncluded = isFlagOn(block.is_tax_included);
  const { taxable_value, cgst, sgst, igst, tax_total } = calculateTaxFromTaxable({
    ...tax,
    taxCode: tax.isGstEnabled ? block.tax_code : "GST_NONE",
    netTaxableAmount: amount,
    isTaxIncluded,
    // A booking carries no cess, whatever its tax code says.
    cartItem: { cess_rate: 0 },
  });
  const net_total = isTaxIncluded ? amount : sumMoney([amount, tax_total]);
  return { taxable_value, cgst, sgst, igst, tax_total, net_total };
}

/** GST is rounded once, on the whole. A line bears what it adds to the tax of those before it, so the lines add up. */
function lineTaxes(amounts: readonly number[], index: number, terms: BookingTerms): ReturnType<typeof taxOn> {
  const before = taxOn(sumMoney(amounts.slice(0, index)), terms);
  const after = taxOn(sumMoney(amounts.slice(0, index + 1)), terms);
  const added = (figure: keyof typeof after) => subtractMoney(after[figure], before[figure]);
  return {
    taxable_value: added("taxable_value"),
    cgst: added("cgst"),
    sgst: added("sgst"),
    igst: added("igst"),
    tax_total: added("tax_total"),
    net_total: added("net_total"),
  };
}

/** Every figure of a booking. The form shows these, and the server bills them. */
export function priceBooking(terms: BookingTerms) {
  const lines = terms.slotIds.map((slotId) => grossLine(terms, slotId));
  const amounts = lines.map(({ price, quantity }) => price * quantity);
  const base = sumMoney(amounts);
  const discount_amount = discountOn(base, terms);
  const shares = shareOut(discount_amount, amounts);
  const discounted = amounts.map((amount, index) => subtractMoney(amount, shares[index]));
  const grand_total = subtractMoney(base, discount_amount);
  const { cgst, sgst, igst, tax_total, net_total } = taxOn(grand_total, terms);
  return {
    lines: lines.map((line, index) => ({
      ...line,
      discount: shares[index] ?? 0,
      taxes: lineTaxes(discounted, index, terms),
    })),
    base,
    discount_amount,
    /** After the discount, and without a tax that is added on top. */
    grand_total,
    tax: { cgst, sgst, igst, total: tax_total },
    payable: net_total,
  };
}

export type BookingPrice = ReturnType<typeof priceBooking>;
