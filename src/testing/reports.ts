import { vi } from "vitest";
import { createRootReducer, createStore } from "#ui/core/store/store.ts";
import * as slices from "#ui/reports/slices.ts";
import { createTradingWeek } from "./tradingWeek.ts";

/** The page's store with the report slices, reading the trading week through the real operations. */
export async function openTradingWeek() {
  const terminal = await createTradingWeek();
  vi.stubGlobal("api", terminal.api);
  vi.stubGlobal("log", { logToFile: async () => {} });
  return { ...terminal, store: createStore(createRootReducer(Object.values(slices))) };
}
