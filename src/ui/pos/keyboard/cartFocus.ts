/*
 * Finds cart rows and their fields through data attributes, so a caller needs a product id or a
 * row element, not a ref.
 */
import { focusAndSelect } from "../keys/focus.ts";

export const rowOfProduct = (productId: number) =>
  document.querySelector<HTMLElement>(`tr[data-product="${productId}"]`);

/** A row's fields in keyboard order. */
export const fieldsOf = (row: Element) => [...row.querySelectorAll<HTMLElement>("[data-field]")];

export function focusCell(row: Element | null | undefined, field = "quantity"): void {
  focusAndSelect(row?.querySelector(`[data-field="${field}"]`));
}
