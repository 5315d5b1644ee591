/*
 * Matches the rows of a product list with the catalogue and adds or updates products. Voucher
 * lines use the same lookup, tax choice and defaults for new products, and memberships use the tax
 * choice. storeProduct looks the product up first, because the tax columns depend on what is
 * stored. The lookup is no mere read: it may write a new code to a product that had none.
 */
import { z } from "zod";
import { type Cells, filledIn } from "#shared/imports/rows.ts";
import { isOrdinaryProduct } from "#shared/records/catalogue.ts";
import type { ProductRow, TaxRow } from "#shared/records/index.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { roundUnitPrice, toFixed2 } from "#shared/values/money.ts";
import type { Books } from "../../frame/books/books.ts";
import { matching } from "../../frame/books/matching.ts";
import { namesakes } from "../../frame/books/records.ts";
import type { Database, Row } from "../../frame/database.ts";
import { figureOf, type Importer, RowFault, refuseOtherZeros } from "../importer.ts";
import { addRecord, updateRecord } from "../records.ts";

/** How a spreadsheet writes a long barcode that it has taken for a number. */
const SHORTENED_NUMBER = /^\d([.,]\d+)?E\+\d+$/i;

/**
 * The product with a row's code or, when that is blank, with its name. A product without a code takes the new one of a row
 * with its name, since a shop's lists may come with their codes only the second time.
 */
export function findProduct<Field extends string>(
  books: Books,
  cells: Record<Field, string>,
  codeField: Field,
  nameField: Field,
): ProductRow | undefined {
  const { db } = books;
  const code = filledIn(cells[codeField]);
  if (SHORTENED_NUMBER.test(code)) {
    throw new RowFault(
      codeField,
      `The spreadsheet has shortened the code to ${code}. Give the column the format "Number".`,
    );
  }
  const holders = code ? matching<ProductRow>(db, "productCode", code) : [];
  const isMeant = (each: ProductRow) => isOrdinaryProduct(each) && matchKey(each.name) === matchKey(cells[nameField]);
  const ordinary = holders.filter(isOrdinaryProduct);
  if (ordinary.length === 0 && holders.length > 0) {
    throw new RowFault(codeField, "This code belongs to a combo, a package, a plan or a slot.");
  }
  // A single holder of the code is accepted under whatever name, while several need exactly one
  // with the row's name. If Soap and Tea both have code 100, a row with 100 and Tea means the
  // second, and one with 100 and Milk is refused.
  const meant = ordinary.filter(isMeant);
  if (ordinary.length > 1 && meant.length !== 1) {
    throw new RowFault(codeField, `Several products have the code ${code}, and the name does not tell which is meant.`);
  }
  if (meant.length === 0) refuseOtherZeros(db, "productCode", { field: codeField, number: code }, isMeant);
  const product = meant[0] ?? ordinary[0];
  const named = namesakes<ProductRow>(db, "catalog_product", cells[nameField]).filter(isOrdinaryProduct);
  const codeless = named.find((each) => !filledIn(String(each.code ?? "")));
  // With the code on one product and the name on another that has no code, the row could mean
  // either, so it is refused.
  if (product) {
    if (codeless && !isMeant(product)) throw new RowFault(codeField, `${code} is the code of ${product.name} already.`);
    return product;
  }
  // Nobody has this code yet. Only a product of that name without a code may take it; one with a
  // different code stays apart, and undefined tells the caller to add a product. The copy carries
  // the new code, which `codeless` was read without.
  if (code) {
    if (codeless) updateRecord(books, "catalog_product", codeless, { code });
    return codeless && { ...codeless, code };
  }
  if (!codeless && named.length > 1) throw new RowFault(codeField, "Several products have this name. Give the code.");
  return codeless ?? named[0];
}

function findTax(db: Database, code: string | null | undefined): TaxRow | undefined {
  // In SQL nothing equals null, so a missing code finds no tax.
  return db.get("SELECT * FROM taxes WHERE code = ?", code ?? null);
}

/** The product's own code if that has the cell's rate, else the one without a cess. */
export function taxCodeFor<Field extends string>(
  db: Database,
  cells: Record<Field, string>,
  field: Field,
  ownCode?: string | null,
): string {
  // A blank cell turns into 0, and so gives GST_NONE unless the product's own code has rate 0.
  const rate = Number(cells[field]);
  if (ownCode && findTax(db, ownCode)?.rate === rate) return ownCode;
  if (rate === 0) return "GST_NONE";
  const tax = db.get<TaxRow>(
    "SELECT code FROM taxes WHERE rate = ? AND NOT coalesce(cess_rate, 0) ORDER BY rowid",
    rate,
  );
  if (!tax) throw new RowFault(field, `The business has no tax of ${rate}%.`);
  return tax.code;
}

export function addProduct(books: Books, columns: Row): number {
  // The given columns are spread last and win over the defaults. A key that is present with
  // undefined would also replace its default.
  const defaults = { type: "goods", unit: "PCS", cost_price: 0, sale_price: 0, custom_attributes: "{}" };
  const prices = { is_tax_included: 0, is_tax_included_for_purchase: 0 };
  return addRecord(books, "catalog_product", { ...defaults, ...prices, product_images: [], ...columns });
}

function storeProduct(books: Books, cells: Cells<"product">): number {
  const { db } = books;
  const stored = findProduct(books, cells, "code", "name");
  // A blank rate leaves the tax code and both tax flags of a stored product alone. For a new
  // product it counts as 0.
  const keepsTax = stored && !cells.tax_rate.trim();
  // A rate of 18 gives 1, so both prices count as including tax; 0 or a blank gives 0.
  const includesTax = Number(Number(cells.tax_rate) > 0);
  const columns = {
    name: cells.name.trim(),
    cost_price: roundUnitPrice(figureOf(cells, "cost_price")),
    sale_price: toFixed2(figureOf(cells, "sale_price")),
    ...(!keepsTax && {
      tax_code: taxCodeFor(db, cells, "tax_rate", stored?.tax_code),
      is_tax_included: includesTax,
      is_tax_included_for_purchase: includesTax,
    }),
  };
  if (stored) return updateRecord(books, "catalog_product", stored, columns);
  return addProduct(books, { ...columns, code: filledIn(cells.code) });
}

export const products: Importer<"product"> = {
  metadata: z.object({}),
  recordsOf: (rows) =>
    rows.map((row) => {
      const { code, name } = row.cells;
      const field = filledIn(code) ? "code" : "name";
      // Two products may have one code. No cell holds the character between the two.
      const value = (field === "code" ? [code, name] : [name]).map(matchKey).join("\0");
      return {
        rows: [row],
        key: { field, value },
        store: (books) => storeProduct(books, row.cells),
      };
    }),
};
