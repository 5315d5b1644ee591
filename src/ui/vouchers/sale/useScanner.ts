import { useWindowEvent } from "@mantine/hooks";
import { useState } from "react";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import type { Bill } from "./bill.ts";
import { createScanReader, isCodeInFigure, isCodeInSearch } from "./scanner.ts";
import { useHeldCodes } from "./useHeldCodes.ts";

const AHEAD_OF_OTHERS = { capture: true };

const FIELD = "input:not([type=checkbox]), select, textarea";

/** Searches, pickers, selects and dates: what is typed there is looked up, and not kept. */
const SEARCH = "[type=search], [role=combobox], [aria-haspopup=listbox], [data-dates-input]";

const FIGURE = "[inputmode=decimal], [inputmode=numeric], [readonly], select";

const textOf = (field: HTMLElement) => (field instanceof HTMLInputElement ? field.value : "");

/** Undoes what a code's keys did to a field that shows its own text, such as a search or a date. */
function putBack(field: HTMLElement, text: string): void {
  if (!(field instanceof HTMLInputElement) || field.value === text) return;
  // React takes notice of a text only when it is set past its own property.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}

interface ScanListener<Product> {
  /** The product with exactly this code or name. Undefined while the catalogue is on its way. */
  find: ((code: string) => Product | undefined) | undefined;
  /** Puts the bill back as it was before a field took the code's keys for a figure. */
  restore(before: Bill): void;
  add(product: Product): void;
  /** Set while a dialog is open that a scan may go through, though not through another one above it. */
  throughDialog?: boolean;
}

/**
 * Hears a scanner wherever the keyboard is, except in a field for free text, which keeps what is scanned into it. The
 * Enter of a scan never presses what has the focus.
 */
export function useScanner<Product extends { code?: string | null }>(
  latest: () => Bill,
  { find, restore, add, throughDialog }: ScanListener<Product>,
): void {
  const [read] = useState(createScanReader<{ bill: Bill; text: string }>);
  const take = (product: Product | undefined) => (product ? add(product) : notify.warning("Product not found"));
  const hold = useHeldCodes(Boolean(find), (code) => take(find?.(code)));

  function listen(event: KeyboardEvent) {
    const { target, ctrlKey, altKey, metaKey } = event;
    if (!(target instanceof HTMLElement) || ctrlKey || altKey || metaKey) return;
    const isInField = target.matches(FIELD);
    const isInSearch = target.matches(SEARCH);
    if (isInField && !isInSearch && !target.matches(FIGURE)) return;
    const scan = read(event, { bill: latest(), text: textOf(target) });
    const code = scan?.code.trim();
    if (!scan || !code) return;

    const product = find?.(code);
    const isCode = isInSearch ? isCodeInSearch(scan, product) : isCodeInFigure(scan, Boolean(product));
    const isBlocked = isDialogOpen(throughDialog ? 1 : 0);
    if (isInField && (!isCode || (isBlocked && !product))) return;
    event.preventDefault();
    event.stopPropagation();
    if (isInField) putBack(target, scan.before.text);
    if (isBlocked) return;
    if (isInField) {
      const bill = latest();
      // A field shows what was typed into it until it is left.
      target.blur();
      restore(isInSearch ? bill : scan.before.bill);
    }
    if (find) take(product);
    else hold(code);
    // Unless the product's line has it, the keyboard stays where it was.
    if (isInSearch && document.activeElement === document.body) target.focus({ preventScroll: true });
  }

  useWindowEvent("keydown", listen, AHEAD_OF_OTHERS);
}
