// The keyboard waits in the search for goods. From there, Tab leads to the goods that were named last, and Enter and
// Shift+Tab lead back. What no field takes is typed into the search as well (`useScanner`).

import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { enterField } from "#ui/core/kit/fields/leadOn.ts";

export const PRODUCT_SEARCH_ID = "pos-product-search";
export const SHELF_SEARCH_ID = "pos-shelf-search";

export const focusProductSearch = () => enterField(document.getElementById(PRODUCT_SEARCH_ID));
export const focusShelfSearch = () => enterField(document.getElementById(SHELF_SEARCH_ID));

/** For a text that is kept with its bill by now. Tab then leads to the quantity of the goods that came after it. */
export function emptyProductSearch(): void {
  const field = document.getElementById(PRODUCT_SEARCH_ID);
  if (field instanceof HTMLInputElement) field.value = "";
}

/** The search for goods that has the keyboard and holds a text. */
export function filledSearch(): HTMLInputElement | null {
  const field = document.activeElement;
  const isSearch = field instanceof HTMLInputElement && [PRODUCT_SEARCH_ID, SHELF_SEARCH_ID].includes(field.id);
  return isSearch && field.value ? field : null;
}

/** Whether somebody is typing a name into a search for goods. One that is marked, or was left there, gives way to the next. */
export function isNameBegun(): boolean {
  const field = filledSearch();
  return field !== null && field.selectionStart === field.selectionEnd;
}

/** A row's fields in keyboard order. */
export const fieldsOf = (row: Element) => [...row.querySelectorAll<HTMLElement>("[data-field]")];

export function focusCell(row: Element | null | undefined, field = "quantity"): void {
  enterField(row?.querySelector(`[data-field="${field}"]`));
}

/** A line without a quantity keeps the keyboard, since it could not be saved. */
export function leaveQuantity(field: Element, quantity: number): void {
  if (quantity > 0) focusProductSearch();
  else enterField(field);
}

/** After a save. Whoever types there or in a dialog by then goes on. */
export function returnToSearch(): void {
  if (!isDialogOpen() && document.activeElement?.id !== PRODUCT_SEARCH_ID) focusProductSearch();
}
