import type { Page } from "@playwright/test";
import type { ProductRow, SaleOrderPayload } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";

/** A sales invoice with one line for each product, paid in cash, as the form sends it. */
export function paidInvoice(
  number: number,
  party: { id: number; name: string },
  products: ProductRow[],
): SaleOrderPayload {
  const items = products.map(({ id, name, sale_price, tax_code, hsn, unit }) =>
    orderLine({ product_id: id, product_name: name, item_price: sale_price, tax_code, hsn, unit, quantity: 2 }),
  );
  const order = saleOrder({ voucher_number: `INV/B${number}`, voucher_date: nowTimestamp(), party, items });
  return { ...order, paid_amount: order.grand_total, payment: { mode: "cash" } };
}

/** Timed inside the page, from the call to the answer. */
export function timeSale(page: Page, saleOrder: SaleOrderPayload): Promise<number> {
  return page.evaluate(async (order) => {
    const start = performance.now();
    const answer = await Reflect.get(globalThis, "api").saveSalesOrder({ saleOrder: order });
    if (!answer.success) throw new Error(answer.message);
    return performance.now() - start;
  }, saleOrder as object);
}
