import type { Database } from "./database.ts";
import type { Route } from "./route.ts";
import type { Services } from "./services.ts";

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

/** One subject of the server: its tables and its routes. Migration lists only ever grow at their end. */
export interface Area {
  name: string;
  /** SQL steps for the one database of users, businesses and terminals. */
  accountMigrations?: readonly string[];
  /** SQL steps for the database that each business has to itself. */
  migrations?: readonly string[];
  /** Runs once in each run of the server, before the business's database is first used. */
  onOpen?: (db: Database) => void;
  /** Fills the tables of a new business. */
  seed?: (db: Database, form: BusinessForm) => void;
  routes: readonly Route[];
  /** Work that no request asks for. It also runs as the server starts. */
  everyMinute?: (services: Services) => void;
}
