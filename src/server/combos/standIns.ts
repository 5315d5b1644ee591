// A terminal bills a combo through a product that stands in for it. It knows neither what the parts cost nor a later
// price or HSN code of the combo, so the server keeps them up to date.

import { ratesOf } from "#shared/gst/lineTax.ts";
import { unitCost } from "#shared/gst/unitCost.ts";
import type { Combo } from "#shared/records/combos.ts";
import type { ProductRow } from "#shared/records/index.ts";
import { isFlagOnByDefault } from "#shared/values/flags.ts";
import { toFixed2, toNumber } from "#shared/values/money.ts";
import { type Books, changeBooks, type Effect } from "../frame/books/books.ts";
import { findRecord, type RecordData, readRecord, selectRecords } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import type { BusinessWork } from "../frame/route.ts";
import { readSetting } from "../settings/settings.ts";
import { listTaxes } from "../taxes/area.ts";

const STAND_INS = "type = 'catalog_product' AND data ->> 'sub_type' = 'combo'";

export const standInIndex = `CREATE INDEX records_combos ON records (id) WHERE ${STAND_INS}`;

export type ComboRow = Omit<Combo, "combo_items"> & { combo_items: string };

/** A combo is filed under the code of its first part. */
export function hsnOf(db: Database, { combo_items }: Pick<ComboRow, "combo_items">) {
  const [first] = JSON.parse(combo_items) as Combo["combo_items"];
  const part = first && readRecord<ProductRow>(db, "catalog_product", first.component_product_id);
  return part?.hsn ?? null;
}

/** What the parts cost today. Each has its own tax in its price, which comes back as far as the combo bears tax itself. */
function costOf(db: Database, { tax_code, combo_items }: ComboRow) {
  const taxList = listTaxes(db);
  const bearsTax = isFlagOnByDefault(readSetting(db, "gst_enable")) && ratesOf(taxList, tax_code).rate > 0;
  const costs = (JSON.parse(combo_items) as Combo["combo_items"]).map(({ component_product_id: id, quantity }) => {
    const part: Partial<ProductRow> = findRecord(db, "catalog_product", id)?.data ?? {};
    const { rate, cessRate } = ratesOf(taxList, part.tax_code);
    return quantity * unitCost(part, bearsTax ? { tax_rate: rate, cess_rate: cessRate } : {});
  });
  return { cost_price: toFixed2(costs.reduce((sum, cost) => sum + cost, 0)), is_tax_included_for_purchase: 0 };
}

/** The prices and the code of a stand-in, if they are no longer true. */
function outdatedTerms(db: Database, standIn: RecordData): Row | undefined {
  const combo = db.get<ComboRow>("SELECT * FROM combos WHERE id = ?", toNumber(standIn.external_id));
  if (!combo) return undefined;
  const { sale_price, is_tax_included, tax_code } = combo;
  const terms: Row = { sale_price, is_tax_included, tax_code, hsn: hsnOf(db, combo), ...costOf(db, combo) };
  return Object.entries(terms).some(([column, term]) => (standIn[column] ?? null) !== term) ? terms : undefined;
}

const reprice = (books: Books, standIn: RecordData, terms: Row) =>
  books.derive(() => books.save("catalog_product", { ...standIn, ...terms }));

export const priceNewStandIn: Effect = (books, { state, data }) => {
  const terms = state === "live" && data.sub_type === "combo" && outdatedTerms(books.db, data);
  if (terms) reprice(books, data, terms);
};

/** Follows a change of the combos or of what their parts cost. */
export function priceStandIns(call: BusinessWork): void {
  const standIns = `SELECT seq FROM records INDEXED BY records_combos WHERE ${STAND_INS} AND state = 'live'`;
  const outdated = selectRecords(call.db, `seq IN (${standIns})`).flatMap(({ data }) => {
    const terms = outdatedTerms(call.db, data);
    return terms ? [{ data, terms }] : [];
  });
  if (outdated.length === 0) return;
  changeBooks(call, (books) => {
    for (const { data, terms } of outdated) reprice(books, data, terms);
  });
}
