import type { Operations } from "#backend/handlers/index.ts";
import type { BridgeObject } from "#shared/bridge/client.ts";
import type { Envelope, Failure, Success } from "#shared/bridge/envelope.ts";
import type { BridgeTable, EnvVars } from "#shared/bridge/table.ts";
import { errorMessage } from "#shared/errors.ts";
import { recordsIn } from "#shared/values/json.ts";

type Bridge = {
  [Name in keyof BridgeTable]: BridgeObject<
    BridgeTable[Name],
    Name extends keyof Operations ? Operations[Name] : unknown
  >;
} & { envVars: EnvVars };

/** The host puts the bridge objects on the window before any code of the page runs. */
export const bridge = globalThis as unknown as Bridge;

/** The business operations. Looked up on each use, so that loading a module never needs the bridge. */
export const api = new Proxy({} as Bridge["api"], { get: (_, member) => Reflect.get(bridge.api, member) });

type Api = Bridge["api"];
type Requests = {
  [Name in keyof Api as Api[Name] extends (...args: never) => Promise<unknown> ? Name : never]: Api[Name];
};
type Answer<Name extends keyof Requests> = Requests[Name] extends (...args: never) => Promise<infer Value>
  ? Value
  : never;

/** What an operation takes. */
export type ApiArgs<Name extends keyof Requests> = Requests[Name] extends (args: infer Args) => unknown ? Args : never;

/** The `data` of an operation's successful answer, or its bare answer. */
export type ApiData<Name extends keyof Requests> = [Extract<Answer<Name>, Success<unknown>>] extends [never]
  ? Answer<Name>
  : Extract<Answer<Name>, Success<unknown>>["data"];

/** An operation answered `success: false`. */
class OperationError extends Error {
  /** The answer's `data`, where it is a text: some operations give their reason there. */
  readonly code?: string;

  constructor(message: string, data: unknown) {
    super(message);
    if (typeof data === "string") this.code = data;
  }
}

/** The data of an answer. A refusal becomes an error, so it can never be taken for a success. */
export async function dataOf<Data>(request: Promise<Omit<Success<Data>, "message"> | Failure>): Promise<Data> {
  const answer = await request;
  if (!answer.success) throw new OperationError(answer.message, answer.data);
  return answer.data;
}

/** The data of a save's answer. A refusal gives its reasons as its data: the failed checks, an error or a text. */
export async function savedData<Data>(request: Promise<Envelope<Data>>, fallback?: string): Promise<Data> {
  const answer = await request;
  if (answer.success) return answer.data;
  const reasons =
    typeof answer.data === "string" ? [answer.data] : recordsIn(answer.data).map(({ message }) => message);
  throw new Error(reasons.filter(Boolean).join(", ") || fallback || answer.message);
}

/** Writes to the back end's error log without waiting for it. */
export function logError(message: string, error?: unknown): void {
  const line = error === undefined ? message : `${message}: ${errorMessage(error)}`;
  bridge.log.logToFile({ message: line, level: "error" }).catch(() => console.error(line));
}
