/**
 * Declares types for Knex's better-sqlite3 client class, which connection.ts extends.
 */
declare module "knex/lib/dialects/better-sqlite3/index.js" {
  import type { Knex } from "knex";

  export default class BetterSqlite3Client extends Knex.Client {
    _formatBindings(bindings?: unknown[]): unknown[];
  }
}
