import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";

export const PRODUCT_SEARCH_ID = "pos-product-search";

/** Puts the keyboard in a field, with its text selected so that typing replaces it. */
export function focusAndSelect(element: Element | null | undefined): void {
  if (element instanceof HTMLElement) element.focus();
  if (element instanceof HTMLInputElement) element.select();
}

export const focusProductSearch = () => focusAndSelect(document.getElementById(PRODUCT_SEARCH_ID));

/** After a save. Whoever types there or in a dialog by then goes on. */
export function returnToSearch(): void {
  if (!isDialogOpen() && document.activeElement?.id !== PRODUCT_SEARCH_ID) focusProductSearch();
}
