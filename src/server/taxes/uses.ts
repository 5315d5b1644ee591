import { findTax } from "#shared/gst/lineTax.ts";
import type { TaxRow } from "#shared/records/index.ts";
import type { Effect } from "../frame/books/books.ts";
import type { Database } from "../frame/database.ts";
import { invalid } from "../frame/refusal.ts";

// Each row stands for something that will be billed under the code that it names.
const uses = [
  "SELECT 1 FROM records WHERE type = 'catalog_product' AND state = 'live' AND data ->> 'tax_code' = :code",
  `SELECT 1 FROM records, json_each(data, '$.subscription_items') AS item
   WHERE records.type = 'subscription' AND state = 'live' AND data ->> 'status' IS NOT 'cancelled'
     AND item.value ->> 'tax_code' = :code`,
  "SELECT 1 FROM combos WHERE tax_code = :code",
  "SELECT 1 FROM blocks WHERE tax_code = :code",
];

export function isTaxInUse(db: Database, code: string): boolean {
  return uses.some((sql) => db.get(sql, { code }));
}

/** Goods may come back, or arrive late, whose tax was deleted meanwhile. Without it they would be billed untaxed. */
export const restoreNamedTax: Effect = ({ db }, { state, data }) => {
  const sql = "INSERT INTO taxes SELECT * FROM deleted_taxes WHERE code = ? ON CONFLICT DO NOTHING";
  if (state === "live") db.run(sql, String(data.tax_code));
};

/** For bills of the server's own: under a code that is not listed they would carry no GST, and nobody would see it. */
export function requireListedTax(taxList: readonly TaxRow[], code: string | null | undefined): void {
  if (code && !findTax(taxList, code)) throw invalid(`The tax ${code} is not in the list of taxes.`);
}
