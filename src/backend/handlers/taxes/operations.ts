/*
 * Reads the taxes and units, finds the products that use a tax code, and adds units, with one
 * query for each call.
 */
import Joi from "joi";
import type { ProductRow, TaxRow, UnitRow } from "#shared/records/index.ts";
import { operation, valueOperation } from "../frame/operation.ts";
import { liveProducts } from "../products/catalogue.ts";

export const getTaxes = operation({
  success: "Successfully retrieved taxes",
  failure: "Unable to retrieve taxes from db",
  run: (_: unknown, { db }): Promise<TaxRow[]> => db("tax"),
});

export const getProductsForTaxCheck = valueOperation({
  schema: Joi.string().required(),
  // The reason itself becomes the failure text, in place of a fixed sentence.
  failure: (reason) => reason,
  logAs: "Unable to check the products of a tax",
  async run(taxCode: string, { db }) {
    // Rows that liveProducts leaves out do not count as a use of the tax.
    const products: ProductRow[] = await liveProducts(db).where("c.tax_code", taxCode);
    return { isAssociated: products.length > 0, products };
  },
});

export const getUnit = operation({
  success: "Succesfully retrieved units",
  failure: "Error while retrieving units",
  run: (_: unknown, { db }): Promise<UnitRow[]> => db("catalog_unit"),
});

/**
 * A name or a code is enough, and other fields pass the schema too. They all reach the insert,
 * which fails on a key that is not a column. An existing unit is not updated.
 */
export const saveUnit = operation({
  schema: Joi.object({ name: Joi.string(), code: Joi.string() }).or("name", "code").unknown().required(),
  success: "Successfully saved to unit db",
  failure: "Error while saving units to db!",
  async run(unit: Partial<UnitRow>, { db }) {
    await db("catalog_unit").insert(unit);
  },
});
