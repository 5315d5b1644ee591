import type { KeyboardEvent } from "react";
import { chordOf } from "../page/chords.ts";

/** A form, or a screen that is one without saving at Enter. */
const FORM = "form, [data-leads-on]";
/** Of several radio buttons, only the chosen one is a stop. */
const FIELDS =
  ":is(input, select, textarea):enabled:not([type=hidden], [type=file], [type=radio]:not(:checked), [tabindex='-1'])";

/** Nothing can be typed into a read-only field, unless it has a list. */
const isStop = (field: HTMLElement) =>
  field.checkVisibility() && (!field.hasAttribute("readonly") || field.role === "combobox");

export const isInForm = (field: HTMLElement) => field.closest(FORM) !== null;

/** Puts the keyboard in a field. What is typed there takes the place of the text. */
export function enterField(field: Element | null | undefined): void {
  if (field instanceof HTMLElement) field.focus();
  if (field instanceof HTMLInputElement) field.select();
}

/** Types a text into the field that has the keyboard, ahead of the key that has led there. */
export function typeAhead(text: string): void {
  const field = document.activeElement;
  if (!text || !(field instanceof HTMLInputElement)) return;
  field.setRangeText(text, 0, field.value.length, "end");
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

/**
 * Leads to the form's next field as Tab does, but past buttons, and answers whether there is one. A rule of the screen may have
 * moved the keyboard already.
 */
export function leadOn(field: HTMLElement): boolean {
  if (document.activeElement !== field) return true;
  const fields = field.closest(FORM)?.querySelectorAll<HTMLElement>(FIELDS) ?? [];
  const isBehind = (other: HTMLElement) => field.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING;
  const next = [...fields].find((other) => isBehind(other) && isStop(other));
  enterField(next);
  return next !== undefined;
}

/** For a screen that is a form, but in which Enter saves nothing. There it leads on. */
export const leadingOn = {
  "data-leads-on": true,
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { target, currentTarget } = event;
    // A dialog's keys come through here as well.
    const isField = target instanceof HTMLInputElement && currentTarget.contains(target);
    if (!isField || chordOf(event) !== "Enter" || event.repeat || event.defaultPrevented) return;
    // The key would begin a line in a field of several.
    event.preventDefault();
    leadOn(target);
  },
};
