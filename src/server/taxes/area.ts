/*
 * Keeps the list of taxes that a business bills under and serves the routes that read and change
 * it. Built-in taxes are seeded with a flag that shields them from later writes, and the business
 * adds its own beside them. Changes and deletions first pass a shared check that the tax exists,
 * is not built in and is not in use. A deleted tax is copied to a second table, from which it can
 * return when goods that name it do.
 */
import { z } from "zod";
import { defaultTaxList, luxuryTax } from "#shared/gst/taxes.ts";
import type { TaxRow } from "#shared/records/index.ts";
import type { Area } from "../frame/area.ts";
import type { Database } from "../frame/database.ts";
import { conflict, notFound, Refusal } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { readSetting } from "../settings/settings.ts";
import { isTaxInUse } from "./uses.ts";

/**
 * Coercion also takes numbers sent as text, so "18" becomes 18. For cess_rate, nullable lets null
 * through before coercion could turn it into 0.
 */
const percent = z.coerce.number().min(0).max(100);

const taxField = z.object({
  code: z.string().trim().min(1),
  label: z.string().trim().min(1),
  rate: percent,
  cess_rate: percent.nullable().default(null),
});

export function listTaxes(db: Database) {
  // Ordering by rowid keeps the seeded taxes first and the business's own in the order of their
  // adding. A change keeps the place, while a tax that is deleted and returns goes to the end.
  return db
    .all<TaxRow & { is_default: number }>("SELECT code, label, rate, cess_rate, is_default FROM taxes ORDER BY rowid")
    .map((tax) => ({ ...tax, is_default: tax.is_default === 1 }));
}

/** Adds or changes a tax. The built-in codes never change. */
function saveTax(db: Database, tax: TaxRow, isDefault = false): void {
  // On a built-in code the WHERE makes the update do nothing, without an error, so callers that
  // must report a refusal check beforehand. The flag is set on insert and left out of the update.
  db.run(
    `INSERT INTO taxes (code, label, rate, cess_rate, is_default) VALUES (:code, :label, :rate, :cess_rate, :isDefault)
     ON CONFLICT (code) DO UPDATE SET label = :label, rate = :rate, cess_rate = :cess_rate WHERE NOT is_default`,
    { ...tax, isDefault: Number(isDefault) },
  );
}

/** The code in the path, which must be one that the business has added itself, and that nothing is billed under. */
function freeTaxCode({ db, request }: BusinessCall, refusal: string): string {
  // The match is exact, case included.
  const tax = listTaxes(db).find(({ code }) => code === request.param("code"));
  if (!tax) throw notFound("Tax");
  if (tax.is_default) throw new Refusal(422, "validation", "A built-in tax cannot be changed.");
  if (isTaxInUse(db, tax.code)) throw conflict(refusal);
  return tax.code;
}

export const taxesArea: Area = {
  name: "taxes",
  migrations: [
    `CREATE TABLE taxes (
       code TEXT PRIMARY KEY,
       label TEXT NOT NULL,
       rate REAL NOT NULL,
       cess_rate REAL,
       is_default INTEGER NOT NULL
     )`,
    "CREATE TABLE deleted_taxes (code TEXT PRIMARY KEY, label TEXT, rate REAL, cess_rate REAL, is_default INTEGER)",
  ],
  // The luxury tax is seeded without the flag, so the business may change or delete it like one of
  // its own.
  seed(db) {
    for (const tax of defaultTaxList) saveTax(db, tax, true);
    saveTax(db, luxuryTax);
  },
  routes: [
    businessRoute("GET taxes", {}, ({ db }) => ({ data: listTaxes(db) })),

    businessRoute("GET taxes/:code/use", { needs: "setting" }, ({ db, request }) => ({
      isAssociated: isTaxInUse(db, request.param("code") ?? ""),
    })),

    businessRoute("POST taxes", { needs: "setting", body: taxField }, ({ db, body }) => {
      // The primary key tells case apart and would accept "gst_18" beside "GST_18". An exact
      // repeat would pass too, as saveTax would overwrite the existing tax.
      if (db.get("SELECT 1 FROM taxes WHERE code = ? COLLATE NOCASE", body.code)) {
        throw new Refusal(409, "conflict", "A tax with this code already exists.");
      }
      saveTax(db, body);
      return { data: body };
    }),

    businessRoute("PUT taxes/:code", { needs: "setting", body: taxField.omit({ code: true }) }, (call) => {
      // The code comes from the path and the body has none, so a tax cannot be renamed here. The
      // check throws before anything is saved.
      const tax = {
        ...call.body,
        code: freeTaxCode(call, "The tax code is associated with products. You cannot edit this tax."),
      };
      saveTax(call.db, tax);
      return { data: tax };
    }),

    businessRoute("DELETE taxes/:code", { needs: "setting" }, (call) => {
      const code = freeTaxCode(call, "This tax is associated with products. You cannot delete this tax.");
      // The default tax may not be used by anything yet, so the check above does not cover it.
      if (readSetting(call.db, "default_tax") === code) throw conflict("Do not delete default tax");
      // The copy must precede the deletion. REPLACE is needed because the same code may have been
      // deleted before, and SELECT * relies on both tables having the same columns in the same
      // order.
      call.db.run("REPLACE INTO deleted_taxes SELECT * FROM taxes WHERE code = ?", code);
      call.db.run("DELETE FROM taxes WHERE code = ?", code);
      return { message: "Tax deleted successfully" };
    }),

    // A terminal's whole list may be old, and would bring deleted taxes back. Each change has a route of its own above.
    businessRoute("PUT update-tax", { needs: "setting", body: z.array(taxField) }, ({ db }) => ({
      message: "Taxes updated successfully",
      data: listTaxes(db),
    })),
  ],
};
