/*
 * Joins a page's store to a test back end. The globals are stubbed before the store is created,
 * and they stay stubbed until Vitest is told to undo them. `openTradingWeek` fills the back end
 * first, since the store needs its `api`.
 */
import { vi } from "vitest";
import { cachedTaxList } from "#ui/catalogue/index.ts";
import { createRootReducer, createStore } from "#ui/core/store/store.ts";
import * as slices from "#ui/reports/slices.ts";
import type { TestBackend } from "./backend.ts";
import { createTradingWeek } from "./tradingWeek.ts";

/** The page's store with the report slices and the taxes, reading through the real operations. */
export function createReportStore(api: TestBackend["api"]) {
  vi.stubGlobal("api", api);
  vi.stubGlobal("network", { isServerReachable: async () => true });
  vi.stubGlobal("log", { logToFile: async () => {} });
  return createStore(createRootReducer([...Object.values(slices), cachedTaxList]));
}

export async function openTradingWeek() {
  const terminal = await createTradingWeek();
  return { ...terminal, store: createReportStore(terminal.api) };
}
