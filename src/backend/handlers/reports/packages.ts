/*
 * Summarises memberships sold, by package and by plan. Both reports start from the same step,
 * which loads the plans with their membership lines and has the database count and sum figures per
 * plan product. The package report adds up the figures of its child products' plans, whereas the
 * plan report takes the counts and works out revenue from voucher lines. A light request skips
 * loading the line lists but not the figures.
 */
import type { Knex } from "knex";
import type {
  PlanRow,
  ProductRow,
  SubscriptionItemRow,
  SubscriptionRow,
  VoucherItemRow,
} from "#shared/records/index.ts";
import { sumMoney } from "#shared/values/money.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { groupedBy, lookUp, rowsOf } from "../frame/queries/related.ts";
import { lines } from "../frame/queries/sources.ts";
import { count, countWhere, moneySum, selectRows, sql } from "../frame/queries/sql.ts";

/** Light rows have the figures, but leave the lists of membership and invoice lines behind them empty. */
type Weight = { light?: boolean } | undefined;

/**
 * Stays an unrun query, so it nests as a subselect and no list of ids has to be fetched first.
 */
const ofPlans = (db: Knex) => db("plan").select("product_id");

const invoicedPlans = (db: Knex) => lines(db, ["sales_invoice"]).whereIn("i.product_id", ofPlans(db));

/** What the bills of the membership `s` come to. One whose bill was taken back has brought in nothing. */
const BILLED = `iif(s.metadata ->> 'credit_note_id' is null, (select total(v.grand_total) from voucher v
  where v.queued_for_delete = 0 and v.id in (select voucher_id from subscription_voucher where subscription_id = s.id)), 0)`;

/** Every plan with the membership lines that name it, and a function that answers a plan's figures. */
async function soldPlans(db: Knex, weight: Weight) {
  // With no items, the lookup and grouping below simply yield empty lists, so a light plan has the
  // same shape as a full one.
  const items: SubscriptionItemRow[] = weight?.light
    ? []
    : await db("subscription_item").whereIn("product_id", ofPlans(db));
  const membershipOf = await lookUp<SubscriptionRow>(
    db,
    "subscription",
    items.map((item) => item.subscription_id),
  );
  const itemsOf = groupedBy(
    items.map((item) => ({ ...item, subscription: membershipOf(item.subscription_id) })),
    "product_id",
  );
  const plans = (await db<PlanRow>("plan").orderBy("id")).map((plan) => ({
    ...plan,
    subscriptionItem: itemsOf(plan.product_id),
  }));

  // Figures come from their own query rather than from the items above, which are empty in a light
  // read.
  const sold = db("subscription_item as i")
    .join("subscription as s", "s.id", "i.subscription_id")
    .groupBy("i.product_id");
  const figures = await selectRows(sold, {
    id: sql<number>("i.product_id"),
    totalSubscriptions: count,
    totalActivations: countWhere("s.status = 'active'"),
    totalCancellations: countWhere("s.status = 'cancelled'"),
    totalPending: countWhere("s.status = 'pending'"),
    worth: moneySum(BILLED),
  });
  // A plan that no membership line names is missing from the grouped result, and gets zeros
  // instead.
  const unsold = { totalSubscriptions: 0, totalActivations: 0, totalCancellations: 0, totalPending: 0, worth: 0 };
  // The product id becomes the key and leaves the figures. Had it stayed, spreading them over a
  // plan would overwrite the plan's own id.
  const byProduct = new Map(figures.map(({ id, ...ofProduct }) => [id, ofProduct]));
  return { plans, figuresOf: (plan: PlanRow) => byProduct.get(plan.product_id) ?? unsold };
}

export const getPackageSummary = rejectingOperation({
  success: "Successfully Package summary report",
  failure: "Error while fetching Package summary report",
  async run(weight: Weight, { db }) {
    const { plans, figuresOf } = await soldPlans(db, weight);
    const plansOf = groupedBy(plans, "product_id");
    // Knex turns the null into an "is null" test, so only products without a parent count as
    // packages.
    const packages = await db<ProductRow>("catalog_product").where({ is_subscribable: 1, parent_product: null });
    const children = await rowsOf<ProductRow>(
      db,
      "catalog_product",
      "parent_product",
      packages.map(({ id }) => id),
    );
    const childrenOf = groupedBy(children, "parent_product");
    return packages.map((product) => {
      // A child shows the first plan found for it, or null.
      const child_products = childrenOf(product.id).map((child) => ({ ...child, plan: plansOf(child.id)[0] ?? null }));
      // Children without a plan add nothing: plans with 3 and 2 subscriptions beside a child
      // without one make a total of 5.
      const figures = child_products.flatMap(({ plan }) => (plan ? [figuresOf(plan)] : []));
      return {
        ...product,
        child_products,
        total_subscriptions: figures.reduce((sum, { totalSubscriptions }) => sum + totalSubscriptions, 0),
        total_revenue: sumMoney(figures.map(({ worth }) => worth)),
      };
    });
  },
});

/** A plan's revenue is what live sales invoices charge for it, less what credit notes take back. */
export const getPlanSummary = rejectingOperation({
  success: "Successfully Plan summary report",
  failure: "Error while fetching Plan summary report",
  async run(weight: Weight, { db }) {
    const { plans, figuresOf } = await soldPlans(db, weight);
    const productOf = await lookUp<ProductRow>(
      db,
      "catalog_product",
      plans.map((plan) => plan.product_id),
    );
    const invoiced = groupedBy<VoucherItemRow>(
      weight?.light ? [] : await invoicedPlans(db).select("i.*"),
      "product_id",
    );
    const charged = lines(db, ["sales_invoice", "credit_note"]).whereIn("i.product_id", ofPlans(db));
    // Credit note lines count negative: invoice lines of 500 and 300 with a credit note line of
    // 200 leave 600.
    const revenue = moneySum("iif(v.type = 'credit_note', -i.net_total, i.net_total)");
    const sums = { id: sql<number>("i.product_id"), revenue };
    // Grouping by product leaves at most one row per id, hence the [0] below. A plan with no such
    // line gets null, which tells it apart from one whose charges and credits cancel out to 0.
    const revenueOf = groupedBy(await selectRows(charged.groupBy("i.product_id"), sums), "id");
    // The churn rate sets cancelled lines against active ones, not against all: 2 cancelled beside
    // 8 active give 25. With none active it is 0, which avoids dividing by zero.
    return plans.map((plan) => {
      // The worth is dropped because it sums whole membership bills, while the revenue here counts
      // just the plan's own lines.
      const { worth: _, ...counts } = figuresOf(plan);
      return {
        ...plan,
        ...counts,
        product: productOf(plan.product_id),
        voucherItem: invoiced(plan.product_id),
        revenue: revenueOf(plan.product_id)[0]?.revenue ?? null,
        churnRate: counts.totalActivations > 0 ? (counts.totalCancellations / counts.totalActivations) * 100 : 0,
      };
    });
  },
});
