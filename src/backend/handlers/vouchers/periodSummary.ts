import type { Knex } from "knex";
import { toFixed2, toNumber } from "#shared/money.ts";
import { type DayRange, isWithinDays } from "#shared/periods.ts";
import type { PeriodFigures, ServiceInvoice, VoucherListRequest, VoucherPeriodSummary } from "#shared/records/index.ts";
import { listOf } from "../../db/bulkRows.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { calculateRatio, daysOf, getPreviousRange } from "../frame/queries/periods.ts";
import { ofParty } from "./lists.ts";
import { livePayments, liveVouchers } from "./voucherGraph.ts";

interface Sums {
  bills: number;
  total: number;
  cost: number;
}

/** A voucher made from a service job counts only while the server still lists its invoice. */
export function applyActiveServiceInvoiceFilter(db: Knex, { serviceInvoiceIds }: VoucherListRequest) {
  return (query: Knex.QueryBuilder): void => {
    if (!Array.isArray(serviceInvoiceIds)) return;
    query.whereRaw("(voucher.is_service is not 1 or voucher.id in ?)", [listOf(db, serviceInvoiceIds.map(toNumber))]);
  };
}

/** What the goods of the `voucher` row in scope cost, at today's cost prices. */
const COST_SQL = `(select total(quantity * cost_price) from voucher_item
  join catalog_product on catalog_product.id = product_id where voucher_id = voucher.id)`;

async function storedSums(db: Knex, types: string[], request: VoucherListRequest, days: DayRange | null) {
  const [type] = types;
  const query =
    type === "payment_in" || type === "payment_out"
      ? livePayments(db)
          .where({ type })
          .modify(onLocalDays("created_at", days))
          .select(db.raw("count(*) as bills, total(amount) as total, 0 as cost"))
      : liveVouchers(db)
          .whereIn("type", types)
          .modify(onLocalDays("voucher_date", days))
          .modify(applyActiveServiceInvoiceFilter(db, request))
          .select(db.raw(`count(*) as bills, total(grand_total) as total, total(${COST_SQL}) as cost`));
  return query.modify(ofParty(request.partyId)).first<Sums>();
}

/** The server's service invoices that have not arrived here as vouchers. */
async function missingServiceInvoices(db: Knex, types: string[], request: VoucherListRequest) {
  const invoices = (request.serviceInvoices ?? []).filter((invoice): invoice is ServiceInvoice => Boolean(invoice?.id));
  const ids = invoices.map((invoice) => toNumber(invoice.id));
  const stored = liveVouchers(db).whereIn("type", types).whereIn("id", listOf(db, ids));
  const storedIds = new Set(await stored.pluck("id"));
  return invoices.filter((invoice) => !storedIds.has(toNumber(invoice.id)));
}

function withInvoice(sums: Sums, invoice: ServiceInvoice): Sums {
  const cost = (invoice.items ?? invoice.voucher_items ?? []).reduce((sum, line) => {
    const costPrice = line.cost_price ?? line.product?.cost_price ?? line.catalog_product?.cost_price;
    return sum + toNumber(line.quantity) * toNumber(costPrice);
  }, 0);
  return { bills: sums.bills + 1, total: sums.total + toNumber(invoice.grand_total), cost: sums.cost + cost };
}

function figuresOf({ bills, total, cost }: Sums): PeriodFigures {
  return { bills, total, profit: toFixed2(total - cost), avgOrderValue: bills > 0 ? toFixed2(total / bills) : 0 };
}

/** The cards above a list: the period against the one of equal length before it. */
export async function summarisePeriod(db: Knex, request: VoucherListRequest): Promise<VoucherPeriodSummary> {
  const types = request.type ? [request.type] : (request.types ?? ["sales_invoice"]);
  const days = daysOf(request);
  if (!days) return { current: figuresOf(await storedSums(db, types, request, null)), previous: {}, ratio: {} };

  const missing = types[0]?.startsWith("payment_") ? [] : await missingServiceInvoices(db, types, request);
  async function figuresOn(range: DayRange): Promise<PeriodFigures> {
    const invoices = missing.filter((invoice) => isWithinDays(invoice.voucher_date || invoice.created_at, range));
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
