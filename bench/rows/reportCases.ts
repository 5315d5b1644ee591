/**
 * Every report and dashboard block, beside the plainest SQL that yields the same kind of rows. That SQL reads the days
 * from `:from` up to `:to`, and those of the period before from `:before`.
 */
import type { PeriodBounds } from "#shared/time/periods.ts";
import type { ArgumentOf, Member } from "../support/backend.ts";

/**
 * What a run is made for. A case picks its argument from here, and the same values stand behind
 * the named parameters of its SQL, so that both sides answer the same question.
 */
export interface Choices {
  /** The period by its name, as charts take it. */
  period: string;
  /**
   * Spread into the argument of the reports that take their days as fields, and handed over whole
   * to those without filters.
   */
  bounds: PeriodBounds;
  /**
   * Used by the party ledger alone, whose SQL names it `:partyId`.
   */
  partyId: number;
  /**
   * Used by the stock detail alone, whose SQL names it `:productId`.
   */
  productId: number;
}

/**
 * One measured pair: a call to the back end by name, and the query it is compared with.
 */
export interface ReportCase {
  name: Member;
  argument(choices: Choices): ArgumentOf<Member>;
  /**
   * Names just the parameters it needs. The rate list, for one, has none.
   */
  sql: string;
}

/**
 * Ties the argument to the named member, so a case with the wrong kind of argument does not
 * compile. The cast then drops that tie, which lets cases of different members stand in one list.
 */
function report<Name extends Member>(name: Name, argument: (choices: Choices) => ArgumentOf<Name>, sql: string) {
  return { name, argument, sql } as ReportCase;
}

const bounds = (choices: Choices) => choices.bounds;
const period = (choices: Choices) => choices.period;
/**
 * For the members that are called without an argument.
 */
const nothing = () => undefined;
/**
 * Takes the filters first and the choices later, when the case is run. `const` keeps a value such
 * as "sales_invoice" as that exact text in the type and not as any string. A filter with the name
 * of a bound would win over it, as it is spread last.
 */
const boundsWith =
  <const Filters>(filters: Filters) =>
  (choices: Choices) => ({ ...choices.bounds, ...filters });
const byAmount = (choices: Choices) => ({ reportPeriod: choices.period, productFilter: "amount" as const });

/**
 * These lists of types are already quoted for use inside `in (...)`. They build on each other:
 * `SALES` is the sale with its returns and notes, and `TRADE` adds the purchases and their
 * returns, six types in all.
 */
const SALE = "'sales_invoice'";
const PURCHASE = "'purchase_invoice'";
const NOTES = "'sales_return', 'credit_note', 'debit_note'";
const SALES = `${SALE}, ${NOTES}`;
const PURCHASES = `${PURCHASE}, 'purchase_return'`;
const TRADE = `${SALES}, ${PURCHASES}`;

/**
 * The pieces below rely on fixed aliases: v for the voucher, p for its party, i for a line and c
 * for its product. A left join keeps the vouchers without a party.
 */
const PARTY = "left join party p on p.id = v.party_id";
/**
 * Gives one row for each line, so a voucher without lines drops out and a voucher's own total is
 * repeated on every line. Sums over these rows should use columns of i.
 */
const ITEMS = "join voucher_item i on i.voucher_id = v.id";
/**
 * The left join keeps lines whose product is not in the catalogue, with nulls in the columns of c.
 */
const PRODUCT = `${ITEMS} left join catalog_product c on c.id = i.product_id`;
const ALL = `${PARTY} ${PRODUCT}`;
/**
 * Turns the stored time into the local day before grouping. Five and a half hours ahead of UTC, a
 * bill of 20:00 UTC on 10 June belongs to 11 June.
 */
const DAY = "date(v.voucher_date, 'localtime')";
/**
 * Invoices count as plus and every other type as minus, so a sale of 100 and a return of 30 add up
 * to 70.
 */
const SIGN = `iif(v.type in (${SALE}, ${PURCHASE}), 1, -1)`;

/**
 * Ends inside the `where` clause, so a caller may go on with `and`, `group by` or `order by`.
 * Vouchers marked for deletion are left out here, for every query built on it.
 */
const ever = (types: string, joins = "") =>
  `from voucher v ${joins} where v.queued_for_delete = 0 and v.type in (${types})`;
/**
 * The start belongs to the period and the end does not, so neighbouring periods share no voucher.
 * With `:before` as its start it covers the earlier period and this one together, which the blocks
 * then split at `:from`.
 */
const within = (types: string, joins = "", from = ":from") =>
  `${ever(types, joins)} and v.voucher_date >= ${from} and v.voucher_date < :to`;

/**
 * Needs the `PARTY` join for the name.
 */
const BILL = "p.name, v.voucher_number, v.voucher_date, v.grand_total, v.paid_amount, v.due_date";
const TAXES = ["quantity", "taxable_value", "igst", "cgst", "sgst", "cess"];
/**
 * Needs `ALL`, as it reads from all four aliases. An array placed in a template is joined with
 * commas, which makes the taxes a proper list of columns.
 */
const LINE = `v.id, p.gstin, p.name, v.voucher_number, v.voucher_date, v.grand_total, v.place_of_supply, i.product_name,
  i.hsn, i.tax_rate, c.sale_price, ${TAXES.map((column) => `i.${column}`)}`;
/**
 * Two columns for each side, the quantity and its value at the sale price. The filters let one
 * pass over `TRADE` fill both sides, and the sign takes returns off within each.
 */
const BOTH_SIDES = [SALES, PURCHASES].map(
  (side) => `sum(${SIGN} * i.quantity) filter (where v.type in (${side})),
    sum(${SIGN} * i.quantity * c.sale_price) filter (where v.type in (${side}))`,
);
/**
 * Begins with `and`, so it can only follow a query that is still in its `where` clause.
 */
const REGISTERED = "and p.gstin is not null";
/**
 * Strictly above the limit: a total of exactly 250000 is not included.
 */
const LARGE = "and p.gstin is null and v.grand_total > 250000";

const bills = (types: string) => `select ${BILL} ${within(types, PARTY)} order by v.voucher_date`;
const lines = (types: string, test = "") => `select ${LINE} ${within(types, ALL)} ${test} order by v.voucher_date`;
/**
 * `group by 1` means the first column, the local day. Days without vouchers give no row.
 */
const byDay = (types: string) => `select ${DAY}, count(*), sum(${SIGN} * v.grand_total) ${within(types)} group by 1`;
/**
 * The ten highest by signed amount, so returns lower a name's place. `rows` must bring the joins
 * that `name` and `amount` refer to.
 */
const best = (name: string, amount: string, rows: string) =>
  `select ${name}, sum(${SIGN} * ${amount}) ${rows} group by 1 order by 2 desc limit 10`;
const bothSidesBy = (name: string, joins: string) => `select ${name}, ${BOTH_SIDES} ${within(TRADE, joins)} group by 1`;
/**
 * A payment without a date of its own counts from the time it was created.
 */
const PAID_ON = "coalesce(nullif(m.payment_date, ''), m.created_at)";
/**
 * Stands on its own alias m and not on v, with the same half-open period as `within`.
 */
const PAYMENTS = `from payment m where m.queued_for_delete = 0 and ${PAID_ON} >= :from and ${PAID_ON} < :to`;
/**
 * What a voucher earned: its total less rounding, taxes, charges and the cost of its goods. A
 * total of 118 with 18 of tax and goods that cost 80 leaves 20. `total` gives 0 where `sum` gives
 * null, so a voucher without charges keeps its margin. It refers to v, so it works only inside a
 * query over vouchers.
 */
const MARGIN = `(v.grand_total - v.roundoff - v.tax_total - v.cess_total
  - (select total(charge_value) from voucher_charge where voucher_id = v.id)
  - (select total(i.quantity * c.cost_price) from voucher_item i join catalog_product c on c.id = i.product_id
     where i.voucher_id = v.id))`;
/**
 * Vouchers and payments as one run of entries, with payments negative: a sale of 1000 and a
 * payment of 400 leave 600. The columns take their names from the first half, so the queries
 * around it can say `voucher_date` and `amount` for payments too.
 */
const ENTRIES = `select party_id, voucher_number, voucher_date, ${SIGN} * grand_total as amount ${within(TRADE)}
  union all select party_id, payment_number, payment_date, -amount ${PAYMENTS}`;

/** Measured for a month and for a year. */
export const periodCases = [
  report("getSalesSummary", bounds, bills(SALE)),
  report("getPurchaseSummaryReport", bounds, bills(PURCHASE)),
  report("getSaleSummaryCategoryWise", bounds, bills(SALES)),
  report("getProfitAndLossReport", bounds, `select type, sum(grand_total), sum(tax_total) ${within(TRADE)} group by 1`),
  report(
    "getBillWiseReport",
    bounds,
    `select ${BILL}, sum(i.quantity * c.sale_price), sum(i.quantity * c.cost_price) ${within(SALES, ALL)} group by v.id`,
  ),
  report(
    "getDayBookReport",
    boundsWith({ reportType: null }),
    `select ${BILL} ${within(TRADE, PARTY)} union all
     select (select name from party where id = party_id), payment_number, created_at, amount, balance, status ${PAYMENTS}`,
  ),
  report(
    "getItemReportByParty",
    boundsWith({ partyData: null, categoryData: null }),
    bothSidesBy("i.product_name", PRODUCT),
  ),
  report(
    "getItemsalesPurchaseSummaryReport",
    boundsWith({ categoryData: null }),
    bothSidesBy("i.product_name", PRODUCT),
  ),
  report("getPartyReportByItem", boundsWith({ productData: null, categoryData: null }), bothSidesBy("p.name", ALL)),
  report(
    "getPartyWise",
    boundsWith({ categoryData: null }),
    `select p.name, p.phone_number, sum(amount) from (${ENTRIES}) join party p on p.id = party_id group by p.id order by 1`,
  ),
  report(
    "getPartyLedgerReport",
    (choices) => ({ ...choices.bounds, partyData: choices.partyId }),
    `select * from (${ENTRIES}) where party_id = :partyId order by voucher_date`,
  ),
  report(
    "getStockDetailReport",
    (choices) => ({ ...choices.bounds, productData: choices.productId }),
    `select v.voucher_date, v.type, i.quantity ${within(TRADE, ITEMS)} and i.product_id = :productId`,
  ),
  report("getGSTSalesReport", bounds, lines(SALE)),
  report("getGSTPurchaseReport", bounds, lines(PURCHASE)),
  report("getGSTR1SalesReport", boundsWith({ reportType: "sales_invoice" }), lines(SALE)),
  report("getGSTR2PurchaseReport", boundsWith({ reportType: "purchase_invoice" }), lines(PURCHASE)),
  report("getHSNWiseSaleSummary", bounds, lines(SALES)),
  report("getB2BSalesReport", bounds, lines(SALE, `${REGISTERED} and i.tax_rate > 0`)),
  report("getB2CLSalesReport", bounds, lines(SALE, LARGE)),
  report("getB2CSSalesReport", bounds, lines(SALES, "and p.gstin is null and i.tax_rate > 0")),
  report("getCDNRSalesReport", bounds, lines(NOTES, REGISTERED)),
  report("getCDNURSalesReport", bounds, lines(NOTES, LARGE)),
  report(
    "getHSNSalesReport",
    bounds,
    `select i.hsn, i.tax_rate, p.gstin is null, max(c.description), ${TAXES.map((column) => `sum(${SIGN} * i.${column})`)}
     ${within(SALES, ALL)} group by 1, 2, 3`,
  ),
  report(
    "getExempSalesReport",
    bounds,
    `select p.gstin, i.tax_code, sum(i.net_total) ${within(SALES, `${PARTY} ${ITEMS}`)} and i.tax_rate = 0 group by 1, 2`,
  ),
  report(
    "orderAndRevenue",
    bounds,
    `select v.voucher_date < :from, count(*), sum(paid_amount) ${within(SALE, "", ":before")} group by 1`,
  ),
  report(
    "profitBlock",
    bounds,
    `select v.voucher_date < :from, count(*), sum(${SIGN} * ${MARGIN} * v.paid_amount / v.grand_total)
     ${within(SALES, "", ":before")} group by 1`,
  ),
  report("newCustomerBlock", bounds, `select v.party_id, p.name ${within(SALES, PARTY, ":before")} group by 1`),
  report("repeatCustomerBlock", bounds, `select party_id, count(*) ${within(SALES)} group by 1 having count(*) > 1`),
  report("dashboardSaleSummaryChart", bounds, byDay(SALE)),
  report("dashboardProfitAndLossChart", period, byDay(TRADE)),
  report("averagePurchaseChart", period, byDay(PURCHASES)),
  report("topSellingProducts", bounds, best("c.name", "i.grand_total", within(SALES, PRODUCT))),
  report("productCategoryFilterChart", bounds, best("c.category_id", "i.grand_total", within(SALES, PRODUCT))),
  report("partyCategoryFilterChart", period, best("p.category_id", "v.grand_total", within(SALES, PARTY))),
  report("productSummaryChart", byAmount, best("c.name", "i.grand_total", within(SALES, PRODUCT))),
  report("topTenPurchaseItemChart", byAmount, best("c.name", "i.grand_total", within(PURCHASES, PRODUCT))),
  report("partySummaryChart", period, best("p.name", "i.grand_total", within(SALES, `${PARTY} ${ITEMS}`))),
  report("topTenPurchasePartyChart", period, best("p.name", "v.grand_total", within(PURCHASES, PARTY))),
];

/** These take no period longer than a month. */
export const monthCases = [
  report("averageSalesChart", period, byDay(SALES)),
  report("numOfSalesCountChart", period, byDay(SALES)),
  report("salesTaxChart", period, byDay(SALES)),
  report("numberOfPurchaseChart", period, byDay(PURCHASES)),
];

/**
 * An inner join, so a product without an inventory row is missing from the result.
 */
const STOCK = "from catalog_product c join catalog_product_inventory s on s.product_id = c.id";
/**
 * One row for each type over the whole history, without a sign, so returns stand beside the sales
 * and are not taken off them.
 */
const totals = (types: string) => `select type, count(*), sum(grand_total), sum(paid_amount) ${ever(types)} group by 1`;
/**
 * In brackets so that it can serve as a single column. Mapped over several tables, the counts are
 * joined with commas into one row.
 */
const liveCount = (table: string) => `(select count(*) from ${table} where queued_for_delete = 0)`;

/** These read the whole history, or the whole catalogue. */
export const timelessCases = [
  report("getStockSummary", nothing, `select name, code, unit, sale_price, cost_price, quantity ${STOCK}`),
  report("getRateListReport", nothing, "select name, code, sale_price, cost_price from catalog_product"),
  report(
    "getReceivableAgeingReport",
    nothing,
    `select p.name, sum(v.grand_total - v.paid_amount), sum(v.grand_total - v.paid_amount) filter (where v.due_date < :from)
     ${ever(SALES, PARTY)} and v.grand_total > v.paid_amount group by v.party_id order by 1`,
  ),
  report("salesOverviewBlocks", nothing, totals(`${SALE}, 'sales_return'`)),
  report("purchaseOverviewBlocks", nothing, totals(PURCHASES)),
  report("fetchOverviewCounts", nothing, `select ${["voucher", "catalog_product", "party"].map(liveCount)}`),
  report(
    "dashboardLatestTransaction",
    nothing,
    `select ${BILL} ${ever(SALE, PARTY)} order by v.voucher_date desc limit 10`,
  ),
  report(
    "getMetrics",
    () => ({ scope: "product" as const }),
    `select sum(s.quantity * c.cost_price), (select sum(i.quantity) ${ever(SALE, ITEMS)}) ${STOCK}`,
  ),
];
