import { useWindowEvent } from "@mantine/hooks";
import { useRef, useState } from "react";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { createScanReader, isCodeInFigure, isCodeInSearch } from "#ui/core/kit/fields/scanner.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import type { Bill, BillRules } from "./bill.ts";
import { withFiguresOf } from "./lines.ts";
import { useHeldCodes } from "./useHeldCodes.ts";

const AHEAD_OF_OTHERS = { capture: true };

const FIELD = "input:not([type=checkbox]), select, textarea";

/** Searches, pickers, selects and dates: what is typed there is looked up, and not kept. */
const SEARCH = "[type=search], [role=combobox], [aria-haspopup=listbox], [data-dates-input]";

const AMOUNT = "[inputmode=decimal]";
const FIGURE = `${AMOUNT}, [inputmode=numeric], [readonly], select`;

/** A counter's amount takes its keys itself, and none but those of a figure. */
const WORDLESS = `[readonly]:not(${SEARCH})`;
const QUANTITY = "[data-notation=quantity]";
/** A counter's list takes keys only while it is open, when they do not come here. So does one that was clicked on a form. */
const COUNTER_LIST = "select[data-field]";

/** Whether a letter begins the name of the next item. A quantity that is still marked then stands. */
function beginsName(key: string, field: Element): boolean {
  if (!/\p{L}/u.test(key) || !(field instanceof HTMLInputElement)) return false;
  const isMarked = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  return field.matches(WORDLESS) || (field.matches(QUANTITY) && isMarked);
}

/** Whether a key is none for the field that has the keyboard. A blank may press what has it. */
const isStray = (key: string, focused: Element | null, clickedList: Element | null) =>
  key.length === 1 &&
  key !== " " &&
  (!focused?.matches(FIELD) || focused.matches(COUNTER_LIST) || focused === clickedList || beginsName(key, focused));

const textOf = (field: HTMLElement) => (field instanceof HTMLInputElement ? field.value : "");

/** Undoes what a code's keys did to a field that shows its own text, such as a search or a date. */
function putBack(field: HTMLElement, text: string): void {
  if (!(field instanceof HTMLInputElement) || field.value === text) return;
  // The keys may have chosen from a list, which takes back the name of an entry only while it has not got the keyboard.
  const isList = field.readOnly && document.activeElement === field;
  if (isList) field.blur();
  // React takes notice of a text only when it is set past its own property.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
  field.dispatchEvent(new Event("input", { bubbles: true }));
  if (isList) field.focus({ preventScroll: true });
}

/** What a code's keys may change: the bill that is open, and the text of the field that has the keyboard. */
interface Untouched {
  bill: Bill;
  field: HTMLElement;
  text: string;
  /** The field in which the code began, if the keyboard has moved since. */
  first?: Untouched;
}

/** What another field held, without the keys of a code that have gone there along with the keyboard. */
const withoutKeys = (now: Untouched, begun: string): Untouched =>
  now.text.endsWith(begun) ? { ...now, text: now.text.slice(0, -begun.length) } : now;

/** A save that ends among the keys brings the next bill, and may move the keyboard. */
const stillUntouched = (before: Untouched, now: Untouched, begun: string): Untouched => ({
  ...(before.field === now.field ? before : { ...withoutKeys(now, begun), first: before.first ?? before }),
  bill: before.bill.draftId === now.bill.draftId ? before.bill : now.bill,
});

interface ScanListener<Product> {
  /** The product with exactly this code or name. Undefined while the catalogue is on its way. */
  find: ((code: string) => Product | undefined) | undefined;
  /** Takes back the figures that a code's keys have made in a field. */
  undo(change: (bill: Bill, rules: BillRules) => Bill): void;
  /** Puts the keyboard somewhere else than in the field that a code was scanned into. */
  leaveField?(): void;
  /** A product that was scanned before the catalogue arrived is late: somebody may be typing elsewhere by now. */
  add(product: Product, isLate: boolean): void;
  /** Given a code that no product has. */
  miss?(code: string): void;
  /** Puts the keyboard where goods are named. What no field would take is typed there. */
  takeKeys(): void;
  /** Set while a dialog is open that a scan may go through, though not through another one above it. */
  throughDialog?: boolean;
}

/**
 * Hears a scanner wherever the keyboard is, except in a field for free text, which keeps what is scanned into it. The
 * Enter of a scan never presses what has the focus. True while codes wait for the catalogue.
 */
export function useScanner<Product extends { code?: string | null }>(
  bill: Bill,
  { find, undo, leaveField, add, miss, takeKeys, throughDialog }: ScanListener<Product>,
): boolean {
  const [read] = useState(() => createScanReader(stillUntouched));
  function take(code: string, isLate = false) {
    const product = find?.(code);
    if (product) return add(product, isLate);
    notify.warning("Product not found");
    miss?.(code);
  }
  const clickedList = useRef<Element>(null);
  const { hold, isHolding } = useHeldCodes(Boolean(find), (code) => take(code, true));

  function listen(event: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey } = event;
    if (ctrlKey || altKey || metaKey) return;
    // The key itself goes into the field that has the keyboard by then.
    if (isStray(key, document.activeElement, clickedList.current) && !isDialogOpen(throughDialog ? 1 : 0)) takeKeys();
    const target = document.activeElement;
    if (!(target instanceof HTMLElement)) return;
    const isInField = target.matches(FIELD);
    const isInSearch = target.matches(SEARCH);
    if (isInField && !isInSearch && !target.matches(FIGURE)) return;
    const scan = read(event, { bill, field: target, text: textOf(target) });
    const code = scan?.code.trim();
    if (!scan || !code) return;

    const product = find?.(code);
    const isCode = isInSearch ? isCodeInSearch(scan, product) : isCodeInFigure(scan, Boolean(product));
    const isBlocked = isDialogOpen(throughDialog ? 1 : 0);
    // What no product has may be meant for a dialog's search or phone number, though not for its amount.
    if (isInField && (!isCode || (isBlocked && !product && !target.matches(AMOUNT)))) return;
    event.preventDefault();
    event.stopPropagation();
    if (isInField) putBack(target, scan.before.text);
    const { first } = scan.before;
    if (first) putBack(first.field, first.text);
    const undoFigures = () => undo((held, rules) => withFiguresOf(scan.before.bill, held, rules));
    if (isBlocked) {
      // The dialog may have opened among the keys.
      undoFigures();
      return void notify.warning("Not added to the bill. Close this window and scan again.");
    }
    if (isInField) {
      // A field shows what was typed into it until it is left. A search then takes what was typed ahead of the code. Where
      // that is nothing, a counter's search stays: leaving it and coming back would slow down each scan.
      const isEmptySearch = leaveField && isInSearch && !scan.before.text;
      if (!isEmptySearch) target.blur();
      if (isInSearch) undo((held) => held);
      else undoFigures();
      leaveField?.();
    }
    if (find) take(code);
    else hold(code);
    // The search, which was left above, gets the keyboard back unless the product's line has taken it. The next name takes the
    // place of the text there.
    if (isInSearch && document.activeElement === document.body) {
      target.focus({ preventScroll: true });
      if (target instanceof HTMLInputElement) target.select();
    }
  }

  function noteClick({ target }: MouseEvent) {
    clickedList.current = target instanceof HTMLSelectElement ? target : null;
  }
  /** Whoever comes back by Tab chooses by letters. */
  function forgetClick({ target }: FocusEvent) {
    if (target !== clickedList.current) clickedList.current = null;
  }

  useWindowEvent("mousedown", noteClick, AHEAD_OF_OTHERS);
  useWindowEvent("focusin", forgetClick);
  useWindowEvent("keydown", listen, AHEAD_OF_OTHERS);
  return isHolding;
}
