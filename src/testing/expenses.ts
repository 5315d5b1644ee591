/*
 * Puts expense rows into a tenant's database file through a connection of its own, in one
 * transaction.
 */
import { join } from "node:path";
import { Database, type Row } from "#server/frame/database.ts";

/**
 * Stands in for columns that an expense leaves out. `purpose`, `paise` and `spent_at` have no
 * default, so the caller must give them.
 */
const defaults = { payment_mode: "cash", category_id: null, recipient_user_id: null, payee_name: null };

/** Writes expenses straight into a business's database on the server. */
export function storeExpenses(serverDir: string, tenantId: number, expenses: Row[]): void {
  const db = new Database(join(serverDir, "businesses", `${tenantId}.db`));
  db.transaction(() => {
    for (const expense of expenses) {
      db.run(
        `INSERT INTO expenses (purpose, paise, spent_at, payment_mode, category_id, recipient_user_id, payee_name)
         VALUES (:purpose, :paise, :spent_at, :payment_mode, :category_id, :recipient_user_id, :payee_name)`,
        { ...defaults, ...expense },
      );
    }
  });
  db.close();
}
