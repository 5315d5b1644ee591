import axios, { type AxiosRequestConfig, isAxiosError } from "axios";
import { timeRequest } from "#shared/sync/timeRequest.ts";
import { isRecord } from "#shared/values/json.ts";

/** A weak mobile signal or a satellite takes seconds to open a connection. */
const REACHABILITY_TIMEOUT_MS = 10_000;
const LOOPBACK = /^https?:\/\/(127\.0\.0\.1|localhost|\[::1\])([:/]|$)/;

function timeoutSetting(name: string, fallback: number): number {
  const value = Number(process.env[name]);
  return Number.isFinite(value) && value >= 1000 ? value : fallback;
}

export const getSyncTimeoutMs = () => timeoutSetting("SYNC_TIMEOUT_MS", 60_000);
export const getSyncUploadTimeoutMs = () => timeoutSetting("SYNC_UPLOAD_TIMEOUT_MS", 120_000);

/** A failed request. It carries no headers, so logging it cannot leak the token. */
export class RequestError extends Error {
  /** Absent when no answer came. */
  readonly status: number | undefined;
  readonly responseData: unknown;
  readonly requestUrl: string;

  constructor(message: string, requestUrl: string, answer?: { status: number; data: unknown }) {
    super(message);
    this.requestUrl = requestUrl;
    this.status = answer?.status;
    this.responseData = answer?.data;
  }
}

function validationDetails(fields: unknown): string {
  if (!isRecord(fields)) return "";
  return Object.entries(fields)
    .flatMap(([field, messages]) =>
      [messages]
        .flat()
        .filter(Boolean)
        .map((message) => `${field}: ${message}`),
    )
    .join("; ");
}

function refusalMessage(body: unknown): string {
  const answer = isRecord(body) ? body : {};
  const message = String(answer.message || answer.error_message || answer.error || "Request failed");
  const details = validationDetails(answer.data || answer.errors);
  return details ? `${message}: ${details}` : message;
}

/** By these three a proxy says that its server is away. */
const isProxyAlone = (status: number) => status >= 502 && status <= 504;

/** The HTTP status that a failure carries, if any. */
export function statusOf(error: unknown): number | undefined {
  return isRecord(error) && error.status ? Number(error.status) : undefined;
}

/** Whether no answer came, or only a proxy's word that its server is away. */
export function isUnanswered(error: unknown): boolean {
  return error instanceof RequestError && (error.status === undefined || isProxyAlone(error.status));
}

/** The `type` that the server gave its refusal, if any. */
export function refusalTypeOf(error: unknown): unknown {
  return error instanceof RequestError && isRecord(error.responseData) ? error.responseData.type : undefined;
}

export function isAuthorizationError(error: unknown): boolean {
  const status = statusOf(error);
  return status === 401 || status === 403;
}

export function isInvalidSessionError(error: unknown): boolean {
  return statusOf(error) === 401;
}

export interface Credentials {
  token: string | null;
  tenant_id: number | string | null;
  terminal_id: number | string | null;
}

/** The headers that name the user, the business and the terminal, from the configuration row. */
export function signInHeaders({ token, tenant_id, terminal_id }: Credentials): Record<string, string> {
  return {
    Authorization: `Bearer ${token}`,
    "X-Tenant": String(tenant_id),
    "X-Terminal-Number": String(terminal_id),
  };
}

export type ServerRequest = Pick<
  AxiosRequestConfig,
  "method" | "url" | "data" | "params" | "timeout" | "signal" | "httpAgent" | "httpsAgent"
> & { headers?: Record<string, string> };

export interface ServerClient {
  /** Resolves to the parsed body of a 2xx answer and otherwise throws a `RequestError`. Never retries. */
  axiosRequest<Body = unknown>(request: ServerRequest): Promise<Body>;
  /** Whether the server answers at all. It may run on this machine, so the system's network flag says nothing. */
  isConnected(signal?: AbortSignal): Promise<boolean>;
  /** Whether it is the server itself that answers, and no strange program at its address. */
  isServerItself(): Promise<boolean>;
}

export function createServerClient(apiUrl: string): ServerClient {
  const client = axios.create({
    baseURL: apiUrl,
    allowAbsoluteUrls: false,
    maxBodyLength: Number.POSITIVE_INFINITY,
    // A proxy named in the environment cannot reach this machine's loopback address.
    proxy: LOOPBACK.test(apiUrl) ? false : undefined,
  });

  async function axiosRequest<Body>(request: ServerRequest): Promise<Body> {
    try {
      const answer = await client.request({ ...request, headers: { accept: "application/json", ...request.headers } });
      return answer.data;
    } catch (error) {
      if (!isAxiosError(error)) throw error;
      const { response } = error;
      const address = client.getUri(request);
      // An answer that broke off after a 2xx status line is a transport failure, not a refusal.
      if (response && response.status >= 300 && (!isAuthorizationError(response) || (await isOwn(response.data)))) {
        throw new RequestError(refusalMessage(response.data), address, response);
      }
      throw new RequestError(error.message || String(error.code), address);
    }
  }

  /** Whether a refusal to serve this user is the server's. A proxy's page, or a strange program, must sign nobody out. */
  const isOwn = async (body: unknown) => isRecord(body) && (await isServerItself());

  async function isServerItself(): Promise<boolean> {
    const answer = await client.request({ ...timeRequest(), timeout: REACHABILITY_TIMEOUT_MS }).catch(() => null);
    return isRecord(answer?.data) && (answer.data.server_time_ms ?? answer.data.data) !== undefined;
  }

  async function isConnected(signal?: AbortSignal): Promise<boolean> {
    try {
      await client.get("/", {
        timeout: REACHABILITY_TIMEOUT_MS,
        signal,
        headers: { "Cache-Control": "no-store" },
        // A server need not have anything at its bare address.
        validateStatus: (status) => !isProxyAlone(status),
      });
      return true;
    } catch {
      return false;
    }
  }

  return { axiosRequest, isConnected, isServerItself };
}
