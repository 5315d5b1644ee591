/*
 * Computes the figures above a voucher or payment list: number, total, profit and average of a
 * period, and how they compare with the period before. SQL sums the stored rows, then the server's
 * service invoices that are not stored here are added one by one, and rounding comes last. The
 * list in reads.ts uses the same service filter and the same profit expression, so a change to
 * either moves both the rows and the cards.
 */
import type { Knex } from "knex";
import { voucherTypesWhere } from "#shared/documents/voucherTypes.ts";
import { unitCost } from "#shared/gst/unitCost.ts";
import type { PeriodFigures, ServiceInvoice, VoucherListRequest, VoucherPeriodSummary } from "#shared/records/index.ts";
import { type DayRange, getPreviousRange, isWithinDays } from "#shared/time/periods.ts";
import { toFixed2, toNumber } from "#shared/values/money.ts";
import { listOf } from "../../db/bulkRows.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { marginOf } from "../frame/queries/margin.ts";
import { calculateRatio, daysOf } from "../frame/queries/periods.ts";
import { paymentDateOf } from "../frame/queries/sources.ts";
import { isOneOf } from "../frame/queries/sql.ts";
import { ofParty } from "./lists.ts";
import { livePayments, liveVouchers } from "./voucherGraph.ts";

/**
 * Unrounded running sums. They become rounded figures in `figuresOf`, after the last invoice was
 * added.
 */
interface Sums {
  bills: number;
  total: number;
  profit: number;
}

/** A voucher made from a service job counts only while the server still lists its invoice. */
export function applyActiveServiceInvoiceFilter(db: Knex, { serviceInvoiceIds }: VoucherListRequest) {
  return (query: Knex.QueryBuilder): void => {
    // No list means no filter, whereas an empty list hides every voucher marked as a service.
    if (!Array.isArray(serviceInvoiceIds)) return;
    // `is not 1` also holds for null, so vouchers without the mark stay in. The ids may arrive as
    // text and are made numbers to match the column.
    query.whereRaw("(voucher.is_service is not 1 or voucher.id in ?)", [listOf(db, serviceInvoiceIds.map(toNumber))]);
  };
}

/** A return takes its margin back, and a purchase has none. Offers have one only in a list of their own. */
export function profitOf(types: readonly string[]): string {
  // Builds the SQL test for sales-side types whose turnover has the given sign.
  const onSales = (sign: number) =>
    isOneOf(
      "type",
      voucherTypesWhere(({ side, turnover }) => side === "sales" && turnover === sign),
    );
  // With exactly one type, a sales-side voucher of turnover 0 keeps its margin; with several or
  // none it adds 0, so offers do not swell the profit of real sales.
  const ofOffers = types.length === 1 ? 1 : 0;
  const sign = `case when ${onSales(1)} then 1 when ${onSales(-1)} then -1 when ${onSales(0)} then ${ofOffers} else 0 end`;
  return `(${sign}) * ${marginOf("voucher")}`;
}

/**
 * The first type decides the table: a payment type reads payments, where the profit is simply the
 * amount, and anything else reads vouchers. SQLite's `total()` gives 0 over no rows where `sum()`
 * would give null, so the later arithmetic needs no null checks.
 */
async function storedSums(db: Knex, types: string[], request: VoucherListRequest, days: DayRange | null) {
  const [type] = types;
  const query =
    type === "payment_in" || type === "payment_out"
      ? livePayments(db)
          .where({ type })
          .modify(onLocalDays(paymentDateOf("payment"), days))
          .select(db.raw("count(*) as bills, total(amount) as total, total(amount) as profit"))
      : liveVouchers(db)
          .whereIn("type", types)
          .modify(onLocalDays("voucher_date", days))
          .modify(applyActiveServiceInvoiceFilter(db, request))
          .select(db.raw(`count(*) as bills, total(grand_total) as total, total(${profitOf(types)}) as profit`));
  return query.modify(ofParty(request.partyId)).first<Sums>();
}

/** The server's service invoices that have not arrived here as vouchers. */
async function missingServiceInvoices(db: Knex, types: string[], request: VoucherListRequest) {
  const invoices = (request.serviceInvoices ?? []).filter((invoice): invoice is ServiceInvoice => Boolean(invoice?.id));
  // The server may send ids as text. Both sides are compared as numbers, or "7" would never be
  // found in the set and the invoice would be counted twice.
  const ids = invoices.map((invoice) => toNumber(invoice.id));
  // No day range is applied here, so an invoice stored under a day outside the period is still
  // recognised as present.
  const stored = liveVouchers(db).whereIn("type", types).whereIn("id", listOf(db, ids));
  const storedIds = new Set(await stored.pluck("id"));
  return invoices.filter((invoice) => !storedIds.has(toNumber(invoice.id)));
}

/**
 * Returns new sums and leaves its input alone. An invoice of 500 without taxes and with 2 pieces
 * at a cost of 50 adds 1 bill, 500 to the total and 500 - 100 = 400 to the profit.
 */
function withInvoice(sums: Sums, invoice: ServiceInvoice): Sums {
  const cost = (invoice.items ?? invoice.voucher_items ?? []).reduce((sum, line) => {
    // A line's own cost price wins, even when it is 0; only null or undefined falls back to the
    // cost worked out from its product.
    const cost = line.cost_price ?? unitCost(line.product ?? line.catalog_product ?? {}, line);
    return sum + toNumber(line.quantity) * toNumber(cost);
  }, 0);
  const total = toNumber(invoice.grand_total);
  const margin = total - toNumber(invoice.tax_total) - toNumber(invoice.cess_total) - cost;
  return { bills: sums.bills + 1, total: sums.total + total, profit: sums.profit + margin };
}

function figuresOf({ bills, total, profit }: Sums): PeriodFigures {
  // Without bills the average is 0 instead of a division by zero.
  return { bills, total, profit: toFixed2(profit), avgOrderValue: bills > 0 ? toFixed2(total / bills) : 0 };
}

/** The cards above a list: the period against the one before it. */
export async function summarisePeriod(db: Knex, request: VoucherListRequest): Promise<VoucherPeriodSummary> {
  const types = request.type ? [request.type] : (request.types ?? ["sales_invoice"]);
  const days = daysOf(request);
  // Without a period there is nothing before it to compare with, so the stored sums are returned
  // alone.
  if (!days) return { current: figuresOf(await storedSums(db, types, request, null)), previous: {}, ratio: {} };

  // Looked up once and used for both ranges. Payments have no service invoices to add.
  const missing = types[0]?.startsWith("payment_") ? [] : await missingServiceInvoices(db, types, request);
  async function figuresOn(range: DayRange): Promise<PeriodFigures> {
    const invoices = missing.filter((invoice) => isWithinDays(invoice.voucher_date || invoice.created_at, range));
    // The stored sums are the starting value of the reduce, so the average covers stored and added
    // bills together.
    return figuresOf(invoices.reduce(withInvoice, await storedSums(db, types, request, range)));
  }
  const current = await figuresOn(days);
  const previous = await figuresOn(getPreviousRange(days));
  const ratio = {
    bills: toFixed2(calculateRatio(current.bills, previous.bills)),
    total: toFixed2(calculateRatio(current.total, previous.total)),
  };
  return { current, previous, ratio };
}
