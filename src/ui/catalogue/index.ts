export type { PriceListItemEntry } from "#shared/records/priceLists.ts";
export { CategorySelect } from "./categories/CategorySelect.tsx";
export { useCategories } from "./categories/store.ts";
export { useOfferedCombos } from "./combos/store.ts";
export { HsnField } from "./HsnField.tsx";
export { selectRetailPrice } from "./labels/useRetailPrice.ts";
export { type MembershipPackage, membershipPackages, type PackageItem } from "./membershipPackages.ts";
export { PriceField } from "./PriceField.tsx";
export { PriceWithTaxMode } from "./PriceWithTaxMode.tsx";
export { idsIn } from "./priceLists/items.ts";
export { priceListItems } from "./priceLists/store.ts";
export { holdsDay, listedRate } from "./priceLists/terms.ts";
export { type StockLogEntry, stockReport } from "./products/details/store.ts";
export { ProductImagePreview } from "./products/images/ProductImagePreview.tsx";
export { imageSourceOf } from "./products/images/thumbnails.ts";
export { ProductsTabs } from "./products/ProductsTabs.tsx";
export { ProductOption, productKind } from "./products/productKind.tsx";
export { stockText } from "./products/stock.ts";
export { products, readProductsAhead, useProducts } from "./products/store.ts";
export {
  cachedTaxList,
  readTaxes,
  selectActiveTaxList,
  selectDefaultTax,
  selectOfferedTaxes,
  type TaxEntry,
  taxLabel,
} from "./taxes/store.ts";
export { TaxSelect } from "./taxes/TaxSelect.tsx";
export { defaultUnitCodes, parseUnitCodes, unitQuantityCodes, useUnitOptions } from "./units.ts";
