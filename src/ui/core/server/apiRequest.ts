import axios, { type AxiosRequestConfig } from "axios";
import { ALREADY_SAVED } from "#shared/sync/repeats.ts";
import { appEnv } from "../branding/edition.ts";

/** A request that the server refused (`status`, and its `type` as `code`) or that never reached it. */
export class ServerError extends Error {
  readonly status?: number;
  readonly code?: string;

  constructor(message: string, status?: number, code?: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

/** Whether a save was refused because the form's first one has gone through, also when a text of the page wraps that. */
export function isAlreadySaved(error: unknown): boolean {
  const { code, cause } = Object(error) as { code?: unknown; cause?: unknown };
  return code === ALREADY_SAVED || (cause !== undefined && isAlreadySaved(cause));
}

export type ServerRequest = Pick<
  AxiosRequestConfig,
  "method" | "url" | "data" | "params" | "responseType" | "signal" | "validateStatus"
> & {
  headers?: Record<string, string | number>;
};

/** Sends one request to the server and resolves with the body of its answer. It adds no headers of its own. */
export async function apiRequest<Body>(request: ServerRequest): Promise<Body> {
  try {
    return (await axios.request<Body>({ baseURL: appEnv.URL, ...request })).data;
  } catch (error) {
    if (!axios.isAxiosError<{ message?: string; type?: string } | undefined>(error)) throw error;
    const body = error.response?.data;
    throw new ServerError(body?.message ?? (error.message || "Request failed"), error.response?.status, body?.type);
  }
}
