import { ratesOf } from "#shared/gst/lineTax.ts";
import { noteTerms } from "#shared/memberships/soldTerms.ts";
import type { ProductRow } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { readRecord } from "../frame/books/records.ts";
import { readSetting } from "../settings/settings.ts";
import { listTaxes } from "../taxes/area.ts";
import { firstBillTerms, pricedItems } from "./bills.ts";
import { changeMembership, type Membership, soldTerms } from "./membership.ts";

const UNTAXED = "GST_NONE";

/**
 * The lines of a running membership take over the tax that the catalogue has given them since. One that was chosen for this
 * membership alone stays until then. No line begins to bear GST in a club without a GSTIN.
 */
export function followTaxes(books: Books, membership: Membership): void {
  const { db } = books;
  const { id, status, subscription_items, metadata } = membership;
  const terms = soldTerms(db, membership);
  const taxList = listTaxes(db);
  const isRegistered = Boolean(readSetting(db, "gstin"));
  const bearsGst = (code?: string | null) => ratesOf(taxList, code).rate > 0;
  const corrected = new Map<number, string>();
  for (const { product_id, tax_code } of status === "active" ? subscription_items : []) {
    const product = readRecord<ProductRow>(db, "catalog_product", product_id, "live");
    const tax = product?.tax_code || UNTAXED;
    // An earlier version noted none, and an edit may have made up for what the plan lacked.
    const noted = terms[product_id]?.tax_code ?? UNTAXED;
    const mayBear = isRegistered || bearsGst(tax_code) || !bearsGst(tax);
    if (product && terms[product_id] && tax !== noted && mayBear) corrected.set(product_id, tax);
  }
  if (corrected.size === 0) return;

  for (const [product_id, tax_code] of corrected) terms[product_id] = { ...terms[product_id], tax_code };
  const items = subscription_items.map((item) => {
    const tax_code = corrected.get(item.product_id);
    if (!tax_code || tax_code === item.tax_code) return item;
    return { ...item, tax_code, cess_rate: ratesOf(taxList, tax_code).cessRate };
  });
  const { terms: closing, holder } = firstBillTerms(db, membership);
  changeMembership(books, id, { metadata: noteTerms(metadata, terms), ...pricedItems(db, holder, items, closing) });
}

/** Has the next billing run do that, so that lists and forms show it before the renewal. */
export const passTaxOn: Effect = ({ db }, { id, before, data }) => {
  if (!isFlagOn(data.is_subscribable) || before?.data.tax_code === data.tax_code) return;
  db.run(
    `UPDATE membership_schedule SET acts_on = ''
     WHERE id IN (SELECT records.id FROM records, json_each(data, '$.subscription_items') AS item
       WHERE records.type = 'subscription' AND state = 'live' AND data ->> 'status' = 'active' AND item.value ->> 'product_id' = ?)`,
    id,
  );
};
