import type { Knex } from "knex";

/**
 * The migrations' indexes in which the rows of one pulled page land far apart, so that each commit rewrites most of
 * the index. Building them once takes a fraction of that time.
 */
const scatteredIndexes = {
  voucher_item_product_id_index: "voucher_item (product_id)",
  voucher_party_id_type_index: "voucher (party_id, type)",
  voucher_address_party_id_index: "voucher_address (party_id)",
  payment_party_id_type_index: "payment (party_id, type)",
};

/** Every opening of a database calls this too, since the program may have been killed while they were gone. */
export async function restoreScatteredIndexes(db: Knex): Promise<void> {
  for (const [name, columns] of Object.entries(scatteredIndexes)) {
    await db.raw(`create index if not exists ${name} on ${columns}`);
  }
}

/** For filling a database that nobody sells on yet: building the indexes afterwards holds everything else up. */
export async function withoutScatteredIndexes(db: Knex, fill: () => Promise<void>): Promise<void> {
  try {
    for (const name of Object.keys(scatteredIndexes)) await db.raw(`drop index if exists ${name}`);
    await fill();
  } finally {
    await restoreScatteredIndexes(db);
  }
}
