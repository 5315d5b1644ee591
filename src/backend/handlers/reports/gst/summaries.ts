/** The two GSTR-1 tables that sum lines. Returns and credit notes take away in both. */

import type { Gstr1ExemptRow, Gstr1ExemptSupplies, Gstr1HsnRow, HsnTotals } from "#shared/records/index.ts";
import { sumQuantities, toFixed2 } from "#shared/values/money.ts";
import { salesTypes, signed } from "../../frame/queries/sources.ts";
import { isOneOf, moneySum, quantitySum, selectRows, sql, text, when } from "../../frame/queries/sql.ts";
import { periodReport } from "../periodReport.ts";
import { gstin, gstLines, hsn, isRegistered, isUntaxed, placeOfSupply, taxRate } from "./gstLines.ts";

/**
 * A missing share counts as zero. For code 9608 the shares of 1300 and 100 make 1400, and the
 * quantities of 15 and 1 make 16.
 */
function addShares(b2b: HsnTotals | null, b2c: HsnTotals | null): HsnTotals {
  const sum = (name: keyof HsnTotals) => (b2b?.[name] ?? 0) + (b2c?.[name] ?? 0);
  // Rounding comes after the addition, because two amounts that are exact to the paisa can still
  // add up to a trailing fraction in binary, as 0.1 + 0.2 does. Quantities go through a sum of
  // their own, since they may have more than two decimals.
  return {
    totalValue: toFixed2(sum("totalValue")),
    totalTaxableValue: toFixed2(sum("totalTaxableValue")),
    totalQuantity: sumQuantities([b2b?.totalQuantity, b2c?.totalQuantity]),
    totalIGST: toFixed2(sum("totalIGST")),
    totalCGST: toFixed2(sum("totalCGST")),
    totalSGST: toFixed2(sum("totalSGST")),
    totalCess: toFixed2(sum("totalCess")),
  };
}

// A membership's bill calls each line a service, whatever the package sells there.
const billsService = "coalesce(iif(c.is_subscribable, c.type, null), i.type, c.type) = 'service'";
// The code decides, if there is one: a note over a price alone calls its goods a service, so that none move.
const isService = `coalesce(${hsn} like '99%', ${billsService})`;
/**
 * Falls back from the line's unit to the catalogue's and then to OTH. Capitals bring "pcs" and
 * "PCS" into one group and let the `replace` below find its text, as it heeds case.
 */
const billedUnit = "upper(coalesce(nullif(i.unit, ''), nullif(c.unit, ''), 'OTH'))";

/** The unit as the portal spells it. */
const portalUnit = sql<string>(`iif(${isService}, 'NA', replace(${billedUnit}, 'MLR', 'MLT'))`);

/** One row for each code, rate and unit. The lines without a code come last. */
export const getHSNSalesReport = periodReport({
  success: "Successfully B2B sales report",
  failure: "Error while fetching B2B sales report",
  async read(db, days): Promise<Gstr1HsnRow[]> {
    // Being registered is part of the group, so a code may arrive as two rows, one for each kind
    // of buyer, which are joined below.
    const groups = `${hsn}, ${taxRate}, ${portalUnit}, ${isRegistered}`;
    const query = gstLines(db, salesTypes, days).groupByRaw(groups).orderByRaw(groups);
    const shares = await selectRows(query, {
      hsn,
      taxRate,
      buyer: sql<"b2b" | "b2c">(`iif(${isRegistered}, 'b2b', 'b2c')`),
      description: text("max(c.description)"),
      unit: portalUnit,
      type: sql<Gstr1HsnRow["type"]>(`iif(${isService}, 'service', 'goods')`),
      totalValue: moneySum(signed("i.grand_total")),
      totalTaxableValue: moneySum(signed("i.taxable_value")),
      totalQuantity: quantitySum(signed(`iif(${isService} or ${billsService}, 0, i.quantity)`)),
      totalIGST: moneySum(signed("i.igst")),
      totalCGST: moneySum(signed("i.cgst")),
      totalSGST: moneySum(signed("i.sgst")),
      totalCess: moneySum(signed("i.cess")),
    });

    // A Map keeps the order in which its keys were first set, so the records stay in the order of
    // the query.
    const records = new Map<string, Omit<Gstr1HsnRow, keyof HsnTotals>>();
    for (const { hsn, taxRate, buyer, description, unit, type, ...totals } of shares) {
      // A missing code becomes the word "null" in the key, so lines without a code still meet by
      // rate and unit.
      const key = `${hsn} ${taxRate} ${unit}`;
      // The first row of a key gives the description and the type, and a share that never arrives
      // stays null.
      const record = records.get(key) ?? { hsn, taxRate, description, unit, type, b2b: null, b2c: null };
      records.set(key, { ...record, [buyer]: totals });
    }
    // The query puts null codes first. This sort compares nothing but whether there is a code, and
    // being stable it moves those rows to the end without disturbing the rest.
    return [...records.values()]
      .map((record) => ({ ...record, ...addShares(record.b2b, record.b2c) }))
      .sort((first, second) => Number(first.hsn === null) - Number(second.hsn === null));
  },
});

// A line without a code is outside GST; any other code at the rate 0 is nil-rated.
const untaxedCode = sql<Gstr1ExemptRow["taxCode"]>(`case coalesce(i.tax_code, '')
  when 'GST_EXEMPT' then 'GST_EXEMPT' when 'GST_NONE' then 'GST_NONE' when '' then 'GST_NONE' else 'GST_ZERO' end`);

/**
 * Looks at the catalogue's present code and not at the billed one. An empty code does not count as
 * bearing GST.
 */
const bearsGstNow = `not ${isOneOf("coalesce(c.tax_code, '')", ["", "GST_ZERO", "GST_EXEMPT", "GST_NONE"])}`;

export const getExempSalesReport = periodReport({
  success: "Successfully fetched EXEMP sales report",
  failure: "Error while fetching EXEMP sales report",
  async read(db, days) {
    const { state, isInterState } = await placeOfSupply(db);
    // One object serves both the grouping and the selection, so a column added here is grouped by
    // as well.
    const groups = { gstin, supply_type: text("v.supply_type"), place_of_supply: state, taxRate, taxCode: untaxedCode };
    const query = gstLines(db, salesTypes, days).whereRaw(isUntaxed).groupByRaw(Object.values(groups).join(", "));
    // `taxedSince` is the part of the total that was billed without GST though the product bears
    // it by now. `list` names the table that the row belongs to.
    const rows = await selectRows(query, {
      ...groups,
      totalValue: moneySum(signed("i.net_total")),
      taxedSince: moneySum(signed(when(`${untaxedCode} = 'GST_NONE' and ${bearsGstNow}`, "i.net_total"))),
      list: sql<keyof Gstr1ExemptSupplies>(`iif(${isInterState},
        iif(${isRegistered}, 'withGSTIN', 'withoutGSTIN'), iif(${isRegistered}, 'intrawithReg', 'intrawithoutReg'))`),
    });

    // The four lists exist from the start, so one without rows is answered as an empty list.
    const supplies: Gstr1ExemptSupplies = { withGSTIN: [], withoutGSTIN: [], intrawithReg: [], intrawithoutReg: [] };
    for (const { list, ...row } of rows) supplies[list].push(row);
    return supplies;
  },
});
