/*
 * Sets up the tables for edits and prices in each business's own database, and serves them through
 * read-only routes. One builder makes the four edit routes, which differ in the record type that
 * filters `edits` and in the right they need. The rows are written by the effects in `history.ts`,
 * not here.
 */
import type { Need } from "../frame/access.ts";
import type { Area } from "../frame/area.ts";
import type { RecordType } from "../frame/books/records.ts";
import { businessRoute, type Route } from "../frame/route.ts";
import { editsOf } from "./history.ts";

function editHistory(path: string, type: RecordType, needs: Need, notForStaff = false): Route {
  // `:id` is the id of the edited record, not of an edit. A record without edits gives an empty
  // list, not a 404.
  return businessRoute(`GET ${path}/:id`, { needs, notForStaff }, ({ db, pathId }) => ({
    data: editsOf(db, type, pathId()),
  }));
}

export const historyArea: Area = {
  name: "history",
  migrations: [
    `CREATE TABLE edits (
       id INTEGER PRIMARY KEY,
       type TEXT NOT NULL,
       record_id INTEGER NOT NULL,
       old_data TEXT NOT NULL,
       new_data TEXT NOT NULL,
       created_by_name TEXT NOT NULL,
       created_at TEXT NOT NULL
     );
     CREATE INDEX edits_record ON edits (type, record_id);
     CREATE TABLE prices (
       id INTEGER PRIMARY KEY,
       product_id INTEGER NOT NULL,
       cost_price REAL NOT NULL,
       sale_price REAL NOT NULL,
       created_at TEXT NOT NULL
     );
     CREATE INDEX prices_product ON prices (product_id)`,
  ],
  routes: [
    editHistory("products/edit-party-history", "catalog_product", "catalog"),
    editHistory("parties/edit-party-history", "party", "parties"),
    editHistory("payment/edit-payment-history", "payment", "voucher", true),
    editHistory("voucher/edit-voucher-history", "voucher", "voucher"),

    businessRoute("GET products/:id/price-history", { needs: "catalog" }, ({ db, pathId }) => ({
      data: db.all(
        "SELECT id, cost_price, sale_price, created_at FROM prices WHERE product_id = ? ORDER BY id",
        pathId(),
      ),
    })),
  ],
};
