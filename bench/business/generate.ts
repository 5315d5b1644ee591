import type { Dayjs } from "dayjs";
import { addPayment, addVoucher } from "#server/sampleData/documents.ts";
import type { Party, Product } from "#server/sampleData/masters.ts";
import { SampleSet } from "#server/sampleData/sampleSet.ts";
import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import type { Flavor } from "#shared/editions.ts";
import { addClub } from "./club.ts";
import { addParties, addProducts } from "./masters.ts";
import { openServerBooks } from "./serverBooks.ts";

export const sizes = {
  large: { vouchers: 100_000, products: 20_000, parties: 20_000 },
  /** The large business with service jobs and expenses besides. */
  workshop: { vouchers: 100_000, products: 20_000, parties: 20_000 },
  half: { vouchers: 50_000, products: 10_000, parties: 10_000 },
  quarter: { vouchers: 25_000, products: 5_000, parties: 5_000 },
  /** Of the club edition: its bills are those of its memberships. */
  club: { vouchers: 0, products: 200, parties: 20_000 },
  /** Only what a ten-line invoice needs. */
  empty: { vouchers: 0, products: 10, parties: 2 },
};

export type Size = keyof typeof sizes;

export const flavorOf = (size: Size): Flavor => (size === "club" ? "vestramolin" : "zentrova");

const DAYS = 3 * 365;
const OPENING_HOURS = 12;
const LINES = 4;
export const FIRST_ID = 1_000_000_000_000;
const DAYS_PER_COMMIT = 30;

/** Of every hundred vouchers. */
const shares: Record<VoucherType, number> = {
  sales_invoice: 78,
  purchase_invoice: 10,
  sales_return: 3,
  quote: 3,
  purchase_order: 2,
  proforma_invoice: 1,
  purchase_return: 1,
  credit_note: 1,
  debit_note: 1,
};

const voucherMix = Object.entries(shares).flatMap(([type, share]) =>
  Array<VoucherType>(share).fill(type as VoucherType),
);

interface Masters {
  products: Product[];
  customers: Party[];
  suppliers: Party[];
}

/** A quarter of the sales go to the walk-in customer. Eight in ten bills are paid at once, one in part, one never. */
function addDeal(set: SampleSet, at: Dayjs, { products, customers, suppliers }: Masters): void {
  const type = set.pick(voucherMix);
  const { side, balance } = voucherRules[type];
  const isWalkIn = type === "sales_invoice" && set.between(1, 4) === 1;
  const party = isWalkIn ? undefined : set.pick(side === "sales" ? customers : suppliers);
  const lines = Array.from({ length: LINES }, () => ({ product: set.pick(products), quantity: set.between(1, 6) }));
  const voucher = addVoucher(set, at, { type, party, lines });
  const habit = set.between(1, 10);
  if (balance === 0 || habit === 10) return;
  const amount = habit === 9 ? Math.round(voucher.grand_total / 2) : voucher.grand_total;
  addPayment(set, at, voucher, amount, set.pick(["cash", "upi"] as const));
}

/**
 * Fills the business of a stopped server with three years of trade that end today, the same on every run. The records
 * take the way of pushed ones, so stock, allocations and histories are the server's own.
 */
export function generateBusiness(dataDir: string, size: Size): void {
  const { db, openBooks, close } = openServerBooks(dataDir);
  const set = new SampleSet(openBooks(), FIRST_ID, false);
  const opened = set.now
    .subtract(DAYS - 1, "day")
    .startOf("day")
    .add(9, "hour");

  const counts = sizes[size];
  const products = db.transaction(() => addProducts(set, opened, counts.products));
  const parties = db.transaction(() => addParties(set, opened, counts.parties));
  const ofType = (type: Party["type"]) => parties.filter((party) => party.type === type);
  const masters = { products, customers: ofType("customer"), suppliers: ofType("supplier") };

  function trade(day: number): void {
    set.books = openBooks();
    const madeBefore = (days: number) => Math.floor((counts.vouchers * days) / DAYS);
    const deals = madeBefore(day + 1) - madeBefore(day);
    for (let deal = 0; deal < deals; deal++) {
      addDeal(set, opened.add(day, "day").add((OPENING_HOURS * 3600 * deal) / deals, "second"), masters);
    }
  }

  for (let first = 0; first < DAYS; first += DAYS_PER_COMMIT) {
    db.transaction(() => {
      for (let day = first; day < Math.min(first + DAYS_PER_COMMIT, DAYS); day++) trade(day);
    });
  }
  if (size === "club") {
    addClub(set, opened, masters.customers, (work) => {
      set.books = openBooks();
      db.transaction(work);
    });
  }
  close();
}
