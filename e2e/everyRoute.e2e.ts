/*
 * Walks a browser through the registered routes of both flavors, once as the owner and once as a
 * member of staff, and checks where each address ends up. The route list comes from the features
 * themselves, so the test follows the registry and not a list of its own. Ids and navigation
 * states are gathered from the sample data first, because routes with a parameter cannot be opened
 * without them. For each route the expected destination is worked out from its rights, then
 * compared with the address, the drawn screen and the alerts. At the end the menu entries are held
 * against the screens that were reached.
 */
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { type Plugin, runnerImport } from "vite";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { Flavor } from "#shared/editions.ts";
import type { PartyRow, PaymentRow, ProductRow } from "#shared/records/index.ts";
import { today } from "#shared/time/dates.ts";
import { pulled } from "#testing/server.ts";
import { saleOrder } from "#testing/vouchers.ts";
import type { FeatureRoute } from "#ui/core/routing/feature.ts";
import { combinedLists, listPath, voucherFamilies } from "#ui/vouchers/families.ts";
import { expectedMenu, shownMenu } from "./pages/sidebar.ts";
import { allPushed, apiOf, type Business, dataOf, enterBusiness, expect, test } from "./support/business.ts";
import { addMembership } from "./support/records.ts";
import { inviteStaff, STAFF_PHONE } from "./support/staff.ts";

/** Stands in for every style sheet: Vite's runner cannot load CSS modules. */
const noStyles: Plugin = {
  name: "no-styles",
  enforce: "pre",
  // An import ending in .css is given one virtual id; for others the answer is undefined, which
  // leaves them to Vite. The leading null character is the Rollup convention that marks an id as
  // no real file.
  resolveId: (source) => (source.endsWith(".css") ? "\0no-styles" : undefined),
  // The empty default export lets a class name be read as undefined, where a missing export would
  // make the import fail.
  load: (id) => (id === "\0no-styles" ? "export default {}" : undefined),
};

/** The features hold JSX and styles, so they are loaded through Vite. */
async function registeredRoutes(): Promise<FeatureRoute[]> {
  // Resolved from this folder, so the working directory of the run does not matter.
  const list = join(import.meta.dirname, "../src/ui/features.ts");
  const { module } = await runnerImport<typeof import("#ui/features.ts")>(list, { plugins: [noStyles] });
  // A feature without routes adds nothing, thanks to the empty default.
  return module.features.flatMap(({ routes = [] }) => routes);
}

/**
 * Narrows away undefined and stops at once, so that a gap in the sample data shows up here and not
 * as "undefined" inside an address.
 */
function found<Row>(row: Row | undefined): Row {
  if (!row) throw new Error("The sample data lacks a record that a route needs");
  return row;
}

/** By the start of their paths, the id that routes with a parameter are opened with. */
async function recordIds(page: Page, business: Business): Promise<Record<string, number>> {
  const api = apiOf(page);
  const parties = await pulled<PartyRow>(business, "parties");
  const partyId = (kind: string) => found(parties.findLast(({ type }) => type === kind)).id;
  const productId = found((await pulled<ProductRow>(business, "products"))[0]).id;

  // The sample data has no combo and no price list, and its returns are all refunded, which closes them to editing.
  const combo_items = [{ component_product_id: productId, quantity: 2 }];
  const pack = { name: "Pack", code: "PK", sale_price: 90, is_tax_included: 1, tax_code: "GST_5", combo_items };
  const offer = { name: "Pongal", code: "PG", type: "product", discount_rate: 10, is_time_based: 0 };
  // The two calls must come before firstId reads the same lists below, which would otherwise be
  // empty and make found throw.
  await business.owner.call("POST catalog/combos", pack);
  await business.owner.call("POST products/price-list", { ...offer, items: [{ product_id: productId }] });
  const firstId = async (path: string) =>
    found((await business.owner.call<{ data: { id: number }[] }>(`GET ${path}`)).data[0]).id;
  const vouchers = (await dataOf(api.getSalesOrder({}))).data;
  // Looks for a voucher of the type with nothing paid and not closed. If there is none, it saves a
  // fresh one, which uses the type as its number.
  const editable = async (type: VoucherType) =>
    vouchers.find((row) => row.type === type && !row.paid_amount && !row.is_closed) ??
    dataOf(api.saveSalesOrder({ saleOrder: saleOrder({ type, voucher_number: type }) }));

  const club = await addMembership(page, partyId("customer"));
  const billId = Number(club.membership.subscription_voucher?.voucher_id);

  const plan = { title: "Lean", type: "diet", trainer_id: 1, is_dynamic: true } as const;
  // The order of the entries counts. The lookup in visitAll takes the first key that starts the
  // path, so "/subscription/packages/edit_plan" has to stand before "/subscription/packages", and
  // that before "/subscription".
  const ids: Record<string, number> = {
    "/subscription/packages/edit_plan": club.plan.id,
    "/subscription/packages/edit_addon": club.addon.id,
    "/subscription/packages/edit_setupFees": club.fee.id,
    "/subscription/editTrainingPlan": (await dataOf(api.createTrainingPlan(plan))).id,
    "/subscription/allInvoices": billId,
    "/subscription/invoiceHistory": billId,
    "/subscription/packages": club.owner.id,
    "/block/details": 1,
    "/reservation/invoice": 1,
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
  // The keys of the result are whole route paths and are matched exactly, unlike the prefixes that
  // recordIds returns. It runs once for each visitor, through that visitor's own page.
  const payments = await pulled<PaymentRow>(business, "payments");
  const payment = (kind: string) => found(payments.find(({ type }) => type === kind));
  const selectedVouchers = [{ id: 1, no: "INV/1", amount: 500, paid_amount: 0, voucher_date: today() }];
  const statement = await dataOf(apiOf(page).generateVoucherStatement({ selectedVouchers, partyId: 1 }));
  return {
    "/voucher/payment_in/edit": { paymentId: payment("payment_in").id },
    "/voucher/payment_out/edit": { paymentId: payment("payment_out").id },
    "/voucher/statement_preview": { pdfUrl: statement.data },
  };
}

/** Goes to an address as a link would, and waits until the screen at the expected one is drawn. */
async function visit(page: Page, address: string, expected: string, state?: object): Promise<void> {
  await page.evaluate(
    ([hash, usr]) => {
      // pushState fires no event of its own, so the popstate below is what tells the router to
      // look at the address. The index goes one up from the current entry, as in a forward step.
      history.pushState({ usr, idx: history.state.idx + 1 }, "", hash);
      dispatchEvent(new PopStateEvent("popstate"));
    },
    [`#${address}`, state] as const,
  );
  // The hash changes with pushState itself, before anything is drawn. The screen name on the root
  // element is therefore awaited as well.
  const whereabouts = () => page.evaluate(() => [location.hash.slice(1), document.documentElement.dataset.screen]);
  await expect.poll(whereabouts, { message: address, intervals: [20] }).toEqual([expected, expected]);
  // Content counts when it is a child of main or, on screens without a main, a child of the root.
  // A frame that merely surrounds main does not count.
  await expect(
    page.locator("main > *, #root > :not(style, :has(main))").filter({ visible: true }).first(),
  ).toBeVisible();
}

interface Visitor {
  page: Page;
  flavor: Flavor;
  role: "owner" | "staff";
}

/** Where a route that was opened by its address leaves the visitor. */
function destination(route: FeatureRoute, address: string, { flavor, role }: Visitor): string {
  // A route without an edition takes the visitor's flavor, and so is refused to neither.
  const { right, ownerOnly, edition = flavor, path } = route;
  const isRefused =
    edition !== flavor || (role === "staff" && (ownerOnly || right === "reports" || right === "setting"));
  // These need a new business or a running installation.
  const isOutOfTurn = ["auth/install", "auth/sample-data-dump"].includes(path);
  // A refused visitor lands on the dashboard of the flavor. Staff who open a route with the right
  // "reports" in zentrova, for example, are expected at "/dashboard/sales".
  if (isRefused || isOutOfTurn) return flavor === "zentrova" ? "/dashboard/sales" : "/dashboard/subscription";
  return path === "catalog/goods" ? "/catalog/products" : address;
}

/**
 * Takes one visitor through the routes one after another. The soft expectations let the walk go on
 * after a wrong menu, alert or address, while a screen that never appears ends it.
 */
async function visitAll(
  visitor: Visitor,
  routes: FeatureRoute[],
  ids: Record<string, number>,
  states: Record<string, object>,
): Promise<void> {
  const { page, flavor, role } = visitor;
  const menu = await shownMenu(page);
  expect.soft(menu.labels, `the ${role}'s menu`).toEqual(expectedMenu(flavor, role));

  const loaders = page.locator(".mantine-Loader-root, [aria-busy=true]").filter({ visible: true });
  const shown: string[] = [];
  for (const route of routes) {
    const path = `/${route.path}`;
    // A function, so that the lookup runs just for paths with a parameter; others have no id and
    // would throw. The slash after the key keeps "/member" from matching a path that begins with
    // "/members".
    const idOfPath = () => found(Object.entries(ids).find(([start]) => path.startsWith(`${start}/`)))[1];
    // Without an id the packages screen goes on to its first package.
    const address = path.replace("/:tab?", "").replace(/:\w+\??/, () => String(idOfPath()));
    const expected = destination(route, address, visitor);
    await test.step(`${role}: ${path}`, async () => {
      await visit(page, address, expected, states[path]);
      // Reading the alerts below does not wait, so a message that comes with the loaded data would
      // be missed without this line.
      await expect(loaders).toHaveCount(0);
      // A crash, a failed read and a refusal are all alerts.
      expect.soft(await page.getByRole("alert").allInnerTexts(), `${role}: ${path}`).toEqual([]);
      // Compared once more after loading, in case the screen moved on by itself after it was
      // drawn.
      expect.soft(new URL(page.url()).hash, `${role}: ${path}`).toBe(`#${expected}`);
    });
    // A route that sent the visitor elsewhere is not counted. An optional parameter at the end is
    // cut off, since menu paths are compared without it.
    if (expected === address) shown.push(path.replace(/\/:\w+\?$/, ""));
  }
  expect(
    menu.paths.filter((path) => !shown.includes(path)),
    `the ${role}'s menu entries without a screen`,
  ).toEqual([]);
}

for (const flavor of ["zentrova", "vestramolin"] as const) {
  test.describe(flavor, () => {
    test.use({ flavor, sampleData: true });

    test("every route and menu entry shows its screen to those who may see it, and to nobody else", async ({
      page,
      server,
      business,
      openTerminal,
    }) => {
      const routes = await registeredRoutes();
      expect(new Set(routes.map(({ path }) => path)).size, "no path is registered twice").toBe(routes.length);
      const ids = await recordIds(page, business);
      // Awaited between making the records and opening the second terminal, whose visitor opens
      // the same ids.
      await allPushed(page);
      await inviteStaff(business);
      const desk = (await openTerminal()).page;
      await enterBusiness(desk, server, STAFF_PHONE);

      const visitors: Visitor[] = [
        { page, flavor, role: "owner" },
        { page: desk, flavor, role: "staff" },
      ];
      // Both visitors walk at the same time, each on a page of their own, with the same routes and
      // ids.
      await Promise.all(
        visitors.map(async (visitor) => visitAll(visitor, routes, ids, await navigationStates(visitor.page, business))),
      );
    });
  });
}
