import { existsSync, readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import { Database, lostFile, type Migration } from "./database.ts";

/** What the owner entered when the business was created. */
export interface BusinessForm {
  business_name: string;
  business_address: string;
  phone: string;
  pincode: string;
  city: string;
  state: number | null;
  gstin: string;
}

/** The tables of one subject. Migration lists only ever grow at their end. */
export interface Tables {
  name: string;
  /** For the one database of users, businesses and terminals. */
  accountMigrations?: readonly Migration[];
  /** For the database that each business has to itself. */
  migrations?: readonly Migration[];
  /** Runs once in each run of the server, before the business's database is first used. */
  onOpen?: (db: Database) => void;
  /** Fills the tables of a new business. */
  seed?: (db: Database, form: BusinessForm) => void;
}

const ACCOUNTS_FILE = "accounts.db";
const BUSINESSES = "businesses";
const businessFile = (tenantId: number) => join(BUSINESSES, `${tenantId}.db`);

/** The server's files. Each business has a database of its own, so no query can reach another's rows. */
export class Storage {
  readonly accounts: Database;
  readonly #dataDir: string;
  readonly #areas: readonly Tables[];
  readonly #businesses = new Map<number, Database>();

  constructor(dataDir: string, areas: readonly Tables[]) {
    this.#dataDir = dataDir;
    this.#areas = areas;
    const businesses = join(dataDir, BUSINESSES);
    if (existsSync(businesses) && readdirSync(businesses).length > 0) this.#requireContent(ACCOUNTS_FILE);
    this.accounts = this.#open(ACCOUNTS_FILE, "accountMigrations");
  }

  business(tenantId: number): Database {
    const open = this.#businesses.get(tenantId);
    if (open) return open;
    this.#requireContent(businessFile(tenantId));
    return this.#openBusiness(tenantId);
  }

  createBusiness(tenantId: number, form: BusinessForm): void {
    const db = this.#openBusiness(tenantId);
    db.transaction(() => {
      for (const area of this.#areas) area.seed?.(db, form);
    });
  }

  close(): void {
    for (const db of [this.accounts, ...this.#businesses.values()]) db.close();
  }

  /** SQLite would make a new file in the place of one that is gone, and that would pass for the books. */
  #requireContent(file: string): void {
    const found = statSync(join(this.#dataDir, file), { throwIfNoEntry: false });
    if (!found?.size) throw lostFile(file, found ? "is damaged in" : "is missing from");
  }

  #openBusiness(tenantId: number): Database {
    const db = this.#open(businessFile(tenantId), "migrations");
    this.#businesses.set(tenantId, db);
    return db;
  }

  #open(file: string, steps: "accountMigrations" | "migrations"): Database {
    const db = new Database(join(this.#dataDir, file), file);
    try {
      db.transaction(() => {
        for (const area of this.#areas) db.migrate(area.name, area[steps] ?? []);
      });
      if (steps === "migrations") for (const area of this.#areas) area.onOpen?.(db);
    } catch (error) {
      db.close();
      throw error;
    }
    return db;
  }
}
