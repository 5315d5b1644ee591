import { setImmediate } from "node:timers/promises";
import type { Database, Statement } from "better-sqlite3";
import knex, { type Knex } from "knex";
import BetterSqlite3Client, { type CompiledQuery } from "knex/lib/dialects/better-sqlite3/index.js";
import { isGstinCorrected } from "#shared/gst/billedGstin.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import type { Logger } from "../logging/logger.ts";
import { migrationSource } from "./migrations/index.ts";
import { restoreScatteredIndexes } from "./scatteredIndexes.ts";
import { isSeeded, runSeeds } from "./seeds.ts";

const KEPT_STATEMENTS = 300;

/** Knex compiles every query anew, which costs a save much of its time and memory. Row queries are kept instead. */
function reuseStatements(connection: Database): void {
  const prepare = connection.prepare.bind(connection);
  const statements = new Map<string, Statement>();
  connection.prepare = ((sql: string) => {
    if (!/^(select|insert|update|delete) /.test(sql)) return prepare(sql);
    if (statements.size >= KEPT_STATEMENTS) statements.clear();
    const statement = statements.get(sql) ?? prepare(sql);
    statements.set(sql, statement);
    return statement;
  }) as Database["prepare"];
}

class Client extends BetterSqlite3Client {
  /**
   * The driver binds every number as a float, so a text column would store 33 as "33.0" and never match "33".
   * Whole numbers are bound as integers instead.
   */
  override _formatBindings(bindings?: unknown[]): unknown[] {
    return super
      ._formatBindings(bindings)
      .map((value) => (typeof value === "number" && Number.isSafeInteger(value) ? BigInt(value) : value));
  }

  /** Serves `selectPacked`. */
  override async _query(connection: Database, query: CompiledQuery): Promise<CompiledQuery> {
    if (!query.options?.packed) return super._query(connection, query);
    const statement = connection.prepare(query.sql).raw();
    try {
      const values = statement.all(this._formatBindings(query.bindings));
      return { ...query, response: { columns: statement.columns().map(({ name }) => name), values } };
    } finally {
      // The statement is kept, and the same query may next be asked for its objects.
      statement.raw(false);
    }
  }
}

function setUpConnection(connection: Database, done: (error: unknown, connection: Database) => void): void {
  try {
    connection.pragma("journal_mode = WAL");
    connection.pragma("busy_timeout = 10000");
    // The default under WAL can lose the last commits in a power cut.
    connection.pragma("synchronous = FULL");
    // At the default of 1,000 pages, about one bill in fifteen of a large business waits for a checkpoint.
    connection.pragma("wal_autocheckpoint = 4000");
    // What a savepoint or a statement of many rows would need to roll back otherwise goes to a temporary file.
    connection.pragma("temp_store = MEMORY");
    connection.function("match_key", { deterministic: true }, matchKey);
    connection.function("is_gstin_corrected", { deterministic: true }, (billed, present) =>
      Number(isGstinCorrected(billed, present)),
    );
    reuseStatements(connection);
    done(null, connection);
  } catch (error) {
    connection.close();
    done(error, connection);
  }
}

/** A handle with one connection to the file. */
export function connect(dbPath: string): Knex {
  return knex({
    client: Client,
    connection: { filename: dbPath },
    useNullAsDefault: true,
    pool: { min: 1, max: 1, afterCreate: setUpConnection },
    // A file that a newer version has migrated further still opens.
    migrations: { migrationSource, disableMigrationsListValidation: true },
  });
}

/** Closes a handle once nobody waits for it. Destroying it at once would abort the queries that stand in line. */
export async function disconnect(db: Knex): Promise<void> {
  const { pool } = db.client;
  do {
    await db.raw("select 1");
    // An operation that has just been answered gets the chance to ask its next query.
    await setImmediate();
  } while (pool.numUsed() + pool.numPendingAcquires() > 0);
  await db.destroy();
}

async function migrateTables(db: Knex, logger: Logger): Promise<void> {
  try {
    await db.migrate.latest();
  } catch (error) {
    logger.error("Error while migrating:", error);
    throw error;
  }
}

async function seedInitialData(db: Knex, logger: Logger): Promise<void> {
  try {
    await runSeeds(db);
    logger.info("seeds ran");
  } catch (error) {
    logger.error("Error while seeding:", error);
    throw error;
  }
}

/** Connects to a file and brings it up to date, be it new, of an older version or left unfinished by a crash. */
export async function initDbConnection(dbPath: string, logger: Logger): Promise<Knex> {
  const db = connect(dbPath);
  try {
    await migrateTables(db, logger);
    await restoreScatteredIndexes(db);
    if (!(await isSeeded(db))) await seedInitialData(db, logger);
    return db;
  } catch (error) {
    logger.error("[FATAL] Failed to connect to the database!", error);
    await db.destroy();
    throw error;
  }
}
