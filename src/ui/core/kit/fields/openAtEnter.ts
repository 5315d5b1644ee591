import type { KeyboardEvent } from "react";
import { chordOf } from "../page/chords.ts";

export type ListField = HTMLInputElement | HTMLSelectElement;

/** What was entered in the field that has the keyboard since it came there. */
let entered: "nothing" | "something" | "what no entry has" = "nothing";

const isEntry = (place: EventTarget | null) => place instanceof Element && place.closest("[role=option]") !== null;

/** Follows the keyboard, and what is typed and chosen. */
export function followEntries(): void {
  const note = (now: typeof entered) => () => {
    entered = now;
  };
  for (const type of ["focusin", "focusout"]) window.addEventListener(type, note("nothing"), { capture: true });
  for (const type of ["input", "change"]) window.addEventListener(type, note("something"), { capture: true });
  window.addEventListener("click", ({ target }) => isEntry(target) && note("something")(), { capture: true });
}

/** The letters that were typed in a list name none of its entries, and are no choice. */
export function noteUnnamed(): void {
  entered = "what no entry has";
}

/** Whether that is so, and neither Enter nor a save may go on from the list. */
export const isUnnamed = () => entered === "what no entry has";

/**
 * Has Enter open a closed list, and do nothing else, if what was typed there names no entry, or if nothing was typed and Enter
 * would save. Alt+Enter saves what was not touched. Answers whether the list was opened.
 */
export function openAtEnter(event: KeyboardEvent<ListField>): boolean {
  const field = event.currentTarget;
  const isAsked = chordOf(event) === "Enter" && entered === "nothing" && field.form !== null;
  if (event.key !== "Enter" || field.ariaExpanded === "true" || !(isAsked || isUnnamed())) return false;
  event.preventDefault();
  event.stopPropagation();
  // Whoever closes the list again has seen it. The browser's own tell of no entry that was chosen already.
  if (isAsked || field instanceof HTMLSelectElement) entered = "something";
  if (field instanceof HTMLSelectElement) field.showPicker();
  else field.click();
  return true;
}
