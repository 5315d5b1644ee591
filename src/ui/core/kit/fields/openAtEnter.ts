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
  window.addEventListener("focusin", note("nothing"), { capture: true });
  for (const type of ["input", "change"]) window.addEventListener(type, note("something"), { capture: true });
  window.addEventListener("click", ({ target }) => isEntry(target) && note("something")(), { capture: true });
}

/** The letters that were typed in a list name none of its entries, and are no choice. */
export function noteUnnamed(): void {
  entered = "what no entry has";
}

/** Whether that is so, and Enter must not lead on from the list. */
export const isUnnamed = () => entered === "what no entry has";

/**
 * Has Enter open a closed list, and do nothing else, if what was typed there names no entry, or if nothing was typed and Enter
 * would save. Answers whether it did.
 */
export function openAtEnter(event: KeyboardEvent<ListField>): boolean {
  const field = event.currentTarget;
  const isAsked = isUnnamed() || (entered === "nothing" && field.form !== null);
  if (chordOf(event) !== "Enter" || field.ariaExpanded === "true" || !isAsked) return false;
  event.preventDefault();
  event.stopPropagation();
  if (!(field instanceof HTMLSelectElement)) field.click();
  else {
    // The browser's own lists do not tell that an entry was taken which had been chosen already.
    entered = "something";
    field.showPicker();
  }
  return true;
}
