import type { Route } from "./route.ts";
import type { Services } from "./services.ts";
import type { Tables } from "./storage.ts";

/** One subject of the server: its tables and its routes. */
export interface Area extends Tables {
  routes: readonly Route[];
  /** Work that no request asks for. It also runs as the server starts. */
  everyMinute?: (services: Services, isStart: boolean) => void;
}
