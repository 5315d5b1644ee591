import { join } from "node:path";
import type { Area, BusinessForm } from "./area.ts";
import { Database } from "./database.ts";

/** The server's files. Each business has a database of its own, so no query can reach another's rows. */
export class Storage {
  readonly accounts: Database;
  readonly #dataDir: string;
  readonly #areas: readonly Area[];
  readonly #businesses = new Map<number, Database>();

  constructor(dataDir: string, areas: readonly Area[]) {
    this.#dataDir = dataDir;
    this.#areas = areas;
    this.accounts = this.#open("accounts.db", "accountMigrations");
  }

  business(tenantId: number): Database {
    const db = this.#businesses.get(tenantId) ?? this.#open(join("businesses", `${tenantId}.db`), "migrations");
    this.#businesses.set(tenantId, db);
    return db;
  }

  createBusiness(tenantId: number, form: BusinessForm): void {
    const db = this.business(tenantId);
    db.transaction(() => {
      for (const area of this.#areas) area.seed?.(db, form);
    });
  }

  close(): void {
    for (const db of [this.accounts, ...this.#businesses.values()]) db.close();
  }

  #open(file: string, steps: "accountMigrations" | "migrations"): Database {
    const db = new Database(join(this.#dataDir, file));
    try {
      db.transaction(() => {
        for (const area of this.#areas) db.migrate(area.name, area[steps] ?? []);
      });
    } catch (error) {
      db.close();
      throw error;
    }
    return db;
  }
}
