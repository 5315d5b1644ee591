import { useWindowEvent } from "@mantine/hooks";
import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { flushSync } from "react-dom";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { enterField } from "#ui/core/kit/fields/leadOn.ts";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { markedEntry } from "#ui/core/kit/page/useFormKeys.ts";
import { type BillLine, isFilled, isFree } from "../sale/bill.ts";
import { addEmptyLine, withSpareLines } from "../sale/lines.ts";
import type { BillEditor, ChangeBill } from "./useBillEditor.ts";

// The way that Enter takes through the form: party, item, quantity, the first free line, and at last the amount paid and its
// mode. All that stands beside the lines leads to the free line, too. People type on without looking, so it never ends in what is filled, and Shift+Tab
// goes back the same way.

export const PARTY_FIELD = "party-typeahead";
export const PAYMENT_FIELD = "payment-amount";
export const MODE_FIELD = "payment-mode";
export const PAID_FIELD = "payment-whole";
export const itemField = (key: number) => `product-typeahead-${key}`;
export const quantityField = (key: number) => `quantity-${key}`;
export const priceField = (key: number) => `price-${key}`;
export const chargeField = (place: number) => `charge-${place}`;

export const focusField = (id: string) => enterField(document.getElementById(id));

/** Where the next item is typed. */
export function focusFreeLine(change: ChangeBill): void {
  const { lines } = flushSync(() => change(withSpareLines));
  const free = lines.find(isFree) ?? flushSync(() => change(addEmptyLine)).lines.at(-1);
  if (free) focusField(itemField(free.key));
}

/** Up and Down lead to the same figure of the next row. Where there is none, what is typed next replaces the present one. */
export function leadAcrossRows(event: KeyboardEvent<HTMLInputElement>): void {
  const { currentTarget: field } = event;
  const step = { ArrowUp: -1, ArrowDown: 1 }[chordOf(event)];
  if (!step) return;
  event.preventDefault();
  const fields = field.closest("tbody")?.querySelectorAll<HTMLInputElement>("input:enabled") ?? [];
  const figures = [...fields].filter(({ ariaLabel }) => ariaLabel === field.ariaLabel);
  enterField(figures[figures.indexOf(field) + step] ?? field);
}

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;
type Step = (() => void) | false | undefined;

/** In the other texts, Enter begins a line. */
const FIELD = "main :is(input, select, textarea[enterkeyhint=next])";
/** A list takes Enter for its entry. Beside the lines, it keeps the keyboard then. */
const LIST_BESIDE = `[aria-haspopup=listbox]:not(tbody *, #${PARTY_FIELD})`;

const isField = (target: EventTarget | null): target is Field => target instanceof Element && target.matches(FIELD);

/** The keys by which the form is gone through without a look at it. */
export function useWayThroughForm({ bill: { party, lines }, totals, change }: BillEditor): void {
  /** The lines in the order in which they were entered. A row that was cleared may have been filled again. */
  const entered = useRef<number[]>([]);
  const lastField = useRef<HTMLElement>(null);

  useLayoutEffect(() => {
    const filled = new Set(lines.filter((line) => !isFree(line)).map(({ key }) => key));
    entered.current = [...new Set([...entered.current.filter((key) => filled.has(key)), ...filled])];
  }, [lines]);

  function toFreeLine() {
    // An item that was erased goes when its field is left, and its line is free.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    focusFreeLine(change);
  }

  const toQuantity = (key: number | undefined) => focusField(key === undefined ? PARTY_FIELD : quantityField(key));
  const returnFromItem = (key: number) => toQuantity(entered.current[entered.current.indexOf(key) - 1]);

  /** From the free line to the field from which Enter led there. */
  function returnTo(fields: "main" | "tbody") {
    const field = lastField.current;
    if (field?.matches(`${fields} :enabled`)) enterField(field);
    else toQuantity(entered.current.at(-1));
  }

  /** From what stands beside the lines to what is still to be named. */
  function goOnFrom(field: Field) {
    lastField.current = field;
    // The save refuses a name that several people have.
    if (party || document.querySelector(`#${PARTY_FIELD}[data-refused]`)) toFreeLine();
    else focusField(PARTY_FIELD);
  }

  function leaveOpen(field: Field, { key }: BillLine) {
    flushSync(() => field.blur());
    focusField(quantityField(key));
  }

  function stepFromItem(field: Field, chord: string, line: BillLine): Step {
    const isRefused = field.dataset.refused !== undefined && field.value !== "";
    if (chord === "Shift+Tab") return isFree(line) ? () => returnTo("main") : () => returnFromItem(line.key);
    if (isRefused) {
      const entry = markedEntry();
      // The text stays until the save refuses it, and what is typed next is its own quantity.
      if (!entry) return (chord === "Enter" || chord === "Tab") && (() => leaveOpen(field, line));
      // The picker's own Tab leaves out what the catalogue lacks.
      return chord === "Tab" && (() => entry.click());
    }
    if (chord !== "Enter") return false;
    if (isFilled(line)) return toFreeLine;
    // The goods are complete.
    return field.value === "" && (() => focusField(PAYMENT_FIELD));
  }

  /** Where a key leads from a field, if that is for the form to say. */
  function stepFrom(field: Field, chord: string): Step {
    if (field.id === PARTY_FIELD)
      return chord === "Enter" && field.value !== "" && field.dataset.refused === undefined && toFreeLine;
    if (field.id === PAYMENT_FIELD && chord === "Enter" && totals.receivedNow > 0) return () => focusField(MODE_FIELD);
    // It stands where Enter passed the free line.
    if (field.id === PAID_FIELD && chord === "Shift+Tab") return () => returnTo("tbody");
    const line = lines[field.closest("tr")?.sectionRowIndex ?? -1];
    if (!line) return chord === "Enter" && (() => goOnFrom(field));
    if (field.id === itemField(line.key)) return stepFromItem(field, chord, line);
    if (chord === "Enter") return toFreeLine;
    return chord === "Shift+Tab" && field.id === quantityField(line.key) && (() => focusField(itemField(line.key)));
  }

  useWindowEvent("focusin", ({ target }) => {
    if (target instanceof HTMLElement && target.matches("main tbody [inputmode]")) lastField.current = target;
  });
  useWindowEvent("keydown", (event) => {
    const { target: field } = event;
    if (!isField(field) || isDialogOpen() || (event.defaultPrevented && !field.matches(LIST_BESIDE))) return;
    const step = stepFrom(field, chordOf(event));
    if (!step) return;
    event.preventDefault();
    step();
  });
}
