import type { HonoRequest } from "hono";
import type { z } from "zod";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import {
  findSession,
  type Member,
  type Need,
  openTerminals,
  requireMember,
  requireRight,
  type Session,
  signedOut,
} from "./access.ts";
import { readBody } from "./body.ts";
import type { BooksCall } from "./books/books.ts";
import type { Database } from "./database.ts";
import { idField } from "./fields.ts";
import { forbidden, Refusal, validate } from "./refusal.ts";
import { answerOnce, requestIdOf } from "./repeats.ts";
import type { Services } from "./services.ts";

type Method = "GET" | "POST" | "PUT" | "PATCH" | "DELETE";

/** A method and a path below the server's address, such as "GET parties/:id". */
type Address = `${Method} ${string}`;

export interface Route {
  method: string;
  path: string;
  /** A page of the server itself sends this request. */
  fromOwnPage?: boolean;
  /** Resolves to a `Response`, or to a value that is sent as JSON. */
  answer(request: HonoRequest, services: Services): Promise<unknown>;
}

interface Input<Body, Query> {
  body?: z.ZodType<Body>;
  query?: z.ZodType<Query>;
  /** The status of a good answer, when it is not 200. */
  status?: number;
}

interface OpenCall extends Services {
  accounts: Database;
  request: HonoRequest;
  /** A numeric part of the path; `:id` unless another is named. */
  pathId(name?: string): number;
  /** Runs once the request's writes are safely stored, and not at all when it fails. */
  afterCommit(action: () => void): void;
}

export interface UserCall extends OpenCall, Session {}

export interface BusinessCall extends UserCall, BooksCall {}

/** What work on a business needs, whether a request or the clock asks for it. */
export type BusinessWork = Omit<BusinessCall, "request" | "pathId">;

/** Handlers that write are synchronous and run in one transaction. A GET handler may be asynchronous. */
type Handler<Call, Body, Query> = (call: Call & { body: Body; query: Query }) => unknown;

function route<Call extends OpenCall, Body, Query>(
  address: Address,
  input: Input<Body, Query>,
  admit: (call: OpenCall) => Call,
  handle: Handler<Call, Body, Query>,
): Route {
  const [method = "", path = ""] = address.split(" ");
  return {
    method,
    path: path.startsWith("/") ? path : `/${path}`,
    async answer(request, services) {
      const actions: (() => void)[] = [];
      const call = admit({
        ...services,
        accounts: services.storage.accounts,
        request,
        pathId: (name = "id") => validate(idField, request.param(name)),
        afterCommit: (action) => actions.push(action),
      });
      const sent = input.body || method === "POST" ? await readBody(request.raw, "user" in call) : undefined;
      const body = (input.body && validate(input.body, sent)) as Body;
      const query = (input.query && validate(input.query, request.query())) as Query;

      const run = () => handle({ ...call, body, query });
      const db = hasBusiness(call) ? call.db : call.accounts;
      const requestId = method === "POST" && hasUser(call) && requestIdOf(sent);
      const runOnce = () =>
        requestId
          ? answerOnce(db, { userId: call.user.id, requestId, address: request.path, fields: body }, run)
          : run();
      // The accounts are stored first: the answer that a repeat would get lies in the other file.
      const result = method === "GET" ? await run() : db.transaction(() => call.accounts.transaction(runOnce));
      for (const action of actions) action();
      return input.status ? Response.json(result, { status: input.status }) : result;
    },
  };
}

function hasUser(call: OpenCall): call is UserCall {
  return "user" in call;
}

function hasBusiness(call: OpenCall): call is BusinessCall {
  return "db" in call;
}

interface Admission {
  /** Also answers a device that was signed out or a user who was deactivated, so that they can find that out. */
  afterSignOut?: boolean;
}

interface Rights {
  /** Also answers a sign-in that has yet to enter the business. */
  beforeEntry?: boolean;
  needs?: Need;
  /** Refuses the role `staff`, whatever its permissions. */
  notForStaff?: boolean;
}

function admitUser(call: OpenCall, { afterSignOut }: Admission): UserCall {
  const session = findSession(call.accounts, call.request.header("Authorization"));
  if (session.revoked && !afterSignOut) throw signedOut();
  return { ...call, ...session };
}

/** This very sign-in needs a terminal that is open. Most requests of a page do not name it, and count as the server's. */
function admitTerminal({ accounts, request, tokenId }: UserCall, tenantId: number): number {
  const number = Number(request.header("X-Terminal-Number") ?? SERVER_TERMINAL);
  if (!openTerminals(accounts, tokenId, tenantId).some((id) => [id, SERVER_TERMINAL].includes(number))) {
    throw signedOut();
  }
  return number;
}

function admitMember(
  call: UserCall,
  { needs, notForStaff, afterSignOut, beforeEntry }: Admission & Rights,
): BusinessCall {
  const member = requireMember(call.accounts, Number(call.request.header("X-Tenant")), call.user.id);
  if (!member.isActive && !afterSignOut) throw new Refusal(401, "auth.deactive", "The user has been deactivated.");
  if (needs) requireRight(member, needs);
  if (notForStaff && member.role === "staff") throw forbidden();
  const terminalId = afterSignOut || beforeEntry ? SERVER_TERMINAL : admitTerminal(call, member.tenantId);
  return enterBusiness(call, member, terminalId);
}

type Work = Omit<OpenCall, "request" | "pathId">;

function enterBusiness<Call extends Work & Session>(
  call: Call,
  member: Member,
  terminalId: number,
): Call & BusinessWork {
  return {
    ...call,
    user: { ...call.user, name: member.name },
    db: call.storage.business(member.tenantId),
    member,
    terminalId,
    broadcast: (type, payload) =>
      call.afterCommit(() => call.hub.toBusiness(member.tenantId, type, { origin_terminal: terminalId, ...payload })),
  };
}

/** Acts in a member's name, the owner's by default, without a request of theirs. */
function asMember<Call extends Work>(call: Call, tenantId: number, userId?: number): Call & BusinessWork {
  const user = call.accounts.one<Session["user"]>(
    `SELECT id, users.name, phone, email FROM users JOIN memberships ON user_id = id
     WHERE tenant_id = :tenantId AND iif(:userId, id = :userId, role = 'owner')`,
    { tenantId, userId: userId ?? null },
  );
  const withoutSignIn = { ...call, user, tokenId: 0, revoked: false, isServersOwn: !userId };
  return enterBusiness(withoutSignIn, requireMember(call.accounts, tenantId, user.id), SERVER_TERMINAL);
}

/** Lets an open route that has found its business by other means, such as a secret address, act in the owner's name. */
export const asOwner = <Call extends Work>(call: Call, tenantId: number) => asMember(call, tenantId);

/** Work outside a request, in one transaction of the business's database. It is the owner's, unless a user ordered it. */
export function inBackground<Result>(
  services: Services,
  tenantId: number,
  work: (call: BusinessWork) => Result,
  userId?: number,
): Result {
  const actions: (() => void)[] = [];
  const afterCommit = (action: () => void) => void actions.push(action);
  const call = asMember({ ...services, accounts: services.storage.accounts, afterCommit }, tenantId, userId);
  const result = call.db.transaction(() => work(call));
  for (const action of actions) action();
  return result;
}

/** Timed work on every business, each by itself: one that fails holds up no other. */
export function inEachBusiness(services: Services, task: string, work: (call: BusinessWork) => void): void {
  for (const { id } of services.storage.accounts.all<{ id: number }>("SELECT id FROM tenants")) {
    try {
      inBackground(services, id, work);
    } catch (error) {
      console.error(`Business ${id}: could not ${task}`, error);
    }
  }
}

/** A route that anyone may call. */
export function openRoute<Body, Query>(
  address: Address,
  options: Input<Body, Query> & Pick<Route, "fromOwnPage">,
  handle: Handler<OpenCall, Body, Query>,
): Route {
  return { ...route(address, options, (call) => call, handle), fromOwnPage: options.fromOwnPage };
}

/** A route for a signed-in user, outside any business. */
export function userRoute<Body, Query>(
  address: Address,
  options: Input<Body, Query> & Admission,
  handle: Handler<UserCall, Body, Query>,
): Route {
  return route(address, options, (call) => admitUser(call, options), handle);
}

/** A route for an active member of the business that `X-Tenant` names. */
export function businessRoute<Body, Query>(
  address: Address,
  options: Input<Body, Query> & Admission & Rights,
  handle: Handler<BusinessCall, Body, Query>,
): Route {
  return route(address, options, (call) => admitMember(admitUser(call, options), options), handle);
}
