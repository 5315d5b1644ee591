import axios, { type AxiosRequestConfig } from "axios";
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
