/*
 * Hands the expense slices, the page and its menu entry to the application; the page's code is
 * imported only when its route asks for the screen.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { expenseHistory, expenseList, expenseRows, expenseSummary, expenseTotal } from "./store.ts";

export const expenses: Feature = {
  slices: [expenseList, expenseSummary, expenseHistory, expenseRows, expenseTotal],
  routes: [{ path: "expenses", screen: () => import("./ExpensesPage.tsx") }],
  menu: [{ group: "Expenses", order: 10, label: "Expenses", to: "/expenses" }],
};
