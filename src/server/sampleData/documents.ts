/*
 * Turns the short description of a deal into a stored voucher, and pays it. Prices and totals are
 * left to writeVoucher, and a payment needs the id of a voucher written before it. Both pass on
 * the given time and the SampleSet, so that a deal can lie in the past.
 */
import type { Dayjs } from "dayjs";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { writePayment } from "../documents/payments.ts";
import { type StoredVoucher, writeVoucher } from "../documents/vouchers.ts";
import type { Party, Product } from "./masters.ts";
import type { SampleSet } from "./sampleSet.ts";

export interface Line {
  product: Product;
  quantity: number;
  /** In percent. */
  discount?: number;
}

export interface Deal {
  type: VoucherType;
  /** The walk-in customer when absent. */
  party?: Party;
  lines: Line[];
  notes?: string;
  isClosed?: boolean;
}

export function addVoucher(set: SampleSet, at: Dayjs, { type, party, lines, notes = "", isClosed = false }: Deal) {
  // A sale to a party without a credit period, or to the walk-in customer, gets no due date. In
  // other cases the spread of false adds no key, and due_date is not passed at all.
  const isCashSale = type === "sales_invoice" && !party?.credit_period;
  return writeVoucher(set.books, {
    type,
    partyId: party?.id ?? WALK_IN_PARTY_ID,
    lines: lines.map(({ product, quantity, discount }) => ({
      product_id: product.id,
      quantity,
      item_discount: discount,
    })),
    total: "rounded",
    columns: { notes, is_closed: Number(isClosed), ...(isCashSale && { due_date: null }) },
    at: at.toISOString(),
    series: set,
  });
}

export function addPayment(
  set: SampleSet,
  at: Dayjs,
  voucher: Pick<StoredVoucher, "id">,
  amount: number,
  mode: PaymentMode,
): void {
  // Money that is not cash carries a made-up number of nine digits.
  const reference = mode === "cash" ? null : String(set.between(100_000_000, 999_999_999));
  writePayment(set.books, { voucherId: voucher.id, amount, mode, reference, at: at.toISOString(), series: set });
}
