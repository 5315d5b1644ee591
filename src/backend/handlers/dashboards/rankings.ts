/** The best products, categories and parties by net turnover. */
import type { Knex } from "knex";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { anyPeriod, daysOf } from "../frame/queries/periods.ts";
import {
  isTradedProduct,
  lines,
  netQuantity,
  purchaseTypes,
  salesTypes,
  signed,
  voucherFields,
  vouchers,
  withParty,
  withPartyCategory,
  withProduct,
} from "../frame/queries/sources.ts";
import { moneySum, moneySumText, number, quantitySum, selectRows, sql, text } from "../frame/queries/sql.ts";

/**
 * One measure is for queries over lines, the other for queries over whole vouchers. Both take
 * returns off: sales of 1000 and 500 with a return of 200 make 1300.
 */
const lineTotal = signed("i.grand_total");
const voucherTotal = signed("v.grand_total");

/**
 * Shows the caller the reason of the failure itself in place of a fixed text.
 */
const ownMessage = (reason: string) => reason;

/**
 * The measure is summed here, so it must be an expression for a single row and not already a sum.
 * The group goes in as raw SQL and therefore has to come from this code, never from a request.
 */
function top(size: number, query: Knex.QueryBuilder, group: string, measure: string): Knex.QueryBuilder {
  return query
    .groupByRaw(group)
    .orderByRaw(`${moneySum(measure)} desc`)
    .limit(size);
}

export const topSellingProducts = rejectingOperation({
  success: "Successfully fetched Top Selling Products",
  failure: "Error while fetching Top Selling Products ",
  run(bounds: PeriodBounds | undefined, { db }) {
    // Drops products that are queued for deletion or have no type, and those whose returns cancel
    // their sales: 5 sold and 5 returned is a net of 0. Knex puts the clauses in SQL order, so
    // having may be added before top adds the grouping.
    const sold = lines(db, salesTypes, daysOf(bounds))
      .modify(withProduct)
      .whereRaw(`c.queued_for_delete = 0 and c.type is not null and ${isTradedProduct}`)
      .havingRaw(`${quantitySum(netQuantity)} > 0`);
    // The catalogue columns are not grouped, but a group holds a single product, so they have one
    // value in it.
    return selectRows(top(5, sold, "i.product_id", lineTotal), {
      ProductName: text("c.name"),
      totalSalesAmount: moneySumText(lineTotal),
      saleQuantity: quantitySum(netQuantity),
      sale: number("c.sale_price"),
      cost: number("c.cost_price"),
      code: text("c.code"),
    });
  },
});

/**
 * The query must already have joined the category as g. Without the null check, sales without a
 * category would form a group of their own and could take one of the five places. Grouping is by
 * name, so categories with the same name are added together.
 */
function topCategories(categorised: Knex.QueryBuilder, measure: string) {
  return selectRows(top(5, categorised.whereNotNull("g.name"), "g.name", measure), {
    categoryName: sql<string>("g.name"),
    totalValue: moneySumText(measure),
  });
}

export const productCategoryFilterChart = rejectingOperation({
  success: "Successfully",
  failure: ownMessage,
  run(bounds: PeriodBounds | undefined, { db }) {
    const sold = lines(db, salesTypes, daysOf(bounds)).modify(withProduct);
    return topCategories(sold.leftJoin("category as g", "g.id", "c.category_id"), lineTotal);
  },
});

export const partyCategoryFilterChart = rejectingOperation({
  success: "Successfully",
  failure: ownMessage,
  logAs: "Error while filtering party category",
  // Reads whole vouchers, since the category belongs to the party. Joining the lines would repeat
  // a voucher's total for each of its lines.
  run: (period: string, { db }) =>
    topCategories(
      vouchers(db, salesTypes, anyPeriod(period)).modify(withParty).modify(withPartyCategory),
      voucherTotal,
    ),
});

interface ProductRanking {
  reportPeriod: string;
  productFilter: "amount" | "quantity";
}

/** The figure is an amount as two-decimal text, or a quantity. */
function topTenProducts(db: Knex, types: VoucherType[], { reportPeriod, productFilter }: ProductRanking) {
  // The type is not enforced at run time, and an unknown filter would otherwise be ranked silently
  // by quantity.
  if (productFilter !== "amount" && productFilter !== "quantity") throw new Error("Invalid product filter");
  const byAmount = productFilter === "amount";
  // A line whose product is not found in the catalogue still ranks, under the name written on the
  // line. Because this is also the group, two products with the same name share one place.
  const ProductName = text("coalesce(c.name, i.product_name)");
  const traded = lines(db, types, anyPeriod(reportPeriod)).modify(withProduct);
  // The order and the figure follow the same choice, so the list is sorted by what it shows.
  return selectRows(top(10, traded, ProductName, byAmount ? lineTotal : netQuantity), {
    ProductName,
    figure: byAmount ? moneySumText(lineTotal) : quantitySum(netQuantity),
  });
}

export const productSummaryChart = rejectingOperation({
  success: "Successfully fetched product summary data",
  failure: "Error while fetching product summary data",
  // The field is called saleAmount in both cases, but holds a quantity when the filter asks for
  // one.
  run: async (ranking: ProductRanking, { db }) =>
    (await topTenProducts(db, salesTypes, ranking)).map(({ ProductName, figure }) => ({
      ProductName,
      saleAmount: figure,
    })),
});

export const topTenPurchaseItemChart = rejectingOperation({
  success: "Successfully fetched Top Ten Purchase Item",
  failure: "Error while fetching Top Ten Purchase Item",
  run: async (ranking: ProductRanking, { db }) =>
    (await topTenProducts(db, purchaseTypes, ranking)).map(({ ProductName, figure }) => ({
      ProductName,
      purchaseAmount: figure,
    })),
});

/**
 * Takes a query over lines or over vouchers, as both offer the alias v; the measure has to suit
 * the one passed. Sales without a party are left out so that they do not rank as one.
 */
function topTenParties(traded: Knex.QueryBuilder, measure: string): Knex.QueryBuilder {
  return top(10, traded.modify(withParty).whereNotNull("v.party_id"), "v.party_id", measure);
}

export const partySummaryChart = rejectingOperation({
  success: "Successfully top Ten Party Names",
  failure: ownMessage,
  logAs: "Error while fetching party summary",
  // Adds up the lines of the sales, whereas the purchase ranking below adds up voucher totals.
  run: (period: string, { db }) =>
    selectRows(topTenParties(lines(db, salesTypes, anyPeriod(period)), lineTotal), {
      PartyName: voucherFields.partyName,
      saleAmount: moneySumText(lineTotal),
    }),
});

export const topTenPurchasePartyChart = rejectingOperation({
  success: "Successfully top Ten Purchase Party Names",
  failure: ownMessage,
  logAs: "Error while fetching Top Ten Purchase Party",
  run: (period: string, { db }) =>
    selectRows(topTenParties(vouchers(db, purchaseTypes, anyPeriod(period)), voucherTotal), {
      PartyName: voucherFields.partyName,
      purchaseAmount: moneySumText(voucherTotal),
    }),
});
