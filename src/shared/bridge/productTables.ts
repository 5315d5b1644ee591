import type { CategoryRow, ProductGraph, ProductImageRow, ProductRow, StockLevel } from "../records/index.ts";
import type { PackedRows } from "./packedRows.ts";

/** Some products and the rows that belong to them. */
interface ProductTables {
  products: ProductRow[];
  inventories: StockLevel[];
  categories: CategoryRow[];
  /** Left out for light rows. */
  images?: ProductImageRow[];
}

/** The products that are new or have changed since a revision. The first answer holds the whole catalogue. */
export interface ProductChanges extends Omit<ProductTables, "products" | "inventories"> {
  revision: number;
  products: PackedRows<ProductRow>;
  inventories: PackedRows<StockLevel>;
  /** Those that have changed and no longer belong in the list. */
  removedIds: number[];
}

export function joinProducts({ products, inventories, categories, images }: ProductTables): ProductGraph[] {
  const stockOf = Map.groupBy(inventories, (row) => row.product_id);
  const imagesOf = images && Map.groupBy(images, (row) => row.product_id);
  const categoryOf = new Map<string | null, CategoryRow>(categories.map((row) => [String(row.id), row]));
  return products.map((product) => ({
    ...product,
    inventories: stockOf.get(product.id) ?? [],
    category_product: categoryOf.get(product.category_id) ?? null,
    product_images: imagesOf && (imagesOf.get(product.id) ?? []),
  }));
}
