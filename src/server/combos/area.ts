/*
 * Keeps the combos, which sell several products together at one price, and serves them to be
 * listed, read, added, changed and deleted. A body passes comboField, then columnsOf refuses a
 * code in use and turns the parts into JSON for the row, and present turns them back for the
 * answer. Changes and deletions call keepContents first, while the row still has its old parts.
 * Prices reach the products under which combos are billed by a separate job that runs every
 * minute.
 */
import { z } from "zod";
import type { Combo, ComboFields } from "#shared/records/combos.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { readText } from "#shared/values/texts.ts";
import type { Area } from "../frame/area.ts";
import type { Database } from "../frame/database.ts";
import { idField, LARGEST_FIGURE, optionalText } from "../frame/fields.ts";
import { notFound, Refusal } from "../frame/refusal.ts";
import { businessRoute, inEachBusiness } from "../frame/route.ts";
import { keepContents, pastCombos } from "./components.ts";
import { type ComboRow, hsnOf, priceStandIns, standInIndex } from "./standIns.ts";

const PAGE_SIZE = 100;

/**
 * Numbers may come as text and are converted. A part's quantity may be a fraction but not 0, and a
 * combo needs at least one part. The code is trimmed after readText has converted it, so the
 * length test sees the final text.
 */
const comboField = z.object({
  name: z.string().trim().min(1),
  code: z.string().transform(readText).pipe(z.string().trim().min(1)),
  sale_price: z.coerce.number().min(0).max(LARGEST_FIGURE),
  is_tax_included: z.unknown().transform((flag) => Number(isFlagOn(flag))),
  tax_code: z.string().min(1),
  combo_items: z
    .array(z.object({ component_product_id: idField, quantity: z.coerce.number().positive().max(LARGEST_FIGURE) }))
    .min(1),
});

const listQuery = z.object({ page: z.coerce.number().int().min(1).default(1), search: optionalText });

const present = (db: Database, row: ComboRow): Combo => ({
  ...row,
  hsn: hsnOf(db, row),
  combo_items: JSON.parse(row.combo_items),
});

/**
 * An update or deletion that matches no row returns none, so an unknown id ends here as a 404.
 */
function found(db: Database, row: ComboRow | undefined): { data: Combo } {
  if (!row) throw notFound("Combo");
  return { data: present(db, row) };
}

/** A bill's line may find its combo by the code, so neither another combo nor a product may have it. */
const CODE_IN_USE = `
  SELECT 1 FROM combos WHERE code = :code COLLATE NOCASE AND id IS NOT :id
  UNION ALL
  SELECT 1 FROM records WHERE type = 'catalog_product' AND state = 'live'
    AND data ->> 'code' = :code COLLATE NOCASE AND data ->> 'sub_type' IS NOT 'combo'`;

/**
 * An edit passes the combo's id, so its own code does not count as taken. A new combo passes null:
 * IS NOT then compares it with every combo, and SQLite gives the row the next id. Case is ignored,
 * so "tea" clashes with a product's "TEA".
 */
function columnsOf(db: Database, fields: ComboFields, id: number | null) {
  if (db.get(CODE_IN_USE, { code: fields.code, id })) throw new Refusal(409, "conflict", "Code already exists");
  return { ...fields, id, combo_items: JSON.stringify(fields.combo_items) };
}

const comboWrite = { needs: "catalog", body: comboField } as const;

/**
 * AUTOINCREMENT goes on from the number in sqlite_sequence, so the first combo gets id 1000001.
 * The key of sold_combos allows one set of parts for each combo on a voucher.
 */
export const combosArea: Area = {
  name: "combos",
  migrations: [
    // Bills name a combo by its id, so an id is never used twice. They start clear of the ids of seeded products.
    `CREATE TABLE combos (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       name TEXT NOT NULL,
       code TEXT NOT NULL,
       sale_price REAL NOT NULL,
       is_tax_included INTEGER NOT NULL,
       tax_code TEXT NOT NULL,
       combo_items TEXT NOT NULL,
       created_at TEXT NOT NULL
     );
     INSERT INTO sqlite_sequence (name, seq) VALUES ('combos', 1000000)`,
    `CREATE TABLE sold_combos (
       voucher_id INTEGER NOT NULL,
       product_id INTEGER NOT NULL,
       combo_items TEXT NOT NULL,
       PRIMARY KEY (voucher_id, product_id)
     )`,
    standInIndex,
    pastCombos,
  ],
  // The routes below do not call priceStandIns, so a new price reaches the billed product with the
  // next run.
  everyMinute: (services) => inEachBusiness(services, "price the combos", priceStandIns),
  routes: [
    // Whoever bills may read them.
    businessRoute("GET catalog/combos", { query: listQuery }, ({ db, query: { page, search } }) => {
      // Uses instr and not LIKE, so a search for "%" finds the code "50%" and is no wildcard.
      const matching =
        "FROM combos WHERE instr(match_key(name), match_key(:search)) OR instr(match_key(code), match_key(:search))";
      // Both figures are whole numbers by now, so they can stand in the SQL text. Page 2 skips the
      // first 100 rows. The total below leaves this range out and counts all matches.
      const range = `LIMIT ${PAGE_SIZE} OFFSET ${(page - 1) * PAGE_SIZE}`;
      return {
        data: db
          .all<ComboRow>(`SELECT * ${matching} ORDER BY id DESC ${range}`, { search })
          .map((row) => present(db, row)),
        total: db.one<{ total: number }>(`SELECT count(*) AS total ${matching}`, { search }).total,
      };
    }),

    businessRoute("GET catalog/combos/:id", {}, ({ db, pathId }) =>
      found(db, db.get("SELECT * FROM combos WHERE id = ?", pathId())),
    ),

    businessRoute("POST catalog/combos", comboWrite, ({ db, body }) =>
      found(
        db,
        db.get(
          `INSERT INTO combos (id, name, code, sale_price, is_tax_included, tax_code, combo_items, created_at)
            VALUES (:id, :name, :code, :sale_price, :is_tax_included, :tax_code, :combo_items, :now) RETURNING *`,
          { ...columnsOf(db, body, null), now: nowTimestamp() },
        ),
      ),
    ),

    businessRoute("PUT catalog/combos/:id", comboWrite, ({ db, body, pathId }) => {
      // Has to run before the update, which overwrites the parts that earlier sales were billed
      // with.
      keepContents(db, pathId());
      return found(
        db,
        db.get(
          `UPDATE combos SET name = :name, code = :code, sale_price = :sale_price, is_tax_included = :is_tax_included,
             tax_code = :tax_code, combo_items = :combo_items
           WHERE id = :id RETURNING *`,
          columnsOf(db, body, pathId()),
        ),
      );
    }),

    businessRoute("DELETE catalog/combos/:id", { needs: "catalog", notForStaff: true }, ({ db, pathId }) => {
      // Needs the row, so it comes before the deletion.
      keepContents(db, pathId());
      return found(db, db.get("DELETE FROM combos WHERE id = ? RETURNING *", pathId()));
    }),
  ],
};
