import { expect, test } from "vitest";
import { fetchAllExpenses, fetchExpenseTotal } from "./pages.ts";

/**
 * Starts from a successful, empty answer, so each case states only what is wrong with it.
 */
const answering = (answer: object) => ({
  get: async <Body>() => ({ success: true, data: [], ...answer }) as Body,
});

// A missing last page becomes NaN and 0 lies below the page asked for, so both are refused. The
// null total matters because Number(null) would be 0, which reads as a real total.
test.each([
  [fetchAllExpenses, { success: false }, "Expense report data is incomplete."],
  [fetchAllExpenses, { data: null, message: "Not now" }, "Not now"],
  [fetchAllExpenses, {}, "Expense report pagination is incomplete."],
  [fetchAllExpenses, { pagination: { last_page: 0 } }, "Expense report pagination is incomplete."],
  [fetchExpenseTotal, { filtered_total: null }, "Expense report returned an invalid total."],
])("an incomplete answer never passes for no expenses (%#)", async (fetch, answer, message) => {
  await expect(fetch(answering(answer), { days: null, timezone: "UTC" })).rejects.toThrow(message);
});

test("a server that refuses large pages is read in small ones", async () => {
  const server = {
    async get<Body>(_url: string, { params = {} }: { params?: Record<string, number> } = {}) {
      const { page = 1, per_page = 0 } = params;
      // The first read asks for 100 rows and learns of three pages. The attempt at 4000 lands
      // here, and the reader starts again at page 1 with 100.
      if (per_page > 100) throw new Error("The per_page field must not be greater than 100.");
      return { success: true, data: [{ id: page }], pagination: { last_page: 3 } } as Body;
    },
  };
  expect(await fetchAllExpenses(server, { days: null, timezone: "UTC" })).toEqual([{ id: 1 }, { id: 2 }, { id: 3 }]);
});
