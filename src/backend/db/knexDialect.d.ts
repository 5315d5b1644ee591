/**
 * Types Knex's internal better-sqlite3 client, including the underscore methods that format
 * bindings and run a compiled query; nothing here exists at run time.
 */
declare module "knex/lib/dialects/better-sqlite3/index.js" {
  import type { Database } from "better-sqlite3";
  import type { Knex } from "knex";

  export interface CompiledQuery {
    sql: string;
    bindings?: unknown[];
    options?: Record<string, unknown>;
    response?: unknown;
  }

  export default class BetterSqlite3Client extends Knex.Client {
    _formatBindings(bindings?: unknown[]): unknown[];
    _query(connection: Database, query: CompiledQuery): Promise<CompiledQuery>;
  }
}
