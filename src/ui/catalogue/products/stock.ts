import type { ProductGraph } from "#shared/records/index.ts";
import { formatQuantity, toNumber } from "#shared/values/money.ts";

export const stockOf = (product: Pick<ProductGraph, "inventories">) => toNumber(product.inventories[0]?.quantity);

export const stockText = (product: ProductGraph) => `${formatQuantity(stockOf(product))} ${product.unit || "PCS"}`;
