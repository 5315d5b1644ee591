import { createSelector } from "@reduxjs/toolkit";
import { useEffect } from "react";
import { isUntaxedCode } from "#shared/gst/lineTax.ts";
import { useEvery } from "#ui/core/kit/useEvery.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { selectProducts } from "../products/store.ts";
import { cachedTaxList, selectActiveTaxList } from "./store.ts";

const RETRY_MS = 30_000;

const selectMissingCodes = createSelector([selectProducts, selectActiveTaxList], (products, taxes) => {
  const known = new Set<unknown>(taxes.map(({ code }) => code));
  const missing = products.flatMap(({ tax_code }) => (isUntaxedCode(tax_code) || known.has(tax_code) ? [] : tax_code));
  return [...new Set(missing)].join();
});

/** Reads the taxes as soon as a product names one that is not known here: without its rate it would be billed untaxed. */
export function useTaxesOfProducts(): void {
  const dispatch = useAppDispatch();
  const missing = useAppSelector(selectMissingCodes);
  const isOnline = useOnlineStatus();
  const isSyncing = useAppSelector((state) => state.sharedSlice.isSyncing);
  useEffect(() => {
    // The server brings a deleted tax back once it has the goods of a till that was offline.
    if (isOnline && !isSyncing && missing) dispatch(cachedTaxList.fetch());
  }, [dispatch, isOnline, isSyncing, missing]);
  useEvery(RETRY_MS, isOnline && missing !== "", () => dispatch(cachedTaxList.fetch()));
}
