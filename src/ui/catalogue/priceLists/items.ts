import type { PriceList, PriceListItem } from "#shared/records/priceLists.ts";

export const itemsOf = (list: PriceList): PriceListItem[] => list.items ?? list.price_list_items ?? [];

/** An item names one product or plan, several or none. */
export const idsIn = (ids: PriceListItem["plan_id"]) => [ids].flat().filter(Boolean).map(Number);

type Catalogue = ReadonlyMap<number, PriceListItem["product"]>;

/** The name and code of everything that a list applies to. What is not in the catalogue goes by its id. */
export function appliedProducts(list: PriceList, catalogue: Catalogue): { name: string; code: string }[] {
  return itemsOf(list)
    .map((item) => {
      const record =
        item.product ?? item.parent_product ?? item.package ?? item.plan ?? catalogue.get(Number(item.product_id));
      const name = record?.name || item.product_name || item.package_name || item.plan_name;
      return {
        name: String(name || item.product_id || item.package_id || "-"),
        code: record?.code || item.product_code || item.package_code || item.plan_code || "-",
      };
    })
    .filter(({ name, code }) => name !== "-" || code !== "-");
}
