/*
 * Makes the invoice of a job and reads such invoices back as bare ids, light rows or whole
 * records. Writing puts a voucher in the books and then a link from it to the job. The link is
 * what tells a job's invoice from other vouchers, so requireInvoice starts from it. Both lists
 * share one period clause and so agree on which invoices they hold and in what order.
 */
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import { unitCost } from "#shared/gst/unitCost.ts";
import type { LightServiceInvoice } from "#shared/records/index.ts";
import { recordsIn, without } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import { presentVoucher } from "../documents/allocations.ts";
import { readDeliveryState } from "../documents/pricing.ts";
import { type StoredVoucher, writeVoucher } from "../documents/vouchers.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import { columnFinder, findLiveRecord, findRecord, nameFinder } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { notFound } from "../frame/refusal.ts";
import type { BusinessCall } from "../frame/route.ts";
import { consumablesOf } from "./consumables.ts";
import type { StoredJob } from "./jobs.ts";
import { jobMark, LIVE_INVOICES, linkToJob, PAID_AMOUNT } from "./links.ts";

/** The job's service once and each of its consumables, at the catalogue's present prices. */
export function writeJobInvoice(books: Books, job: StoredJob, at?: string): number {
  // Takes over only the product and the quantity, so no price kept with a consumable can reach the
  // invoice. A repair that used two belts gives two lines: the service with quantity 1 and the
  // belt with quantity 2.
  const used = consumablesOf(books.db, job.id).map(({ product_id, quantity }) => ({ product_id, quantity }));
  const lines = [{ product_id: job.product_id, quantity: 1 }, ...used];
  // Terminals know nothing of jobs, and may have deleted what this one names.
  for (const { product_id } of lines) books.restoreIfDeleted("catalog_product", product_id);
  // The job's mark is stored in the voucher itself, so the voucher still says whose it is where
  // the link row is absent.
  const columns = { is_service: 1, metadata: { has_shipping: false, ...jobMark(job) } } as const;
  const { party_id: partyId } = job;
  const placeOfSupply = readDeliveryState(books.db, partyId);
  const { id } = writeVoucher(books, { type: "sales_invoice", partyId, placeOfSupply, lines, columns, at });
  // The link needs the new voucher's id, so it comes last. Without it requireInvoice would answer
  // that there is no such invoice.
  linkToJob(books.db, id, job.id);
  return id;
}

/** Answers the id of the job's invoice, which is made now unless the job has one. */
export function ensureInvoice(call: BusinessCall, job: StoredJob): number {
  // Trusts the voucher_id on the job passed in, so the job must be freshly read: a stale one would
  // get a second invoice.
  return job.voucher_id ?? changeBooks(call, (books) => writeJobInvoice(books, job));
}

/** A live invoice of a job, with all that its view prints. */
export function requireInvoice(db: Database, id: number): Row & { id: number; service_job_id: number | null } {
  // Both lookups must succeed. An ordinary sales invoice has no link row, and a deleted invoice
  // has no live record. The link's job_id may still be null, and the invoice is then answered
  // without a job.
  const link = db.get<{ job_id: number | null }>("SELECT job_id FROM service_invoices WHERE voucher_id = ?", id);
  const record = findLiveRecord(db, "voucher", id);
  if (!link || !record) throw notFound("Invoice");
  // These three are taken out of the spread because they go back in below, the lines with their
  // products and the other two under shorter names.
  const { voucher_items, voucher_address, voucher_charges, ...invoice } = presentVoucher(db, record);
  const productOf = (line: Row) => findRecord(db, "catalog_product", line.product_id)?.data ?? {};
  return {
    ...invoice,
    id,
    service_job_id: link.job_id,
    status: paymentStatus(toNumber(invoice.grand_total), toNumber(invoice.paid_amount)).toLowerCase(),
    party: findRecord(db, "party", invoice.party_id)?.data ?? null,
    voucher_items: recordsIn(voucher_items).map((line) => ({
      ...line,
      product: without(productOf(line), ["product_images"]),
    })),
    address: voucher_address,
    charges: voucher_charges,
  };
}

/**
 * The start belongs to the period and the end doesn't, so an invoice on the border of two
 * adjoining periods is counted once.
 */
interface Instants {
  from: string;
  before: string;
}

/**
 * Ends with the ORDER BY, so a query that uses it can't add conditions after it. The two
 * parameters take their names from the fields of Instants.
 */
const OF_PERIOD = `${LIVE_INVOICES} WHERE made_at >= :from AND made_at < :before ORDER BY made_at DESC`;

export function invoiceIds(db: Database, period: Instants): { id: number }[] {
  return db.all(`SELECT invoice.id FROM ${OF_PERIOD}`, period);
}

/**
 * party_id and whole are fetched only to work out other fields, and are dropped before the rows
 * are answered.
 */
type Listed = LightServiceInvoice & { party_id: number; whole: string | null };

/** `withCosts` adds the taxes and the cost of each line, of which a sales list works out its profit. */
export function lightInvoices(db: Database, period: Instants, withCosts: boolean): LightServiceInvoice[] {
  const partyName = nameFinder(db, "party");
  const costPrice = columnFinder<number>(db, "catalog_product", "cost_price");
  const includesTax = columnFinder<number>(db, "catalog_product", "is_tax_included_for_purchase");
  const costOf = (line: StoredVoucher["voucher_items"][number]) =>
    unitCost(
      { cost_price: costPrice(line.product_id), is_tax_included_for_purchase: includesTax(line.product_id) },
      line,
    );
  const costsOf = ({ tax_total, cess_total, voucher_items }: StoredVoucher) => ({
    tax_total,
    cess_total,
    items: voucher_items.map((line) => ({ quantity: line.quantity, cost_price: costOf(line) })),
  });
  // whole stays null unless costs are asked for, which spares a plain list from parsing each
  // voucher.
  const listed = db.all<Listed>(
    `SELECT invoice.id, made_at AS voucher_date, made_at AS created_at, stamp AS syncstamp, is_sample AS is_sample_data,
       data ->> 'voucher_number' AS voucher_number, data ->> 'party_id' AS party_id,
       data ->> 'grand_total' AS grand_total, ${PAID_AMOUNT} AS paid_amount,
       iif(:withCosts, data, NULL) AS whole
     FROM ${OF_PERIOD}`,
    { ...period, withCosts: Number(withCosts) },
  );
  // Spreading a null adds nothing, so without costs the tax and item fields are absent, not empty.
  return listed.map(({ party_id, whole, ...invoice }) => ({
    ...invoice,
    party: { name: partyName(party_id) },
    ...(whole && costsOf(JSON.parse(whole))),
  }));
}
