/*
 * Plays a shop's trade day by day and leaves vouchers and payments in the sample set. Each deal
 * goes through one step that moves stock, remembers the deal as the latest of its type and stores
 * its voucher; payment then follows at once or is promised for a later day. Stock, latest deals
 * and promises carry over from day to day, so the days have to be played from the oldest to today.
 */
import dayjs, { type Dayjs } from "dayjs";
import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import type { StoredVoucher as Voucher } from "../documents/vouchers.ts";
import { addPayment, addVoucher, type Deal, type Line } from "./documents.ts";
import { fullShelf, type Party, type Product } from "./masters.ts";
import type { SampleSet } from "./sampleSet.ts";

export const TRADING_DAYS = 150;

const OPENING_HOUR = 9;
const MINUTES_BETWEEN_DEALS = 47;
/**
 * Repeats weight the draw: of six entries three are upi, two cash and one card.
 */
const counterModes: PaymentMode[] = ["cash", "cash", "upi", "upi", "upi", "card"];

/** Vouchers that take back part of the latest invoice of a kind: how many days apart, and why. */
const reversals: [type: VoucherType, of: VoucherType, every: number, notes: string][] = [
  ["sales_return", "sales_invoice", 17, "Returned unopened"],
  ["credit_note", "sales_invoice", 29, "Damaged in delivery"],
  ["purchase_return", "purchase_invoice", 23, "Close to expiry"],
  ["debit_note", "purchase_invoice", 37, "Short supply"],
];

/** Plays a shop's days one after another, so that stock never runs below zero and nothing is paid before it is billed. */
class Shop {
  readonly #set: SampleSet;
  readonly #products: Product[];
  readonly #retail: Party[];
  readonly #trade: Party[];
  readonly #suppliers: Party[];
  /**
   * Holds goods only. A product without an entry is not counted, and issuing a deal leaves it
   * alone.
   */
  readonly #stock: Map<Product, number>;
  readonly #latest = new Map<VoucherType, Deal>();
  /**
   * A promise whose day falls below zero lies in the future: no played day matches it, so that
   * amount stays unpaid.
   */
  readonly #promised: { daysAgo: number; voucher: Voucher; amount: number }[] = [];
  #daysAgo = TRADING_DAYS;
  #dealsToday = 0;

  constructor(set: SampleSet, products: Product[], parties: Party[]) {
    this.#set = set;
    this.#products = products;
    this.#retail = parties.filter(({ gstin }) => !gstin);
    this.#trade = parties.filter(({ type, gstin }) => type === "customer" && gstin);
    this.#suppliers = parties.filter(({ type }) => type === "supplier");
    const goods = products.filter(({ type }) => type === "goods");
    this.#stock = new Map(goods.map((product) => [product, fullShelf(product.cost_price)]));
  }

  playDay(daysAgo: number): void {
    const set = this.#set;
    this.#daysAgo = daysAgo;
    this.#dealsToday = 0;

    if (daysAgo % 5 === 1) this.#restock();
    for (let sales = set.between(1, 3); sales > 0; sales--) this.#sellAtCounter();
    if (daysAgo % 3 === 0) this.#onCredit(this.#issue(this.#tradeDeal("sales_invoice")));
    if (daysAgo % 11 === 2) this.#issue(this.#tradeDeal("quote"));
    if (daysAgo % 19 === 3) this.#issue(this.#tradeDeal("proforma_invoice"));
    // On day 1 all four fall due. The return stands before the credit note and uses up the latest
    // sales invoice, so the credit note has nothing to take from.
    for (const [type, of, every, notes] of reversals) if (daysAgo % every === 1) this.#reverse(type, of, notes);
    for (const { voucher, amount } of this.#promised.filter((payment) => payment.daysAgo === daysAgo)) {
      addPayment(set, this.#nextMoment(), voucher, amount, "upi");
    }
  }

  /** Today's deals are packed into the part of the day that has passed. */
  #nextMoment(): Dayjs {
    const { now } = this.#set;
    const midnight = now.subtract(this.#daysAgo, "day").startOf("day");
    const sinceMidnight = (OPENING_HOUR * 60 + ++this.#dealsToday * MINUTES_BETWEEN_DEALS) * 60_000;
    // A past day has the share 1: its first deal falls at 09:47, its second at 10:34. Today at
    // noon the share is 0.5 and the first deal moves to 04:53:30 instead of lying in the future.
    const shareOfDay = Math.min(now.diff(midnight) / 86_400_000, 1);
    return midnight.add(Math.floor(sinceMidnight * shareOfDay), "millisecond");
  }

  #issue(deal: Deal): Voucher {
    for (const { product, quantity } of deal.lines) {
      const stock = this.#stock.get(product);
      // A positive balance lowers the stock, a negative one raises it, and zero leaves it as it
      // is.
      if (stock !== undefined) this.#stock.set(product, stock - voucherRules[deal.type].balance * quantity);
    }
    this.#latest.set(deal.type, deal);
    return addVoucher(this.#set, this.#nextMoment(), deal);
  }

  #basket(mostLines: number, least: number, most: number, discount?: number): Line[] {
    const set = this.#set;
    // Goods need the largest possible draw in stock; uncounted products fall back to `most` and so
    // pass.
    const available = this.#products.filter((product) => (this.#stock.get(product) ?? most) >= most);
    // The Set drops repeated picks, so a basket may have fewer lines than drawn, but no product
    // twice.
    const chosen = new Set(Array.from({ length: set.between(2, mostLines) }, () => set.pick(available)));
    // Quantities scale with the shelf: a draw of 3 stays 3 on a full shelf of 90 and becomes 2 on
    // one of 45, rounded up from 1.5.
    return [...chosen].map((product) => ({
      product,
      quantity:
        product.type === "service" ? 1 : Math.ceil(set.between(least, most) * (fullShelf(product.cost_price) / 90)),
      discount,
    }));
  }

  #sellAtCounter(): void {
    const party = this.#set.between(1, 3) === 1 ? undefined : this.#set.pick(this.#retail);
    this.#settleAtOnce(this.#issue({ type: "sales_invoice", party, lines: this.#basket(5, 1, 4) }));
  }

  #tradeDeal(type: VoucherType): Deal {
    return { type, party: this.#set.pick(this.#trade), lines: this.#basket(6, 6, 18, this.#set.pick([0, 0, 5])) };
  }

  #restock(): void {
    // Goods below 60% of a full shelf are refilled in fives: with 47 left of 90, the missing 43
    // become 45.
    const lines = [...this.#stock]
      .filter(([product, stock]) => stock < fullShelf(product.cost_price) * 0.6)
      .map(([product, stock]) => ({ product, quantity: Math.ceil((fullShelf(product.cost_price) - stock) / 5) * 5 }));
    if (lines.length === 0) return;
    const party = this.#set.pick(this.#suppliers);
    // The last order is still on its way; earlier ones were closed by their invoice.
    const isDelivered = this.#daysAgo > 1;
    // Every fourth restocking (days 146, 126 and so on to 6) also shows its order, as does the
    // undelivered one of day 1.
    if (!isDelivered || this.#daysAgo % 20 === 6) {
      this.#issue({ type: "purchase_order", party, lines, isClosed: isDelivered });
    }
    if (isDelivered) this.#onCredit(this.#issue({ type: "purchase_invoice", party, lines }));
  }

  #reverse(type: VoucherType, of: VoucherType, notes: string): void {
    const invoice = this.#latest.get(of);
    // Passes over uncounted products and goods that are sold out, whose stock reads as undefined
    // or 0.
    const line = invoice?.lines.find(({ product }) => this.#stock.get(product));
    if (!invoice || !line) return;
    // Forgetting the invoice keeps a later reversal from taking from it again.
    this.#latest.delete(of);
    this.#settleAtOnce(this.#issue({ type, party: invoice.party, lines: [{ ...line, quantity: 1 }], notes }));
  }

  #settleAtOnce(voucher: Voucher): void {
    addPayment(this.#set, dayjs(voucher.created_at), voucher, voucher.grand_total, this.#set.pick(counterModes));
  }

  /** Most bills are paid within their terms; one in four is paid by halves, the second of them late. */
  #onCredit(voucher: Voucher): void {
    const set = this.#set;
    // The second half is the remainder, so rounding loses nothing: 101 is paid as 51 and 50.
    const first = set.between(1, 4) === 1 ? Math.round(voucher.grand_total / 2) : voucher.grand_total;
    this.#promised.push({ daysAgo: this.#daysAgo - set.between(3, 28), voucher, amount: first });
    if (first === voucher.grand_total) return;
    this.#promised.push({ daysAgo: this.#daysAgo - set.between(45, 90), voucher, amount: voucher.grand_total - first });
  }
}

/** Adds the vouchers and payments of the last months, today's included. */
export function addTrading(set: SampleSet, products: Product[], parties: Party[]): void {
  const shop = new Shop(set, products, parties);
  for (let daysAgo = TRADING_DAYS; daysAgo >= 0; daysAgo--) shop.playDay(daysAgo);
}
