export { expenseRows, expenseTotal } from "./store.ts";
