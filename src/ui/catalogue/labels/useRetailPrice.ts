import { createSelector } from "@reduxjs/toolkit";
import { buildVoucherLine, type CartItem } from "#shared/gst/voucherLine.ts";
import type { Amount } from "#shared/values/money.ts";
import { selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { selectActiveTaxList } from "../taxes/store.ts";

export type PricedItem = Pick<CartItem, "tax_code" | "is_tax_included"> & { sale_price: Amount };

/** What one piece costs at the counter, with its tax. A shop may take no more than the label says. */
export const selectRetailPrice = createSelector(
  [selectActiveTaxList, selectIsGstEnabled],
  (taxList, isGstEnabled) =>
    ({ sale_price, tax_code, is_tax_included }: PricedItem): number => {
      const item = { item_price: sale_price, quantity: 1, tax_code: isGstEnabled ? tax_code : "GST_NONE" };
      return buildVoucherLine({ ...item, is_tax_included }, { taxList }).net_total;
    },
);

export const useRetailPrice = () => useAppSelector(selectRetailPrice);
