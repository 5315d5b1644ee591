/*
 * Stores price lists, each a discount rate for a set of products or packages, and serves them in
 * two shapes. One schema checks a body and writes its items as JSON text, and itemsOf turns that
 * text back on every read. The catalogue routes answer with whole lists and add the names of
 * packages, while the billing route flattens the lists into one entry per item, each with the
 * terms of its list.
 */
import { z } from "zod";
import type { PriceList, PriceListItem, PriceListItemEntry } from "#shared/records/priceLists.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import type { Area } from "../frame/area.ts";
import { findRecord } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { idField } from "../frame/fields.ts";
import { notFound } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";

/**
 * A day left out becomes null, so an update that omits it clears the stored one.
 */
const dayField = z.iso.date().nullable().default(null);

/**
 * Text is turned into a number first, so "12.5" is accepted as 12.5. The flag ends as 0 or 1 to
 * suit its INTEGER column.
 */
const terms = z.object({
  name: z.string().trim().min(1),
  code: z.string().trim().min(1),
  discount_rate: z.coerce.number().min(0).max(99.99),
  is_time_based: z.unknown().transform((flag) => Number(isFlagOn(flag))),
  start_date: dayField,
  end_date: dayField,
});

/**
 * The type decides which ids an item must carry. Days are compared as text, which is right for ISO
 * dates: an end of 2026-10-31 sorts before a start of 2026-11-01 and is refused, while equal days
 * pass as a list for one day. The transform comes last and leaves a flat object that can be bound
 * to the queries below as it is.
 */
const priceListField = z
  .discriminatedUnion("type", [
    terms.extend({ type: z.literal("product"), items: z.array(z.object({ product_id: idField })).min(1) }),
    terms.extend({
      type: z.literal("package"),
      items: z.array(z.object({ package_id: idField, plan_id: z.array(idField) })).min(1),
    }),
  ])
  .refine((list) => !list.is_time_based || (list.start_date && list.end_date && list.start_date <= list.end_date), {
    path: ["end_date"],
    message: "A time-based list needs a start date, and an end date that is not before it",
  })
  .transform((list) => ({ ...list, items: JSON.stringify(list.items) }));

type PriceListRow = Omit<PriceList, "items"> & { items: string };

const itemsOf = (row: PriceListRow): PriceListItem[] => JSON.parse(row.items);

/** A terminal names products from its own catalogue, which holds no packages. */
function withPackage(db: Database, item: PriceListItem): PriceListItem {
  // A product item has no package_id and passes unchanged, as does an item whose package is not
  // found. The name is looked up on each read and not stored, so a renamed package shows its new
  // name.
  const record = item.package_id && findRecord(db, "catalog_product", item.package_id)?.data;
  return record ? { ...item, package: { name: String(record.name ?? ""), code: String(record.code ?? "") } } : item;
}

/**
 * Accepts undefined so that a route can hand over its query's result directly, and an unknown id
 * is refused here.
 */
function present(db: Database, row: PriceListRow | undefined): PriceList {
  if (!row) throw notFound("Price list");
  return { ...row, items: itemsOf(row).map((item) => withPackage(db, item)) };
}

function entriesOf(row: PriceListRow): PriceListItemEntry[] {
  const { type, discount_rate, is_time_based, start_date, end_date } = row;
  // The terms are picked one by one, so the list's name, code and authors do not reach those who
  // may only bill. A list of two items gives two entries with the same terms.
  const price_list = { type, discount_rate, is_time_based, start_date, end_date };
  return itemsOf(row).map((item) => ({ ...item, price_list }));
}

/** A bill takes the first entry that fits, so of two like lists the newer holds. */
const newestFirst = (db: Database) => db.all<PriceListRow>("SELECT * FROM price_lists ORDER BY id DESC");

/**
 * Create and update check the same full body, so an update replaces the whole list, items
 * included.
 */
const write = { needs: "catalog", body: priceListField } as const;

export const priceListsArea: Area = {
  name: "priceLists",
  migrations: [
    `CREATE TABLE price_lists (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       name TEXT NOT NULL,
       code TEXT NOT NULL,
       type TEXT NOT NULL,
       discount_rate REAL NOT NULL,
       is_time_based INTEGER NOT NULL,
       start_date TEXT,
       end_date TEXT,
       items TEXT NOT NULL,
       created_by INTEGER NOT NULL,
       updated_by INTEGER,
       created_at TEXT NOT NULL
     )`,
  ],
  routes: [
    // Whoever bills may read the entries.
    businessRoute("GET products/price-list-items", {}, ({ db }) => ({ data: newestFirst(db).flatMap(entriesOf) })),

    businessRoute("GET products/price-lists", { needs: "catalog" }, ({ db }) => ({
      data: newestFirst(db).map((row) => present(db, row)),
    })),

    businessRoute("GET products/get-price-list/:id", { needs: "catalog" }, ({ db, pathId }) => ({
      data: present(db, db.get("SELECT * FROM price_lists WHERE id = ?", pathId())),
    })),

    businessRoute("POST products/price-list", { ...write, status: 201 }, ({ db, body, user }) => {
      const row = db.one<PriceListRow>(
        `INSERT INTO price_lists (name, code, type, discount_rate, is_time_based, start_date, end_date, items,
            created_by, updated_by, created_at)
          VALUES (:name, :code, :type, :discount_rate, :is_time_based, :start_date, :end_date, :items, :userId, NULL,
            :now) RETURNING *`,
        { ...body, userId: user.id, now: nowTimestamp() },
      );
      return { data: present(db, row) };
    }),

    businessRoute("PUT products/price-list/:id", write, ({ db, body, user, pathId }) => {
      // No row comes back when the id is unknown, and present then refuses. The creator and the
      // time of creation stay as they were.
      const row = db.get<PriceListRow>(
        `UPDATE price_lists SET name = :name, code = :code, type = :type, discount_rate = :discount_rate,
           is_time_based = :is_time_based, start_date = :start_date, end_date = :end_date, items = :items,
           updated_by = :userId
         WHERE id = :id RETURNING *`,
        { ...body, userId: user.id, id: pathId() },
      );
      return { data: present(db, row) };
    }),

    // Despite its address, this deletes a price list. Products are deleted through synchronisation.
    businessRoute("DELETE products/:id", { needs: "catalog", notForStaff: true }, ({ db, pathId }) => {
      // The items live inside the row and go with it. Deleting the same id again is refused as not
      // found.
      if (!db.run("DELETE FROM price_lists WHERE id = ?", pathId())) throw notFound("Price list");
      return { data: pathId() };
    }),
  ],
};
