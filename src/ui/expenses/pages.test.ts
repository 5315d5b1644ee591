import { expect, test } from "vitest";
import { fetchAllExpenses, fetchExpenseTotal } from "./pages.ts";

const answering = (answer: object) => ({
  get: async <Body>() => ({ success: true, data: [], ...answer }) as Body,
});

test.each([
  [fetchAllExpenses, { success: false }, "Expense report data is incomplete."],
  [fetchAllExpenses, { data: null, message: "Not now" }, "Not now"],
  [fetchAllExpenses, {}, "Expense report pagination is incomplete."],
  [fetchAllExpenses, { pagination: { last_page: 0 } }, "Expense report pagination is incomplete."],
  [fetchExpenseTotal, { filtered_total: null }, "Expense report returned an invalid total."],
])("an incomplete answer never passes for no expenses (%#)", async (fetch, answer, message) => {
  await expect(fetch(answering(answer), { days: null, timezone: "UTC" })).rejects.toThrow(message);
});
