import { nowTimestamp } from "#shared/time/dates.ts";
import type { User } from "../frame/access.ts";
import type { Database } from "../frame/database.ts";

/**
 * Terminals keep a user's books under this id, so a server that has forgotten an account must give it the same one again.
 * Earlier versions counted ids up from 1 and, if one was put back in between, on from the highest of these.
 */
function newIdOf(accounts: Database, phone: string): number {
  let id = Number(`1${phone}`);
  while (accounts.get("SELECT 1 FROM users WHERE id = ?", id)) id += 10 ** 10;
  return id;
}

/** The account of a number, made if it is new. Without a name, a user goes by their number until they give one. */
export function accountOf(accounts: Database, phone: string, name = ""): User {
  accounts.run(
    `INSERT INTO users (id, phone, name, created_at)
     SELECT :id, :phone, :name, :now WHERE NOT EXISTS (SELECT 1 FROM users WHERE phone = :phone)`,
    { id: newIdOf(accounts, phone), phone, name: name || phone, now: nowTimestamp() },
  );
  return accounts.one<User>("SELECT id, name, phone, email FROM users WHERE phone = ?", phone);
}
