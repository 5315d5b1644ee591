import { selectAccessToken, selectTenantId } from "../session/selectors.ts";
import type { RootState } from "../store/store.ts";
import { apiRequest, type ServerRequest } from "./apiRequest.ts";

type Options = Omit<ServerRequest, "method" | "url" | "data">;

/** Requests in the name of the signed-in user, for the selected business, from this terminal. */
export function serverClient(getState: () => RootState) {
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

  const withBody =
    (method: string) =>
    <Body>(url: string, data?: unknown, options?: Options) =>
      send<Body>({ ...options, method, url, data });

  return {
    get: <Body>(url: string, options?: Options) => send<Body>({ ...options, method: "GET", url }),
    post: withBody("POST"),
    put: withBody("PUT"),
    patch: withBody("PATCH"),
    delete: withBody("DELETE"),
  };
}

export type ServerClient = ReturnType<typeof serverClient>;
