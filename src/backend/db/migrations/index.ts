/*
 * Merges the migrations of all subjects into one sorted list and serves it to Knex from memory
 * instead of from a directory. Names must be unique across the subjects, because a repeated key in
 * the merged object keeps only the last step.
 */
import type { Knex } from "knex";
import { bookkeepingMigrations } from "./bookkeeping.ts";
import { catalogueMigrations } from "./catalogue.ts";
import { clubMigrations } from "./club.ts";
import { indexMigrations } from "./indexes.ts";
import { partyMigrations } from "./parties.ts";
import { productChangeMigrations } from "./productChanges.ts";
import type { Step } from "./steps.ts";
import { syncMigrations } from "./sync.ts";
import { voucherMigrations } from "./vouchers.ts";

// Grouped by subject, applied in the order of their names. A new migration takes a name that sorts after the last.
const migrations = Object.entries({
  ...catalogueMigrations,
  ...partyMigrations,
  ...voucherMigrations,
  ...clubMigrations,
  ...bookkeepingMigrations,
  ...indexMigrations,
  ...syncMigrations,
  ...productChangeMigrations,
}).sort(([a], [b]) => (a < b ? -1 : 1));

export const migrationSource: Knex.MigrationSource<[name: string, up: Step]> = {
  getMigrations: async () => migrations,
  getMigrationName: ([name]) => name,
  getMigration: async ([name, up]) => ({
    up,
    // Rejecting keeps Knex from removing the migration's record as if it had been undone.
    down: () => Promise.reject(new Error(`Migration ${name} cannot be reversed`)),
  }),
};
