export const PRODUCT_SEARCH_ID = "pos-product-search";

/** Puts the keyboard in a field, with its text selected so that typing replaces it. */
export function focusAndSelect(element: Element | null | undefined): void {
  if (element instanceof HTMLElement) element.focus();
  if (element instanceof HTMLInputElement) element.select();
}

export const focusProductSearch = () => focusAndSelect(document.getElementById(PRODUCT_SEARCH_ID));
