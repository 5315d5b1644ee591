import { mkdirSync } from "node:fs";
import { dirname } from "node:path";
import Sqlite from "better-sqlite3";
import { isDamage } from "#shared/errors.ts";
import { BOOKS_LOST } from "#shared/sync/booksMark.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { Refusal } from "./refusal.ts";

/** A step in SQL, or in code where SQL cannot tell. */
export type Migration = string | ((db: Database) => void);

/** A row, or a record on the wire, whose fields are not known in advance. */
export type Row = Record<string, unknown>;

/** What only a backup can mend: the file that a name stands for is gone, or is no longer what was written. */
export const lostFile = (name: string, state: "is missing from" | "is damaged in") =>
  new Refusal(503, BOOKS_LOST, `The file ${name} ${state} the server's folder. Please put it back from a backup.`);

/** One SQLite file, with its statements prepared once. The type argument of a read names the row that its SQL selects. */
export class Database {
  readonly #file: Sqlite.Database;
  readonly #name: string;
  readonly #statements = new Map<string, Sqlite.Statement>();

  /** `name` is what the file is called where it is found to be damaged. */
  constructor(path: string, name = path) {
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    this.#file = new Sqlite(path);
    this.#name = name;
    this.#file.function("match_key", { deterministic: true }, matchKey);
    try {
      this.#attempt(() => {
        this.#file.pragma("journal_mode = WAL");
        this.#file.pragma("synchronous = FULL");
        this.#file.pragma("foreign_keys = ON");
        this.#file.exec("CREATE TABLE IF NOT EXISTS migrations (area TEXT PRIMARY KEY, applied INTEGER NOT NULL)");
      });
    } catch (error) {
      this.close();
      throw error;
    }
  }

  get<Result = Row>(sql: string, ...values: unknown[]): Result | undefined {
    return this.#attempt(() => this.#prepare(sql).get(...values)) as Result | undefined;
  }

  /** For statements that always yield a row: aggregates and `RETURNING`. */
  one<Result = Row>(sql: string, ...values: unknown[]): Result {
    const row = this.get<Result>(sql, ...values);
    if (row === undefined) throw new Error(`No row came back from: ${sql}`);
    return row;
  }

  all<Result = Row>(sql: string, ...values: unknown[]): Result[] {
    return this.#attempt(() => this.#prepare(sql).all(...values)) as Result[];
  }

  /** Answers the number of rows changed. */
  run(sql: string, ...values: unknown[]): number {
    return this.#attempt(() => this.#prepare(sql).run(...values)).changes;
  }

  /** Inside another transaction this is a savepoint. */
  transaction<Result>(work: () => Result): Result {
    return this.#attempt(() => this.#file.transaction(work)());
  }

  /** Applies the steps of an area that this file has not seen yet. */
  migrate(area: string, steps: readonly Migration[]): void {
    const applied = this.get<{ applied: number }>("SELECT applied FROM migrations WHERE area = ?", area)?.applied ?? 0;
    if (applied >= steps.length) return;
    for (const step of steps.slice(applied)) {
      if (typeof step === "string") this.#file.exec(step);
      else step(this);
    }
    this.run("REPLACE INTO migrations (area, applied) VALUES (?, ?)", area, steps.length);
  }

  close(): void {
    this.#file.close();
  }

  #attempt<Result>(work: () => Result): Result {
    try {
      return work();
    } catch (error) {
      throw isDamage(error) ? lostFile(this.#name, "is damaged in") : error;
    }
  }

  #prepare(sql: string): Sqlite.Statement {
    const statement = this.#statements.get(sql) ?? this.#file.prepare(sql);
    this.#statements.set(sql, statement);
    return statement;
  }
}
