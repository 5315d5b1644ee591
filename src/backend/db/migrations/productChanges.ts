import { createTable, inOrder, type Migrations, sql } from "./steps.ts";

/** For each table that a listed product is drawn from: the ids of the products that one of its rows belongs to. */
const productsOfRow: Record<string, (row: string) => string> = {
  catalog_product: (row) => `select ${row}.id`,
  catalog_product_inventory: (row) => `select ${row}.product_id`,
  catalog_product_image: (row) => `select ${row}.product_id`,
  category: (row) => `select id from catalog_product where category_id = cast(${row}.id as text)`,
};

const rowsOfEvent = { insert: ["new"], update: ["old", "new"], delete: ["old"] };

const triggers = Object.entries(productsOfRow).flatMap(([table, productsOf]) =>
  Object.entries(rowsOfEvent).map(([event, rows]) => {
    const ids = rows.map(productsOf).join(" union ");
    return sql(`create trigger ${table}_${event}_notes_change after ${event} on ${table} begin
      delete from catalog_product_change where product_id in (${ids});
      insert into catalog_product_change (product_id) ${ids};
    end`);
  }),
);

/** Keeps each product's latest change under a rising number, whoever wrote it, so that the page can ask for just those. */
export const productChangeMigrations: Migrations = {
  "20261001000600_note_product_changes": inOrder(
    createTable("catalog_product_change", "revision integer primary key autoincrement, product_id integer unique"),
    ...triggers,
  ),
};
