/** What was sold to and bought from whom, less returns. A side without any line has null figures. */
import Joi from "joi";
import type { Knex } from "knex";
import type { PartyRow } from "#shared/records/index.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { rejectingOperation } from "../frame/operation.ts";
import { type Choice, choiceSchema, idSchema } from "../frame/queries/arguments.ts";
import {
  isOfType,
  isTradedProduct,
  lines,
  netQuantity,
  purchaseTypes,
  salesTypes,
  signed,
  withParty,
  withProduct,
} from "../frame/queries/sources.ts";
import {
  moneySum,
  moneySumOrNull,
  number,
  quantitySum,
  selectRows,
  sql,
  text,
  when,
  whereChosen,
} from "../frame/queries/sql.ts";
import { periodReport } from "./periodReport.ts";

const isSale = isOfType(salesTypes);
const isPurchase = isOfType(purchaseTypes);

const quantityOn = (side: string) => sql<number | null>(`round(sum(${when(side, netQuantity)}), 6)`);
const unitOf = (side: string) => text(`max(${when(side, "i.unit")})`);

/** At the line's own price, less its discount and without GST, which a price may include. */
const billed = signed(number("i.taxable_value"));

const bothSides = {
  saleAmount: moneySumOrNull(when(isSale, billed)),
  saleQuantity: quantityOn(isSale),
  saleUnit: unitOf(isSale),
  purchaseAmount: moneySumOrNull(when(isPurchase, billed)),
  purchaseQuantity: quantityOn(isPurchase),
  purchaseUnit: unitOf(isPurchase),
};

/** As the catalogue has them now. Goods without a code got a new one on each bill. */
const name = text("coalesce(c.name, i.product_name)");
const code = text("nullif(iif(c.id is null, i.product_code, c.code), '')");

/** A combo is a product of its own on each counter that bills it, and they share the combo's id. */
function byItem(query: Knex.QueryBuilder): void {
  query.groupByRaw("coalesce(c.external_id, i.product_id, i.product_name)").orderByRaw(`${name}, ${code}`);
}

const itemFields = {
  itemProduct: name,
  itemCode: code,
  ...bothSides,
};

const tradeTypes = [...salesTypes, ...purchaseTypes];

/** The period's lines by item, without the sales of memberships and slots. */
function itemsOfPeriod(db: Knex, days: DayRange | null, categoryId: Choice): Knex.QueryBuilder {
  return lines(db, tradeTypes, days)
    .modify(withProduct)
    .whereRaw(`(${isPurchase} or ${isTradedProduct})`)
    .modify(whereChosen("c.category_id", categoryId))
    .modify(byItem);
}

export const getItemReport = rejectingOperation({
  schema: idSchema,
  success: "Successfully  Item report by party",
  failure: "Error while fetching Item report by party",
  run: (partyId: number, { db }) =>
    selectRows(lines(db, tradeTypes).modify(withProduct).where("v.party_id", partyId).modify(byItem), itemFields),
});

export const getItemReportByParty = periodReport({
  success: "Successfully  Item report by party",
  failure: "Error while fetching Item report by party",
  filters: { partyData: choiceSchema, categoryData: choiceSchema },
  read: (db, days, { partyData, categoryData }: { partyData: Choice; categoryData: Choice }) =>
    selectRows(itemsOfPeriod(db, days, categoryData).modify(whereChosen("v.party_id", partyData)), itemFields),
});

export const getItemsalesPurchaseSummaryReport = periodReport({
  success: "Successfully Item sale and purchase summary",
  failure: "Error while fetching Item sale and purchase summary",
  filters: { categoryData: choiceSchema },
  read: (db, days, { categoryData }: { categoryData: Choice }) =>
    selectRows(itemsOfPeriod(db, days, categoryData), {
      product_Name: name,
      product_code: code,
      unit: text("max(i.unit)"),
      saleQuantity: bothSides.saleQuantity,
      purchaseQuantity: bothSides.purchaseQuantity,
    }),
});

export const getPartyReportByItem = periodReport({
  success: "Successfully party Item Report",
  failure: "Error while fetching Party report by Item",
  filters: { productData: choiceSchema, categoryData: choiceSchema },
  read(db, days, { productData, categoryData }: { productData: Choice; categoryData: Choice }) {
    const query = lines(db, tradeTypes, days)
      .modify(withParty)
      .modify(withProduct)
      .modify(whereChosen("i.product_id", productData))
      .modify(whereChosen("p.category_id", categoryData))
      .groupBy("v.party_id")
      .orderBy("p.name");
    return selectRows(query, { PartyName: text("p.name"), ...bothSides });
  },
});

/** The parties that bought or supplied one product. */
export const getPartyReport = rejectingOperation({
  schema: Joi.object({ product_id: idSchema }).unknown().required(),
  success: "Successfully retrieved products",
  failure: "Unable to retrieve products from db",
  logAs: "Error while fetching party wise report",
  async run({ product_id }: { product_id: number }, { db }) {
    // Bills hold a combo of the server as a local product, which remembers the combo's id. Each counter may have its own.
    const standIns: number[] = await db("catalog_product")
      .where({ sub_type: "combo", external_id: product_id })
      .pluck("id");
    const traded = () =>
      lines(db, tradeTypes)
        .modify(withProduct)
        .whereIn("i.product_id", [product_id, ...standIns]);
    const rows = await selectRows(traded().groupBy("v.party_id"), {
      party_id: sql<number>("v.party_id"),
      sales_count: quantitySum(when(isSale, netQuantity)),
      sales_total: moneySum(when(isSale, billed)),
      sales_unit: bothSides.saleUnit,
      purchase_count: quantitySum(when(isPurchase, netQuantity)),
      purchase_total: moneySum(when(isPurchase, billed)),
      purchase_unit: bothSides.purchaseUnit,
    });
    const parties = await db<PartyRow>("party").whereIn("id", traded().select("v.party_id"));
    const partyById = new Map(parties.map((party) => [party.id, party]));
    return rows.map((row) => ({ ...row, party_value: partyById.get(row.party_id) ?? null }));
  },
});
