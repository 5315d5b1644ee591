/*
 * Gives each import kind the importer that reads its rows. The mapped type makes a kind left out
 * here a type error.
 */
import type { ImportKind } from "#shared/imports/kinds.ts";
import type { Importer } from "../importer.ts";
import { leads } from "./leads.ts";
import { memberships } from "./memberships.ts";
import { parties } from "./parties.ts";
import { products } from "./products.ts";
import { vouchers } from "./vouchers.ts";

export const importers: { [Kind in ImportKind]: Importer<Kind> } = {
  product: products,
  party: parties,
  voucher: vouchers,
  membership: memberships,
  lead: leads,
};
