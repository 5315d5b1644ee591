import type { Page } from "@playwright/test";
import type { Operations } from "#backend/handlers/index.ts";
import type { TenantEntry } from "#server/businesses/businesses.ts";
import type { BridgeObject } from "#shared/bridge/client.ts";
import type { Envelope } from "#shared/bridge/envelope.ts";
import type { BridgeTable } from "#shared/bridge/table.ts";
import type { Flavor } from "#shared/editions.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import {
  businessForm,
  createClient,
  enterUnnumbered,
  OWNER_PHONE,
  saveSettings,
  type TestClient,
} from "#testing/server.ts";
import { AccountMenu, SignInPage } from "../pages/signIn.ts";
import { test as base, expect } from "./fixtures.ts";
import { changeAccounts, type LocalServer } from "./localServer.ts";

export type Api = BridgeObject<BridgeTable["api"], Operations["api"]>;

/** The business operations, called through the page's bridge. */
export function apiOf(page: Page): Api {
  const call = (member: string, args: unknown) =>
    page.evaluate(([name, value]) => Reflect.get(globalThis, "api")[name](value), [member, args] as const);
  // Without the exception for `then`, awaiting this object would take it for a promise.
  const get = (_: Api, member: string) => (member === "then" ? undefined : (args: unknown) => call(member, args));
  return new Proxy({} as Api, { get });
}

/** The data of an operation's answer; a refusal fails the test. */
export async function dataOf<Data>(request: Promise<Envelope<Data>>): Promise<Data> {
  const answer = await request;
  if (!answer.success) throw new Error(`${answer.message} ${JSON.stringify(answer.data)}`);
  return answer.data;
}

/** Once the page has been loaded again, its calls of this operation wait until the answer is called. */
export async function holdCalls(page: Page, operation: string): Promise<() => void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  await page.routeWebSocket(/./, (socket) => {
    const host = socket.connectToServer();
    socket.onMessage(async (message) => {
      if (message.includes(operation)) await promise;
      host.send(message);
    });
  });
  return resolve;
}

/** Waits until the screen that the address names is drawn. */
export const screenDrawn = (page: Page) =>
  page.waitForFunction(() => `#${document.documentElement.dataset.screen}` === location.hash.split("?")[0]);

/** Opens a screen by its address, as a link would, and waits until the last one has gone: two may look alike. */
export async function openScreen(page: Page, path: string): Promise<void> {
  // At its start the page leads on to its first screen, also away from an address that has just been typed.
  await page.waitForFunction(() => (document.documentElement.dataset.screen ?? "/") !== "/");
  await page.evaluate((hash) => location.assign(hash), `#${path}`);
  await screenDrawn(page);
}

/** Signs a user in on the server alone. */
export async function serverUser(server: LocalServer, phone = OWNER_PHONE): Promise<TestClient> {
  const anonymous = createClient(server.url);
  await anonymous.call("POST auth/login", { phone });
  const otp = await server.oneTimePassword();
  const { access_token } = await anonymous.call("POST auth/verify-otp", { phone, otp });
  return createClient(server.url, { Authorization: `Bearer ${access_token}` });
}

/** Takes a signed-in user into a business, on the server alone. */
export function clientWithin(server: LocalServer, tenantId: number, user: TestClient): TestClient {
  changeAccounts(server, (accounts) => enterUnnumbered(accounts, user, tenantId));
  return createClient(server.url, { ...user.headers, "X-Tenant": String(tenantId) });
}

export interface Business {
  tenantId: number;
  /** Sends the server requests in the owner's name: `owner.call("GET setting")`. */
  owner: TestClient;
}

/** Creates a business of the usual owner on the server: by default Kaveri Stores in Tamil Nadu. */
export async function createBusiness(
  server: LocalServer,
  form: { flavor: Flavor; business_name?: string },
): Promise<Business> {
  const user = await serverUser(server);
  const { tenant } = await user.call<{ tenant: TenantEntry }>("POST tenants", { ...businessForm, ...form });
  return { tenantId: tenant.id, owner: clientWithin(server, tenant.id, user) };
}

/** For what the server announces to another terminal, which would otherwise ask only every five minutes. */
export const atOnce = { timeout: 30_000, intervals: [50] };

/** For what has to travel between terminals that may first have to find the server again. */
export const synchronised = { timeout: 60_000 };

/** Waits until the open business has been pulled for the first time. */
export async function firstSyncEnded(page: Page, timeout = 60_000): Promise<void> {
  const isPulled = async () => (await dataOf(apiOf(page).getSettingsConfig()))[0]?.initial_sync_completed;
  await expect.poll(isPulled, { message: "the first synchronisation", intervals: [50], timeout }).toBeTruthy();
}

/** Waits until the server has every change that was made on this terminal. */
export async function allPushed(page: Page): Promise<void> {
  await expect.poll(() => dataOf(apiOf(page).getSyncQueue()), { ...synchronised, intervals: [50] }).toEqual([]);
}

/** Takes a new terminal through the tour and the sign-in of a user who has one business. */
export async function enterBusiness(
  page: Page,
  server: Pick<LocalServer, "oneTimePassword">,
  phone = OWNER_PHONE,
  longestPull?: number,
): Promise<void> {
  const signIn = new SignInPage(page, server);
  await signIn.skipTour();
  await signIn.signIn(phone);
  await expect(new AccountMenu(page).toggle).toBeVisible();
  await firstSyncEnded(page, longestPull);
}

interface Fixtures {
  /** `test.use({ sampleData: true })` fills the business with the sample records. */
  sampleData: boolean;
  /** `test.use({ settings: { gst_enable: "0" } })` saves these before the terminal signs in. */
  settings: BusinessSettings;
  business: Business;
  /** For seeding. A list that the page has already loaded sees the new records after `page.reload()`. */
  api: Api;
}

/** Like the plain `test`, but `page` stands on the dashboard of a fresh business, signed in as its owner. */
export const test = base.extend<Fixtures>({
  sampleData: [false, { option: true }],
  settings: [{}, { option: true }],

  business: async ({ server, flavor, sampleData, settings }, use) => {
    const business = await createBusiness(server, { flavor });
    if (sampleData)
      await business.owner.call("POST sample-data/install", {}, { "X-Terminal-Number": String(SERVER_TERMINAL) });
    await saveSettings(business, settings);
    await use(business);
  },

  page: async ({ page, server, business: _createdFirst }, use) => {
    await enterBusiness(page, server);
    await use(page);
  },

  api: async ({ page }, use) => use(apiOf(page)),
});

export { expect };
