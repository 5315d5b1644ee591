import { selectAccessToken, selectTenantId } from "../session/selectors.ts";
import type { RootState } from "../store/store.ts";
import { apiRequest, isAlreadySaved, ServerError, type ServerRequest } from "./apiRequest.ts";

type Options = Omit<ServerRequest, "method" | "url" | "data">;

/** The ids of what a form is entering on the server, by address, until its answer has arrived. */
export type OpenRequests = Map<string, string>;

/**
 * Requests in the name of the signed-in user, for the selected business, from this terminal. `onUnanswered` hears of
 * what may have been stored although its answer never came.
 */
export function serverClient(
  getState: () => RootState,
  openRequests: OpenRequests = new Map(),
  onUnanswered = () => {},
) {
  function send<Body>(request: ServerRequest): Promise<Body> {
    const state = getState();
    const tenantId = selectTenantId(state);
    const { terminalId } = state.initInstall;
    const headers = {
      Authorization: `Bearer ${selectAccessToken(state)}`,
      ...(tenantId !== undefined && { "X-Tenant": tenantId }),
      ...(terminalId !== null && { "X-Terminal-Number": terminalId }),
      ...request.headers,
    };
    return apiRequest<Body>({ ...request, headers });
  }

  async function store<Body>(request: ServerRequest): Promise<Body> {
    try {
      return await send<Body>(request);
    } catch (error) {
      if (error instanceof ServerError && (error.status ?? 500) >= 500) onUnanswered();
      throw error;
    }
  }

  const storeBy =
    (method: string) =>
    <Body>(url: string, data?: unknown, options?: Options) =>
      store<Body>({ ...options, method, url, data });

  /** Enters something new. Sent again by the same form, as its answer was lost, it is entered once. */
  async function create<Body>(url: string, fields: object = {}, options?: Options): Promise<Body> {
    const request_id = openRequests.get(url) ?? crypto.randomUUID();
    openRequests.set(url, request_id);
    const data = fields instanceof FormData ? fields : { ...fields, request_id };
    if (data instanceof FormData) data.set("request_id", request_id);
    try {
      const answer = await store<Body>({ ...options, method: "POST", url, data });
      openRequests.delete(url);
      return answer;
    } catch (error) {
      // The user is told what is stored, and may mean the next one as a further one.
      if (isAlreadySaved(error)) openRequests.delete(url);
      throw error;
    }
  }

  return {
    create,
    get: <Body>(url: string, options?: Options) => send<Body>({ ...options, method: "GET", url }),
    /** Also asks questions, as slices do. A slice repeats its own after a failure, and nothing else is read again. */
    post: <Body>(url: string, data?: unknown, options?: Options) =>
      send<Body>({ ...options, method: "POST", url, data }),
    put: storeBy("PUT"),
    patch: storeBy("PATCH"),
    delete: storeBy("DELETE"),
  };
}

export type ServerClient = ReturnType<typeof serverClient>;
