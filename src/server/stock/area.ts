/*
 * Sets up the tables for stock and answers with one product's stock log over a period. `stock`
 * holds a single balance for each product and `stock_log` the movements; the route reads only the
 * log.
 */
import { z } from "zod";
import { localDay } from "#shared/time/dates.ts";
import type { Area } from "../frame/area.ts";
import { findRecord } from "../frame/books/records.ts";
import { idField, optionalText } from "../frame/fields.ts";
import { businessRoute } from "../frame/route.ts";

/** A period's bound is a day, a day with its local time, or an instant. */
const localDayField = optionalText.transform((bound) => localDay(bound.split(" ")[0]));

const logQuery = z.object({
  product_id: idField.or(z.literal("")),
  start_date: localDayField,
  end_date: localDayField,
});

/**
 * `key` is unique, yet SQLite allows any number of nulls in it, so movements without a key never
 * collide. The partial index holds only the rows with a key, so a query that is forced onto it
 * must itself say `key IS NOT NULL`.
 */
export const stockArea: Area = {
  name: "stock",
  migrations: [
    `CREATE TABLE stock (product_id INTEGER PRIMARY KEY, quantity REAL NOT NULL, stamp INTEGER NOT NULL);
     CREATE INDEX stock_stamp ON stock (stamp);
     CREATE TABLE stock_log (
       id INTEGER PRIMARY KEY,
       product_id INTEGER NOT NULL,
       voucher_id INTEGER,
       type TEXT,
       key TEXT UNIQUE,
       quantity REAL NOT NULL,
       remarks TEXT NOT NULL,
       created_at TEXT NOT NULL
     );
     CREATE INDEX stock_log_product ON stock_log (product_id);
     CREATE INDEX stock_log_voucher ON stock_log (voucher_id)`,
    `ALTER TABLE stock_log ADD COLUMN stamp INTEGER;
     CREATE INDEX stock_log_adjustments ON stock_log (product_id, id) WHERE key IS NOT NULL`,
  ],
  routes: [
    businessRoute(
      "GET catalog/stocklog",
      { needs: ["catalog", "reports"], query: logQuery },
      ({ db, query: { product_id, start_date, end_date } }) => {
        // The unit is the product's present one, so older entries show it too.
        const unit = findRecord(db, "catalog_product", product_id)?.data.unit ?? null;
        const entries = db.all<{ created_at: string }>(
          "SELECT id, type, quantity, remarks, created_at FROM stock_log WHERE product_id = ? ORDER BY created_at, id",
          product_id,
        );
        // Days compare as text. Both bounds are included: from 2026-04-01 to 2026-04-30 takes in
        // the entries of either day. Without an end the period stays open.
        const inPeriod = (day: string) => day >= start_date && (!end_date || day <= end_date);
        return {
          data: entries.filter(({ created_at }) => inPeriod(localDay(created_at))).map((entry) => ({ ...entry, unit })),
        };
      },
    ),
  ],
};
