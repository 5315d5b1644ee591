import type { KeyboardEvent } from "react";
import { flushSync } from "react-dom";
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

/** Whether nothing was entered since the keyboard came to the field. */
export const isUntouched = () => entered === "nothing";

/** Whether letters name no entry, and neither Enter nor a save may go on from the list. */
export const isUnnamed = () => entered === "what no entry has";

export const isChosen = (entry: HTMLElement) =>
  entry instanceof HTMLOptionElement ? entry.selected : entry.ariaSelected === "true";

/** The entries of the library's lists are drawn only while these are open. */
export const shownEntries = () =>
  [...document.querySelectorAll<HTMLElement>("[role=option]")].filter((one) => one.checkVisibility());

/** The library looks for what is chosen a moment later, and an arrow key that came first would begin at the top. */
function openAtChosen(field: HTMLElement): void {
  flushSync(() => field.click());
  const entries = shownEntries().filter((one) => !one.matches("[data-combobox-disabled]"));
  const down = { key: "ArrowDown", code: "ArrowDown", bubbles: true };
  for (let step = entries.findIndex(isChosen); step >= 0; step--)
    field.dispatchEvent(new KeyboardEvent("keydown", down));
}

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
  else openAtChosen(field);
  return true;
}
