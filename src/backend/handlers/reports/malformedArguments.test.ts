/*
 * Feeds operations from seven modules a list of malformed arguments, then checks which ones are
 * accepted and that the database is left unchanged. The accepted arguments are compared with what
 * two name lists allow, and an operation on neither list must refuse them. Two further tests cover
 * changes to unknown records and the wording of failures. All tests share one shop built
 * beforehand, so a write left by one would show in the next.
 */
import { beforeAll, expect, test } from "vitest";
import type { TestBackend } from "#testing/backend.ts";
import { createTradingWeek } from "#testing/tradingWeek.ts";
import * as category from "../categories/operations.ts";
import * as dashboard from "../dashboards/operations.ts";
import type { Operation } from "../frame/operation.ts";
import * as metrics from "../metrics/operations.ts";
import * as party from "../parties/operations.ts";
import * as products from "../products/operations.ts";
import * as tax from "../taxes/operations.ts";
import * as reports from "./operations.ts";

/**
 * Names must be unique across these modules: a later spread replaces an earlier export of the same
 * name, which would then go untested.
 */
const operations = { ...category, ...tax, ...products, ...party, ...reports, ...dashboard, ...metrics };

const hostile = `%' or 1=1; drop table party; -- "?`;
/**
 * One record carries the same value under every key, so an operation meets it whichever of these
 * keys it reads.
 */
const keys =
  "id party_id noteId product_id startDate endDate partyData productData categoryData reportType reportPeriod";
const filled = (value: unknown) => Object.fromEntries(keys.split(" ").map((key) => [key, value]));
const malformed = [undefined, null, true, hostile, [hostile], filled(hostile), filled({ a: 1 }), filled([1])];

/** These need no argument, and read all when they find no filter in it. */
const lenient = new Set(
  `getCategory getTaxes getUnit getProducts getTotalQuantity getParty getPartyOverview getPartyDetails getStockSummary
  getRateListReport getReceivableAgeingReport dashboardLatestTransaction fetchOverviewCounts salesOverviewBlocks
  purchaseOverviewBlocks getTodayDasboardSubscriptionDetails orderAndRevenue profitBlock newCustomerBlock
  repeatCustomerBlock topSellingProducts productCategoryFilterChart dashboardSaleSummaryChart
  dashboardSubscriptionSummaryChart getProductsForTaxCheck getPartyRows getPartyChoices getPackageSummary
  getPlanSummary`.split(/\s+/),
);

/** These may go without a filter, but it must be a record. */
const optionallyFiltered = new Set(["getActiveMembersSummary", "getUpcomingBillsReport"]);

let shop: TestBackend;
beforeAll(async () => {
  shop = await createTradingWeek();
});

/**
 * A rejection and an answer with success false both count as refusal. Object() turns null or
 * undefined into an empty object, so such an answer counts as success instead of throwing here.
 */
async function succeeds(run: Operation<never, unknown>, argument: unknown): Promise<boolean> {
  try {
    return Object(await run(argument as never, shop.backend)).success !== false;
  } catch {
    return false;
  }
}

/**
 * SQLite counts the rows inserted, updated or deleted since the connection opened, so a row
 * changed and then changed back still shows.
 */
const rowsChanged = () => shop.db.raw("select total_changes()");

test.each(Object.entries(operations))("%s takes malformed arguments without harm", async (name, run) => {
  const before = await rowsChanged();
  const accepted = [];
  for (const argument of malformed) if (await succeeds(run, argument)) accepted.push(argument);

  // toContain compares by identity here, so it looks for the bare text and not for the array or
  // record that holds it.
  if (lenient.has(name)) expect(accepted).toContain(hostile);
  else if (optionallyFiltered.has(name)) expect(accepted).not.toContain(hostile);
  // Null is how the first list of changes is asked for.
  else expect(accepted).toEqual(name === "getProductChanges" ? [null] : []);
  expect(await rowsChanged()).toEqual(before);
});

test("a change of an unknown record fails and queues nothing", async () => {
  const { api, db } = shop;
  const singleProduct = { name: "", code: "", cost_price: 1, sale_price: 1, created_by: 1, updated_by: 1 };
  const answers = [
    await api.editParty({ id: 404, name: "Nobody" }),
    await api.updateProduct({ id: 404, singleProduct }),
    await api.deleteProduct(404),
    await api.editCategory({ id: 404, category: { name: "None", type: "party" } }),
    await api.deleteCategory(404),
    await api.deletePartyNote({ noteId: 404 }),
  ];
  expect(answers.filter(({ success }) => success)).toEqual([]);
  // The first test runs on the same shop, so this also needs its calls to have queued nothing.
  expect(await db("sync_queue")).toEqual([]);
});

test("a failing query rejects with its own text, or answers it", async () => {
  const { api } = shop;
  // The start is written day first, unlike the end, and that makes the range unreadable.
  const unreadable = { startDate: "01/12/2026", endDate: "2026-12-31" };
  await expect(api.getB2BSalesReport(unreadable)).rejects.toThrow("Error while fetching B2B sales report");
  await expect(api.profitBlock(unreadable)).rejects.toThrow("Error while fetching Profit block");
  await expect(api.averageSalesChart("today")).rejects.toThrow("Error while fetching Average Sales amount");
  await expect(api.topTenPurchasePartyChart("soon")).rejects.toThrow("Time Interval , should be - today, yesterday");
  // The ledger report answers its failure as a record, while the calls above reject.
  expect(await api.getPartyLedgerReport({ ...unreadable, partyData: 1 })).toMatchObject({
    success: false,
    message: "Error while fetching Party Ledger report",
  });
});
