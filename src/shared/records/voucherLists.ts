import type { PackedRows } from "../bridge/packedRows.ts";
import type { PaymentType, VoucherType } from "../documents/voucherTypes.ts";
import type { PricedGoods } from "../gst/unitCost.ts";
import type { PeriodBounds } from "../time/periods.ts";
import type { Amount } from "../values/money.ts";
import type { PartyRow } from "./parties.ts";
import type { VoucherGraph } from "./voucherGraphs.ts";
import type { PaymentRow, VoucherRow } from "./vouchers.ts";

/** Narrows a read that would otherwise answer the whole history. */
export interface ListFilter extends PeriodBounds {
  partyId?: number;
  page?: { offset: number; limit: number };
}

interface ServiceInvoiceLine {
  quantity?: Amount;
  tax_rate?: Amount;
  cess_rate?: Amount;
  /** What one unit costs, without the tax that the business gets back. */
  cost_price?: Amount;
  product?: PricedGoods | null;
  catalog_product?: PricedGoods | null;
}

/** An invoice that the server made from a service job. It may not have reached this terminal yet. */
export interface ServiceInvoice {
  id?: number | string | null;
  voucher_date?: string | null;
  created_at?: string | null;
  grand_total?: Amount;
  tax_total?: Amount;
  cess_total?: Amount;
  items?: ServiceInvoiceLine[] | null;
  voucher_items?: ServiceInvoiceLine[] | null;
}

export interface VoucherListRequest extends ListFilter {
  /** Chooses the summary only: `types` by default, else sales invoices. */
  type?: string | null;
  /** Narrows the list. */
  types?: VoucherType[];
  /** One voucher, without a summary. */
  id?: number;
  /** A part of the number or of the party's name, in any case. */
  search?: string;
  /** Gives each light row its `line_count`. */
  countLines?: boolean;
  /** Gives each light row its `profit`. */
  withProfit?: boolean;
  /** Answers `rows` in place of `data`. */
  light?: boolean;
  /** Leaves out the `count` and the `summary`. */
  rowsOnly?: boolean;
  /** When given, a service voucher counts only while its id is listed here. */
  serviceInvoiceIds?: (number | string | null)[] | null;
  serviceInvoices?: (ServiceInvoice | null)[] | null;
}

/** What a list shows of a voucher; `party` is the party's name. */
export type LightVoucher = { party: string | null; line_count?: number; profit?: number } & Pick<
  VoucherRow,
  | "id"
  | "type"
  | "voucher_number"
  | "voucher_date"
  | "grand_total"
  | "paid_amount"
  | "created_at"
  | "sync_status"
  | "syncstamp"
  | "sync_message"
  | "is_subscription"
  | "is_service"
  | "is_slot"
  | "is_sample_data"
>;

export interface PeriodFigures {
  bills: number;
  total: number;
  profit: number;
  avgOrderValue: number;
}

/** Without a period, `current` is all time and the other two are empty. */
export interface VoucherPeriodSummary {
  current: PeriodFigures;
  previous: Partial<PeriodFigures>;
  /** The change from `previous` to `current`, in percent. */
  ratio: { bills?: number; total?: number };
}

/** Newest first. */
export interface VoucherListResult {
  data: VoucherGraph[];
  rows?: PackedRows<LightVoucher>;
  /** With a `page`: the number of vouchers on all pages. */
  count?: number;
  /** Null for one voucher and for every page after the first. */
  summary: VoucherPeriodSummary | null;
}

/** The period goes by `created_at`. */
export interface PaymentListRequest extends ListFilter {
  type?: PaymentType | "" | null;
  id?: number;
}

/** What a list shows of a payment; `allocated` is the part of it that settles vouchers. */
export type LightPayment = { party: string | null; allocated: number } & Pick<
  PaymentRow,
  | "id"
  | "payment_number"
  | "payment_date"
  | "mode"
  | "amount"
  | "status"
  | "created_at"
  | "sync_status"
  | "syncstamp"
  | "sync_message"
>;

export interface StatementFilter extends Omit<ListFilter, "page"> {
  types?: (VoucherType | PaymentType)[];
}

type PaymentAsVoucher = PaymentRow & {
  voucher_number: string;
  voucher_date: string | null;
  grand_total: number;
  paid_amount: number;
  payment_id: number;
  /** The part that settles no voucher. */
  unallocated: number;
};

export type StatementEntry = (VoucherRow | PaymentAsVoucher) & { party: PartyRow | null };

/** A ticked entry of the statement page. Each field of the second group stands in for one of the first. */
export interface StatementRow {
  id: number;
  no?: string | null;
  amount?: Amount;
  paid_amount?: Amount;
  status?: string;
  type?: string | null;
  voucher_date?: string | null;
  voucherId?: number;
  paymentId?: number | null;
  /** Of a payment: the part that settles no voucher. */
  unallocated?: Amount;

  invoiceNumber?: string;
  invoiceDate?: string;
  date?: string;
  total?: Amount;
  payment_id?: number;
}

export interface StatementRequest {
  selectedVouchers?: StatementRow[];
  partyId: number;
  selectorDate?: string;
  dateRange?: { start?: string | null; end?: string | null } | null;
  type?: string;
  app_flavor?: string;
}
