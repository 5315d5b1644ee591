import { recordsIn } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import { type Member, sha256 } from "../../frame/access.ts";
import type { Effect } from "../../frame/books/books.ts";
import type { Database, Row } from "../../frame/database.ts";

// A terminal sends the whole voucher when only its payments have changed. Taken for an edit, an outdated copy would
// undo another terminal's edit or deletion, so the server remembers every version that it has stored.

export const versionTables = `
  CREATE TABLE voucher_versions (id INTEGER NOT NULL, version TEXT NOT NULL, PRIMARY KEY (id, version)) WITHOUT ROWID;`;

/** Every edit stamps the voucher and gives its lines new ids. */
function versionOf({ updated_at, is_closed, party_id, grand_total, voucher_items }: Row): string {
  const figures = [is_closed, party_id, grand_total, ...recordsIn(voucher_items).map((line) => line.id)];
  return sha256(JSON.stringify([updated_at, figures.map(toNumber)])).slice(0, 16);
}

/**
 * A conversion makes a new voucher. Goods would go back into stock if a paid invoice could turn into a quotation, and an
 * invoice would stay paid if the money that came in for it could turn into money that went out.
 */
export const keepsType = (_: Member, { type }: Row, stored: Row | undefined): boolean =>
  stored?.type === undefined || type === undefined || type === stored.type;

export const recordVersion: Effect = ({ db }, { id, data }) => {
  if (data.updated_at)
    db.run("INSERT INTO voucher_versions (id, version) VALUES (?, ?) ON CONFLICT DO NOTHING", id, versionOf(data));
};

export function isKnownVersion(db: Database, voucher: Row): boolean {
  return Boolean(db.get("SELECT 1 FROM voucher_versions WHERE id = ? AND version = ?", voucher.id, versionOf(voucher)));
}
