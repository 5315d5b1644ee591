import type { Knex } from "knex";
import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import { hasHsn } from "#shared/gst/hsn.ts";
import { WAREHOUSE_ID } from "#shared/records/catalogue.ts";
import { isResourceId } from "#shared/sync/resourceIds.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { type Amount, roundPositiveMoney } from "#shared/values/money.ts";
import { listOf } from "../../db/bulkRows.ts";
import type { Transaction } from "../../db/transaction.ts";
import { ordinaryCatalogue } from "./catalogue.ts";

/** What a voucher line tells of its product. */
export interface LineProduct {
  product_id?: number | string | null;
  product_name?: string | null;
  product_code?: string | number | null;
  hsn?: number | string | null;
  item_price?: Amount;
  type?: string | null;
  sub_type?: string | null;
  source?: string | null;
  tax_code?: string | null;
  is_tax_included?: boolean | number | string | null;
  unit?: string | null;
}

interface Bill {
  type: VoucherType;
  author: number;
}

function usableId(line: LineProduct): number | null {
  const id = Number(line.product_id);
  return Number.isSafeInteger(id) && id > 0 ? id : null;
}

async function findProduct(db: Knex, line: LineProduct): Promise<number | undefined> {
  const id = usableId(line);
  const isCombo = line.sub_type === "combo";
  // Two combos may have one name, and one may have taken over the other's code.
  const ofNoOther = id ? { external_id: null } : {};
  const matches = [
    // A product of the server's catalogue that an earlier voucher stored under a local id.
    id && { external_id: id },
    isCombo && line.product_code && { code: line.product_code, ...ofNoOther },
    isCombo && line.product_name && { name: line.product_name, sub_type: "combo", ...ofNoOther },
  ];
  for (const match of matches) {
    const product = match && (await db("catalog_product").where(match).first<{ id: number } | undefined>("id"));
    if (product) return product.id;
  }
  return undefined;
}

/** The product of a line that names no stored one. If it is not found either, it is created without stock, and queued. */
async function createProductForVoucher(tx: Transaction, line: LineProduct, { type, author }: Bill): Promise<number> {
  const found = await findProduct(tx.db, line);
  if (found !== undefined) return found;

  const id = await tx.nextId();
  const now = nowTimestamp();
  const stamps = { created_by: author, updated_by: author, created_at: now, updated_at: now };
  const includesTax = Number(isFlagOn(line.is_tax_included));
  await tx.db("catalog_product").insert({
    id,
    name: line.product_name?.normalize(),
    code: line.product_code,
    hsn: hasHsn(line.hsn) ? line.hsn : null,
    // What a service is sold for is no cost, and may be another price each time.
    cost_price: line.type === "service" && voucherRules[type].side === "sales" ? 0 : line.item_price,
    sale_price: roundPositiveMoney(line.item_price),
    type: line.type || "goods",
    is_tax_included: includesTax,
    is_tax_included_for_purchase: includesTax,
    tax_code: line.tax_code || "GST_NONE",
    unit: line.unit || "PCS",
    sub_type: line.sub_type || null,
    source: line.source || line.sub_type || null,
    external_id: usableId(line),
    ...stamps,
  });
  await tx
    .db("catalog_product_inventory")
    .insert({ product_id: id, warehouse_id: WAREHOUSE_ID, quantity: 0, ...stamps });
  await tx.queue("catalog_product", id, "add", []);
  return id;
}

/** The name of an item that was typed in, however it was spelt; null for a line that names a product. */
function typedName(line: LineProduct): string | null {
  return usableId(line) || line.sub_type === "combo" ? null : matchKey(line.product_name);
}

/** What a line stores of its product. */
type Named = Pick<LineProduct, "product_name" | "product_code"> & { product_id: number };

/** A typed item may have been added since, as on the bill of its purchase. A name that several products have tells none. */
async function storedUnder(db: Knex, name: string, { type }: LineProduct): Promise<Named | undefined> {
  const named = ordinaryCatalogue(db, type || "goods")
    .whereRaw("match_key(c.name) = ?", name)
    .limit(2);
  const [product, other] = await named.select("c.id as product_id", "c.name as product_name", "c.code as product_code");
  return other ? undefined : product;
}

/**
 * The lines with their products. An item typed on several lines is one product, with the first HSN code given. A product
 * that has been deleted since it was put on the bill stays so. Of another catalogue's, only the `billedIds` are known to.
 */
export async function withProducts<Line extends LineProduct>(
  tx: Transaction,
  lines: Line[],
  bill: Bill,
  billedIds: number[] = [],
) {
  const listed = tx.db("catalog_product").whereIn("id", listOf(tx.db, lines.map(usableId)));
  const stored = new Set([...billedIds, ...(await listed.pluck("id"))]);
  const isKnown = (id: number) => stored.has(id) || isResourceId(id);
  const typed = new Map<string, Named>();
  const resolved = [];
  for (const line of lines) {
    const id = usableId(line);
    const name = typedName(line);
    const hsn = name ? lines.find((other) => typedName(other) === name && hasHsn(other.hsn))?.hsn : line.hsn;
    const product = (name && (typed.get(name) ?? (await storedUnder(tx.db, name, line)))) || {
      product_id: id && isKnown(id) ? id : await createProductForVoucher(tx, { ...line, hsn }, bill),
      product_name: line.product_name,
      product_code: line.product_code,
    };
    if (name) typed.set(name, product);
    resolved.push({ ...line, ...product });
  }
  return resolved;
}
