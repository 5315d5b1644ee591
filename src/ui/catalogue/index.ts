export type { PriceListItemEntry } from "#shared/records/priceLists.ts";
export { CategorySelect } from "./categories/CategorySelect.tsx";
export { useCategories } from "./categories/store.ts";
export { useCombos } from "./combos/store.ts";

export { priceListItems } from "./priceLists/store.ts";
export { holdsDay, listedRate } from "./priceLists/terms.ts";
export { type StockLogEntry, stockReport } from "./products/details/store.ts";
export { ProductImagePreview } from "./products/images/ProductImagePreview.tsx";
export { imageSourceOf } from "./products/images/thumbnails.ts";
export { ProductsTabs } from "./products/ProductsTabs.tsx";
export { ProductOption } from "./products/productKind.tsx";
export { stockText } from "./products/stock.ts";
export { useProducts } from "./products/store.ts";
export { cachedTaxList, selectActiveTaxList, selectOfferedTaxes, type TaxEntry, taxLabel } from "./taxes/store.ts";

export { defaultUnitCodes, parseUnitCodes, unitQuantityCodes } from "./units.ts";
