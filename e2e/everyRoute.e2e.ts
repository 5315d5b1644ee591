import { join } from "node:path";
import type { Page } from "@playwright/test";
import { runnerImport } from "vite";
import { today } from "#shared/dates.ts";
import type { PartyRow, PaymentRow, ProductRow } from "#shared/records/index.ts";
import type { VoucherType } from "#shared/voucherTypes.ts";
import { saleOrder } from "#testing/vouchers.ts";
import type { FeatureRoute } from "#ui/core/routing/feature.ts";
import { combinedLists, listPath, voucherFamilies } from "#ui/vouchers/families.ts";
import { apiOf, type Business, dataOf, expect, test } from "./support/business.ts";
import { addMembership } from "./support/club.ts";

/** The routes that lead elsewhere on purpose when the owner of an open business comes by address. */
const redirects: Record<string, string> = {
  "/catalog/goods": "/catalog/products",
  // These need a new business, a running installation or a PIN.
  "/auth/install": "/dashboard/sales",
  "/auth/sample-data-dump": "/dashboard/sales",
  "/auth/unlock-screen": "/dashboard/sales",
};

/** The features hold JSX and styles, so they are loaded through Vite. */
async function registeredRoutes(): Promise<FeatureRoute[]> {
  const list = join(import.meta.dirname, "../src/ui/features.ts");
  const { module } = await runnerImport<typeof import("#ui/features.ts")>(list);
  return module.features.flatMap(({ routes = [] }) => routes);
}

function found<Row>(row: Row | undefined): Row {
  if (!row) throw new Error("The sample data lacks a record that a route needs");
  return row;
}

const serverRows = async <Row>({ owner }: Business, path: string) =>
  (await owner.call<{ data: Row[] }>(`GET ${path}`)).data;

/** By the start of their paths, the id that routes with a parameter are opened with. */
async function recordIds(page: Page, business: Business): Promise<Record<string, number>> {
  const api = apiOf(page);
  const parties = await serverRows<PartyRow>(business, "sync/parties");
  const partyId = (kind: string) => found(parties.findLast(({ type }) => type === kind)).id;
  const productId = found((await serverRows<ProductRow>(business, "sync/products"))[0]).id;

  // The sample data has no combo and no price list, and its returns are all refunded, which closes them to editing.
  const combo_items = [{ component_product_id: productId, quantity: 2 }];
  const pack = { name: "Pack", code: "PK", sale_price: 90, is_tax_included: 1, tax_code: "GST_5", combo_items };
  const offer = { name: "Pongal", code: "PG", type: "product", discount_rate: 10, is_time_based: 0 };
  await business.owner.call("POST catalog/combos", pack);
  await business.owner.call("POST products/price-list", { ...offer, items: [{ product_id: productId }] });
  const firstId = async (path: string) => found((await serverRows<{ id: number }>(business, path))[0]).id;
  const vouchers = (await dataOf(api.getSalesOrder({}))).data;
  const editable = async (type: VoucherType) =>
    vouchers.find((row) => row.type === type && !row.paid_amount && !row.is_closed) ??
    dataOf(api.saveSalesOrder({ saleOrder: saleOrder({ type, voucher_number: type }) }));

  const club = await addMembership(page, partyId("customer"));
  const billId = Number(club.membership.subscription_voucher?.voucher_id);
  redirects["/subscription/packages/:id?"] = `/subscription/packages/${club.owner.id}`;

  const plan = { title: "Lean", type: "diet", trainer_id: 1, is_dynamic: true } as const;
  const ids: Record<string, number> = {
    "/subscription/packages/edit_plan": club.plan.id,
    "/subscription/packages/edit_addon": club.addon.id,
    "/subscription/packages/edit_setupFees": club.fee.id,
    "/subscription/editTrainingPlan": (await dataOf(api.createTrainingPlan(plan))).id,
    "/subscription/allInvoices": billId,
    "/subscription/invoiceHistory": billId,
    "/member": club.member.id,
    "/subscription": club.membership.id,
    "/parties/allparties": partyId("customer"),
    "/parties/customer": partyId("customer"),
    "/parties/supplier": partyId("supplier"),
    "/catalog/products": productId,
    "/catalog/combos": await firstId("catalog/combos"),
    "/catalog/priceList": await firstId("products/price-lists"),
    [listPath("all_sales")]: (await editable(combinedLists.all_sales)).id,
    [listPath("all_purchase")]: (await editable(combinedLists.all_purchase)).id,
  };
  for (const { type } of voucherFamilies) ids[listPath(type)] = (await editable(type)).id;
  return ids;
}

/** By path, the state of the navigation for the routes that take their record from there. */
async function navigationStates(page: Page, business: Business): Promise<Record<string, object>> {
  const payments = await serverRows<PaymentRow>(business, "sync/payments");
  const payment = (kind: string) => found(payments.find(({ type }) => type === kind));
  const selectedVouchers = [{ id: 1, no: "INV/1", amount: 500, paid_amount: 0, voucher_date: today() }];
  const statement = await dataOf(apiOf(page).generateVoucherStatement({ selectedVouchers, partyId: 1 }));
  return {
    "/voucher/payment_in/edit": { paymentId: payment("payment_in").id },
    "/voucher/payment_out/edit": { paymentId: payment("payment_out").id },
    "/voucher/statement_preview": { pdfUrl: statement.data },
  };
}

/** Goes to an address as a link would, and waits until another screen has taken the place of the last. */
async function visit(page: Page, address: string, state?: object): Promise<void> {
  const screen = page.locator("main > *, #root > :not(style, :has(main))").filter({ visible: true });
  await screen.evaluateAll((parts) => {
    for (const part of parts) part.setAttribute("data-left", "");
  });
  await page.evaluate(
    ([hash, usr]) => {
      history.pushState({ usr, idx: history.state.idx + 1 }, "", hash);
      dispatchEvent(new PopStateEvent("popstate"));
    },
    [`#${address}`, state] as const,
  );
  await expect(screen.and(page.locator(":not([data-left])")).first()).toBeVisible();
}

async function visitAll(
  page: Page,
  routes: FeatureRoute[],
  ids: Record<string, number>,
  states: Record<string, object> = {},
) {
  const loaders = page.locator(".mantine-Loader-root, [aria-busy=true]").filter({ visible: true });
  for (const path of routes.map((route) => `/${route.path}`)) {
    await test.step(path, async () => {
      const idOfPath = () => found(Object.entries(ids).find(([start]) => path.startsWith(`${start}/`)))[1];
      const address = path.replace(/\/:\w+\?$/, "").replace(/:\w+/, () => String(idOfPath()));
      await visit(page, address, states[path]);
      await expect(loaders).toHaveCount(0);
      // A crash, a failed read and a refusal are all alerts.
      expect.soft(await page.getByRole("alert").allInnerTexts(), path).toEqual([]);
      expect.soft(new URL(page.url()).hash, path).toBe(`#${redirects[path] ?? address}`);
    });
  }
}

test.use({ sampleData: true });

test("every registered route shows its own screen on the sample data", async ({ page, business }) => {
  test.setTimeout(600_000);
  const routes = await registeredRoutes();
  expect(new Set(routes.map(({ path }) => path)).size, "no path is registered twice").toBe(routes.length);
  const ofBilling = routes.filter(({ edition }) => edition !== "vestramolin");
  await visitAll(page, ofBilling, await recordIds(page, business), await navigationStates(page, business));
});

test.describe("in the club edition", () => {
  test.use({ flavor: "vestramolin" });

  test("so do the routes that only it has", async ({ page }) => {
    const ofClub = (await registeredRoutes()).filter(({ edition }) => edition === "vestramolin");
    await visitAll(page, ofClub, { "/block/details": 1, "/reservation/invoice": 1 });
  });
});
