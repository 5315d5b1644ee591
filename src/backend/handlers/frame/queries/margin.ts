/**
 * The one rule for profit: what the goods fetched, less their cost at today's cost prices. Tax and cess are passed on,
 * and charges and the round-off are not earned on the goods, so none of them counts. Whatever came off the whole
 * order (its discount, a member's, redeemed points) does.
 */
import { isPriceAlone } from "./sources.ts";
import { number } from "./sql.ts";

/** What the lines of a voucher came to, with their tax, after everything that came off the order. */
const paidForLines = (voucher: string) => `(${number(`${voucher}.grand_total`)} - ${number(`${voucher}.roundoff`)}
  - (select total(charge_value) from voucher_charge where voucher_id = ${voucher}.id))`;

/** These take the name that the `voucher` table has in the query. */
export const revenueOf = (voucher: string) =>
  `(${paidForLines(voucher)} - ${number(`${voucher}.tax_total`)} - ${number(`${voucher}.cess_total`)})`;

/** The rule of `unitCost` in `shared/gst/unitCost.ts`, for a line and a field of its product. */
export const costBy = (line: string, field: (name: string) => string) => `coalesce(${field("cost_price")}, 0)
  / iif(${field("is_tax_included_for_purchase")},
    1 + (${number(`${line}.tax_rate`)} + ${number(`${line}.cess_rate`)}) / 100.0, 1)`;

/**
 * What a deleted product cost: its price as it was here or, if it never was, what it was bought for. The inner query of
 * the bills names no outer row, so that it runs once and not for each line.
 */
const costOfDeleted = (line: string) => `coalesce(
  (select ${costBy(line, (name) => `record ->> '${name}'`)} from sync_deletion
    where resource_type = 'catalog_product' and resource_id = ${line}.product_id and record is not null),
  (select past.cost from (
    select bought.product_id, total(bought.taxable_value) / total(bought.quantity) as cost
    from voucher bill join voucher_item bought on bought.voucher_id = bill.id
    where bill.type = 'purchase_invoice' and bill.queued_for_delete = 0 and bought.taxable_value > 0
      and bought.product_id not in (select id from catalog_product)
    group by bought.product_id) past where past.product_id = ${line}.product_id), 0)`;

const costOfUnit = (voucher: string, line: string, product: string) => `case
  when ${isPriceAlone(voucher, line, product)} then 0
  when ${product}.id is null then ${costOfDeleted(line)}
  else ${costBy(line, (name) => `${product}.${name}`)} end`;

export const costOf = (voucher: string) => `round((
  select total(sold.quantity * (${costOfUnit(voucher, "sold", "item")}))
  from voucher_item sold left join catalog_product item on item.id = sold.product_id
  where sold.voucher_id = ${voucher}.id), 2)`;

export const marginOf = (voucher: string) => `(${revenueOf(voucher)} - ${costOf(voucher)})`;

/** What the goods on the line `i` cost. */
export const lineCost = number(`i.quantity * (${costOfUnit("v", "i", "c")})`);

/** The share of the line `i` in the revenue of its voucher `v`. */
export const lineRevenue = `(coalesce(${paidForLines("v")} * i.net_total
  / (select total(net_total) from voucher_item where voucher_id = v.id), 0) - ${number("i.tax_total")} - ${number("i.cess")})`;
