import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { addMember, type TenantEntry } from "#server/businesses/businesses.ts";
import { priceStandIns } from "#server/combos/standIns.ts";
import { findSession, type Member, type User } from "#server/frame/access.ts";
import { type Books, changeBooks } from "#server/frame/books/books.ts";
import { Database, type Row } from "#server/frame/database.ts";
import { inBackground } from "#server/frame/route.ts";
import { resumeAllImports } from "#server/imports/run.ts";
import { startServer } from "#server/index.ts";
import { billAllBusinesses, runBilling } from "#server/memberships/renewals.ts";
import type { Permission } from "#shared/permissions.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";

type Headers = Record<string, string>;

/** Sends requests with a fixed set of headers. An address is a method and a path: "GET setting". */
export interface TestClient {
  headers: Headers;
  /** The answer, whatever its status. */
  request<Body = Row>(address: string, body?: unknown, headers?: Headers): Promise<{ status: number; body: Body }>;
  /** The body of a successful answer; throws on any other. */
  call<Body = Row>(address: string, body?: unknown, headers?: Headers): Promise<Body>;
}

export interface TestUser extends TestClient {
  token: string;
  user: User;
}

export interface TestTerminal extends TestUser {
  terminalId: number;
  terminalCode: string;
  deviceId: string;
  /** Row 1 of the terminal's `app_config`, as the page saves it after an installation. */
  config: {
    id: 1;
    terminal_id: number;
    terminal_code: string;
    token: string;
    tenant_id: number;
    is_installed: 1;
    user: number;
  };
}

export interface TestBusiness {
  tenantId: number;
  businessId: string;
  entry: TenantEntry;
  /** The owner, sending `X-Tenant` but no terminal's number. */
  owner: TestUser;
  /** Signs the owner or the given user in on a new device, or on one that is known already. */
  installTerminal(user?: TestUser, deviceId?: string): Promise<TestTerminal>;
  /** Adds and signs in a user who does not own the business. */
  addUser(permissions: Permission[], role?: Member["role"]): Promise<TestUser>;
}

export const OWNER_PHONE = "9876543210";

export const businessForm = {
  name: "Meena Raman",
  business_name: "Kaveri Stores",
  business_address: "12 Bazaar Street, Mylapore",
  pincode: "600004",
  city: "Chennai",
  state: 33,
  gstin: "33ABCDE1234F1Z5",
  flavor: "zentrova",
};

export function createClient(url: string, ownHeaders: Headers = {}): TestClient {
  const request = async <Body>(address: string, body?: unknown, headers?: Headers) => {
    const [method, path = ""] = address.split(" ");
    const isForm = body instanceof FormData;
    const response = await fetch(new URL(path, url), {
      method,
      // A kept connection would be found dead after a restart of the server.
      headers: {
        Connection: "close",
        ...(!isForm && { "Content-Type": "application/json" }),
        ...ownHeaders,
        ...headers,
      },
      body: isForm ? body : JSON.stringify(body),
    });
    return { status: response.status, body: (await response.json()) as Body };
  };
  const call = async <Body>(address: string, body?: unknown, headers?: Headers) => {
    const answer = await request<Body>(address, body, headers);
    if (answer.status >= 300) throw new Error(`${address} answered ${answer.status}: ${JSON.stringify(answer.body)}`);
    return answer.body;
  };
  return { headers: ownHeaders, request, call };
}

/** Enters a business under a number that no device is given, so that theirs are what they would be without it. */
export function enterUnnumbered(accounts: Database, { headers }: TestClient, tenantId: number): void {
  const { user, tokenId } = findSession(accounts, headers.Authorization);
  accounts.run(
    `INSERT INTO terminals (tenant_id, id, device_id, device_name, device_type, user_id, token_id)
     SELECT :tenantId, coalesce(min(id), 1) - 1, 'sign-in ' || :tokenId, 'Test', 'web', :userId, :tokenId
     FROM terminals WHERE tenant_id = :tenantId`,
    { tenantId, userId: user.id, tokenId },
  );
}

/** The first page of one kind of record as the server holds them: `pulled(business, "vouchers")`. */
export async function pulled<Stored = Row>({ owner }: { owner: TestClient }, path: string): Promise<Stored[]> {
  return (await owner.call<{ data: Stored[] }>(`GET sync/${path}`)).data;
}

export function saveSettings({ owner }: { owner: TestClient }, settings: BusinessSettings): Promise<unknown> {
  const businessData = Object.entries(settings).map(([key, value]) => ({ key, value }));
  return owner.call("PUT update-business-setting", { businessData });
}

/** The real server on a temporary folder and a free port, with nobody signed in yet. */
async function startEmptyServer() {
  const dataDir = mkdtempSync(join(tmpdir(), "zentrova-server-"));
  const codes = new Map<string, string>();
  const start = (port?: number) =>
    startServer({ dataDir, port, onOneTimePassword: (phone, code) => codes.set(phone, code) });
  let running = await start();
  const { url } = running;
  const anonymous = createClient(url);
  let serial = 0;
  const backups: string[] = [];

  async function resume(): Promise<void> {
    running = await start(Number(new URL(url).port));
  }

  const withHeaders = (user: TestUser, headers: Headers): TestUser => ({
    ...user,
    ...createClient(url, { ...user.headers, ...headers }),
  });

  async function signIn(phone = OWNER_PHONE): Promise<TestUser> {
    await anonymous.call("POST auth/login", { phone });
    const { access_token: token, user } = await anonymous.call<{ access_token: string; user: User }>(
      "POST auth/verify-otp",
      { phone, otp: codes.get(phone) },
    );
    return { token, user, ...createClient(url, { Authorization: `Bearer ${token}` }) };
  }

  /** Direct access to the accounts, for states that no route brings about. */
  function withAccounts(change: (accounts: Database) => void): void {
    const accounts = new Database(join(dataDir, "accounts.db"));
    try {
      change(accounts);
    } finally {
      accounts.close();
    }
  }

  async function createBusiness(form: Partial<typeof businessForm> = {}, phone?: string): Promise<TestBusiness> {
    const founder = await signIn(phone);
    const { tenant, user } = await founder.call<{ tenant: TenantEntry; user: User }>("POST tenants", {
      ...businessForm,
      ...form,
    });
    const tenantId = tenant.id;
    const inBusiness = (member: TestUser) => withHeaders(member, { "X-Tenant": String(tenantId) });
    const entered = (member: TestUser) => {
      withAccounts((accounts) => enterUnnumbered(accounts, member, tenantId));
      return inBusiness(member);
    };
    const owner = entered({ ...founder, user });

    return {
      tenantId,
      businessId: tenant.business_id,
      entry: tenant,
      owner,
      async installTerminal({ user } = owner, deviceId = `device-${++serial}`) {
        const member = inBusiness(await signIn(user.phone));
        const { terminal_id, terminal_code } = await member.call<{ terminal_id: number; terminal_code: string }>(
          "POST tenants/init-install",
          { device_id: deviceId, device_name: deviceId.replace("device-", "Counter ") },
        );
        const { token } = member;
        return {
          ...withHeaders(member, { "X-Terminal-Number": String(terminal_id) }),
          terminalId: terminal_id,
          terminalCode: terminal_code,
          deviceId,
          config: { id: 1, terminal_id, terminal_code, token, tenant_id: tenantId, is_installed: 1, user: user.id },
        };
      },
      async addUser(permissions, role = "staff") {
        const member = await signIn(String(9_000_000_000 + ++serial));
        withAccounts((accounts) => addMember(accounts, { tenantId, userId: member.user.id, role, permissions }));
        return entered(member);
      },
    };
  }

  return {
    url,
    dataDir,
    anonymous,
    signIn,
    createBusiness,
    withAccounts,
    /** Does now what the server does every minute for the memberships of a business. */
    runBilling: (tenantId: number) => inBackground(running.services, tenantId, runBilling),
    /** The same for all businesses, as far as the server trusts its clock. */
    billAllBusinesses: () => billAllBusinesses(running.services),
    /** Does now what the server does every minute for the combos of a business. */
    priceCombos: (tenantId: number) => inBackground(running.services, tenantId, priceStandIns),
    /** Carries on now with the imports that a restart has cut off, for which the server waits a minute. */
    resumeImports: () => resumeAllImports(running.services),
    /** Changes a business's records as the server does by itself. */
    withBooks: <Result>(tenantId: number, work: (books: Books) => Result) =>
      inBackground(running.services, tenantId, (call) => changeBooks(call, work)),
    /** The last one-time password sent to a number. */
    codeFor: (phone: string) => codes.get(phone),
    /** Takes the server off the network; `resume` brings it back at the same address with the same data. */
    stop: () => running.close(),
    resume,
    /** Copies the server's folder as it is, and answers the function that puts the server back to that copy. */
    backUp(): () => Promise<void> {
      const copy = mkdtempSync(`${dataDir}-backup-`);
      backups.push(copy);
      cpSync(dataDir, copy, { recursive: true });
      return async () => {
        await running.close();
        rmSync(dataDir, { recursive: true });
        cpSync(copy, dataDir, { recursive: true });
        await resume();
      };
    },
    async close() {
      await running.close();
      for (const folder of [dataDir, ...backups]) rmSync(folder, { recursive: true, force: true });
    },
  };
}

/** The real server with a signed-in owner and one business in Tamil Nadu. */
export async function startTestServer(form?: Partial<typeof businessForm>) {
  const server = await startEmptyServer();
  return { ...server, ...(await server.createBusiness(form)) };
}

export type TestServer = Awaited<ReturnType<typeof startTestServer>>;
