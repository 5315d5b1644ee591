export { CategorySelect } from "./categories/CategorySelect.tsx";
export { useCategories } from "./categories/store.ts";
export { cachedTaxList, selectActiveTaxList, selectOfferedTaxes, type TaxEntry, taxLabel } from "./taxes/store.ts";
export { TaxSelect } from "./taxes/TaxSelect.tsx";
export { defaultUnitCodes, parseUnitCodes, unitQuantityCodes, useUnitOptions } from "./units.ts";
