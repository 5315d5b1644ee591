import type { Page } from "@playwright/test";
import { apiOf, dataOf } from "./business.ts";

const goods = { type: "goods", unit: "PCS", tax_code: "GST_NONE", is_tax_included: 0, cost_price: 1 } as const;

/** Stores untaxed goods, and reloads the page so that it sees them. */
export async function addGoods(page: Page, rows: [name: string, code: string, price: number][]): Promise<void> {
  for (const [name, code, sale_price] of rows) {
    await dataOf(
      apiOf(page).createProduct({ products: { ...goods, name, code, sale_price, created_by: 1, updated_by: 1 } }),
    );
  }
  await page.reload();
}
