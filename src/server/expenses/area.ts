/*
 * Sets up the storage of expenses and the routes that list, total, enter, edit and delete them. A
 * route hands its call, with the query or body that its schema describes, to a function that does
 * the work, and sends back the result. The history route goes through `requireExpense` first, so a
 * member who may not see an expense gets none of its edits either. The migrations build on one
 * another in their order: the last drops the `request_id` column and index that the second adds.
 */
import type { Area } from "../frame/area.ts";
import { businessRoute } from "../frame/route.ts";
import { editsOf } from "../history/history.ts";
import { listExpenses, listQuery, summariseMonth } from "./list.ts";
import {
  createExpense,
  deleteExpense,
  expenseBody,
  requireExpense,
  updateBody,
  updateExpense,
  versionBody,
} from "./writes.ts";

/**
 * The list does not pass through here, since `listExpenses` builds its whole answer itself, with
 * `pagination` and `filtered_total` beside `data`.
 */
const answer = (data: unknown) => ({ success: true, data });

/** Any member enters expenses. Whose expenses a member reads and changes is for `authorSeen` to say. */
export const expensesArea: Area = {
  name: "expenses",
  migrations: [
    // `spent_at` is an ISO instant in UTC with milliseconds, so that it compares as text.
    `CREATE TABLE expenses (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       purpose TEXT NOT NULL,
       paise INTEGER NOT NULL CHECK (paise > 0),
       spent_at TEXT NOT NULL,
       payment_mode TEXT NOT NULL,
       category_id INTEGER,
       recipient_user_id INTEGER,
       payee_name TEXT,
       reference TEXT NOT NULL DEFAULT '',
       notes TEXT NOT NULL DEFAULT '',
       version INTEGER NOT NULL DEFAULT 1
     );
     CREATE INDEX expenses_spent_at ON expenses (spent_at)`,
    `ALTER TABLE expenses ADD COLUMN created_by INTEGER;
     ALTER TABLE expenses ADD COLUMN request_id TEXT;
     CREATE UNIQUE INDEX expenses_request ON expenses (request_id, created_by)`,
    "ALTER TABLE expenses ADD COLUMN is_sample_data INTEGER NOT NULL DEFAULT 0",
    "DROP INDEX expenses_request; ALTER TABLE expenses DROP COLUMN request_id",
  ],
  routes: [
    businessRoute("GET expenses", { query: listQuery }, (call) => listExpenses(call, call.query)),
    businessRoute("GET expenses/summary", { query: listQuery }, (call) => answer(summariseMonth(call, call.query))),
    businessRoute("GET expenses/:id/history", {}, (call) =>
      answer(editsOf(call.db, "expense", requireExpense(call).id)),
    ),
    businessRoute("POST expenses", { body: expenseBody }, (call) => answer(createExpense(call, call.body))),
    businessRoute("PATCH expenses/:id", { body: updateBody }, (call) => answer(updateExpense(call, call.body))),
    businessRoute("DELETE expenses/:id", { notForStaff: true, body: versionBody }, (call) =>
      answer({ id: deleteExpense(call, call.body.expected_version) }),
    ),
  ],
};
