import { nowTimestamp } from "#shared/time/dates.ts";
import type { User } from "../frame/access.ts";
import type { Database } from "../frame/database.ts";

/** The account of a number, made if it is new. Without a name, a user goes by their number until they give one. */
export function accountOf(accounts: Database, phone: string, name = ""): User {
  accounts.run(
    `INSERT INTO users (phone, name, created_at)
     SELECT :phone, :name, :now WHERE NOT EXISTS (SELECT 1 FROM users WHERE phone = :phone)`,
    { phone, name: name || phone, now: nowTimestamp() },
  );
  return accounts.one<User>("SELECT id, name, phone, email FROM users WHERE phone = ?", phone);
}
