// The keyboard waits in the search for goods. From there, Tab leads to the goods that were named last, and Enter and
// Shift+Tab lead back. What no field takes is typed into the search as well (`useScanner`).

import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import type { AppThunk } from "#ui/core/store/store.ts";
import { namedLine } from "../engine/actions.ts";

export const PRODUCT_SEARCH_ID = "pos-product-search";

/** Puts the keyboard in a field, with its text selected so that typing replaces it. */
export function focusAndSelect(element: Element | null | undefined): void {
  if (element instanceof HTMLElement) element.focus();
  if (element instanceof HTMLInputElement) element.select();
}

export const focusProductSearch = () => focusAndSelect(document.getElementById(PRODUCT_SEARCH_ID));

/** A row's fields in keyboard order. */
export const fieldsOf = (row: Element) => [...row.querySelectorAll<HTMLElement>("[data-field]")];

export function focusCell(row: Element | null | undefined, field = "quantity"): void {
  focusAndSelect(row?.querySelector(`[data-field="${field}"]`));
}

/** The row of the goods that were named last. */
export const namedRow = (): AppThunk<HTMLElement | null> => (dispatch) =>
  document.querySelector<HTMLElement>(`tr[data-line="${dispatch(namedLine())}"]`);

/** A line without a quantity keeps the keyboard, since it could not be saved. */
export function leaveQuantity(field: Element, quantity: number): void {
  if (quantity > 0) focusProductSearch();
  else focusAndSelect(field);
}

/** After a save. Whoever types there or in a dialog by then goes on. */
export function returnToSearch(): void {
  if (!isDialogOpen() && document.activeElement?.id !== PRODUCT_SEARCH_ID) focusProductSearch();
}
