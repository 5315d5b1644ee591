import { nowTimestamp } from "#shared/time/dates.ts";
import { sha256, type User } from "../frame/access.ts";
import type { Database } from "../frame/database.ts";

/**
 * Terminals keep a user's books under this id, so a server that has forgotten an account must give it the same one again.
 * It has nine digits, and does not show the number. Earlier versions counted from 1.
 */
function newIdOf(accounts: Database, phone: string): number {
  let id = 100_000_000 + (Number.parseInt(sha256(phone).slice(0, 12), 16) % 900_000_000);
  while (accounts.get("SELECT 1 FROM users WHERE id = ?", id)) id++;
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
