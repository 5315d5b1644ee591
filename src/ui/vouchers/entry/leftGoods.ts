import { formatQuantity, sumQuantities } from "#shared/values/money.ts";
import { logError } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type Bill, type BillLine, filledLines } from "../sale/bill.ts";
import { readVoucher } from "../sale/queries.ts";

type Goods = Pick<BillLine, "product_id" | "product_name" | "quantity">;

const goodsOf = ({ product_id, product_name }: Goods) => product_id ?? product_name;

const quantityOf = (lines: readonly Goods[], goods: ReturnType<typeof goodsOf>) =>
  sumQuantities(lines.filter((line) => goodsOf(line) === goods).map(({ quantity }) => quantity));

/** The goods of an offer or order that its bill lacks, as "Cement (40)". */
export function leftGoods(offered: readonly Goods[], billed: readonly Goods[]): string[] {
  const names = new Map(offered.map((line) => [goodsOf(line), line.product_name]));
  return [...names].flatMap(([goods, name]) => {
    const left = sumQuantities([quantityOf(offered, goods), -quantityOf(billed, goods)]);
    return left > 0 ? [`${name} (${formatQuantity(left)})`] : [];
  });
}

/** A bill closes the offer or order that it was made from, whatever is left of that. */
export async function nameLeftGoods(bill: Bill): Promise<void> {
  if (!bill.conversion) return;
  try {
    const { items } = await readVoucher(bill.conversion.conversionSourceId);
    const left = leftGoods(items, filledLines(bill));
    if (left.length === 0) return;
    const message = translate("Not on this bill, and the quotation or order is closed now:");
    notify.warning(`${message} ${left.join(", ")}`, { duration: 15_000 });
  } catch (error) {
    // The bill is saved.
    logError("Unable to read what was converted", error);
  }
}
