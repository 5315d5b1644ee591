import type { KeyboardEvent } from "react";
import { flushSync } from "react-dom";
import { chordOf } from "../page/chords.ts";
import { markedEntry } from "../page/useFormKeys.ts";
import { isInForm, leadOn } from "./leadOn.ts";
import {
  isChosen,
  isUnnamed,
  isUntouched,
  type ListField,
  noteUnnamed,
  openAtEnter,
  shownEntries,
} from "./openAtEnter.ts";
import { isOneLetter, type TypedEntry, typeInList } from "./typedEntry.ts";

/** After a longer pause, a letter begins another word. */
const PAUSE_MS = 1000;

let typed: TypedEntry & { at: number } = { text: "", before: -1, at: 0 };

/** Enter takes what the list has marked, and leads on. Once an entry is chosen by its letters, it does what it does in other fields. */
function endChoice(event: KeyboardEvent<ListField>): void {
  const field = event.currentTarget;
  if (openAtEnter(event) || field instanceof HTMLSelectElement) return;
  if (chordOf(event) !== "Enter" || !isInForm(field)) return;
  const isOpen = field.ariaExpanded === "true";
  // What is chosen already is marked only once an arrow key was pressed.
  const entry = isOpen && (markedEntry() ?? (field.readOnly && shownEntries().find(isChosen)));
  if (entry) flushSync(() => entry.click());
  else if (!field.readOnly || (isOpen && isUnnamed())) return;
  // The library would open the list again.
  event.stopPropagation();
  if (!entry && field.form) return;
  event.preventDefault();
  leadOn(field);
}

/** The cross in a list that may be left without a choice. */
const pressCross = (field: ListField) =>
  field.closest("[data-with-right-section]")?.querySelector<HTMLElement>("button")?.click();

function choose(entry: HTMLElement): void {
  if (!(entry instanceof HTMLOptionElement)) {
    entry.click();
    return;
  }
  entry.selected = true;
  entry.closest("select")?.dispatchEvent(new Event("change", { bubbles: true }));
}

/**
 * Chooses an entry of a list that cannot be searched by its first letters or its figure. What no entry has changes nothing:
 * what was chosen ahead of it is back, and the answer is what was typed. `clear` brings back a list without a choice that has no
 * cross.
 */
export function chooseByLetter(event: KeyboardEvent<ListField>, clear?: () => void): string | undefined {
  const { timeStamp: at, currentTarget: field, key } = event;
  if (key === "Enter") endChoice(event);
  // A word ends with Enter, and when the field is left.
  if (key === "Enter" || isUntouched()) typed.text = "";
  // At a counter, the key has taken the keyboard to the goods.
  const isElsewhere = document.activeElement !== field || (field instanceof HTMLInputElement && !field.readOnly);
  if (isElsewhere || event.ctrlKey || event.altKey || event.metaKey) return;
  const goesOn = at - typed.at < PAUSE_MS || isOneLetter(typed.text + key);
  const begun = goesOn ? typed : { text: "", before: -1 };
  // A space opens the list, unless it stands within a name such as "Not Interested".
  if (key === " " || key === "Backspace" ? !begun.text : key.length > 1) return;
  // The browser's own lists would look for it as well.
  event.preventDefault();
  if (key === " ") event.stopPropagation();

  const isNative = field instanceof HTMLSelectElement;
  const toggle = () => flushSync(() => field.click());
  // It closes again before anybody sees it.
  const wasClosed = !isNative && field.ariaExpanded !== "true";
  if (wasClosed) toggle();
  const entries = isNative ? [...field.options] : shownEntries();
  const chosen = entries.findIndex(isChosen);
  const texts = entries.map((one) => (one.matches(":disabled") ? "" : one.textContent));
  const { place, ...word } = typeInList(texts, chosen, begun, key);
  typed = { ...word, at };
  const entry = entries[place] ?? (word.before === chosen ? undefined : entries[word.before]);
  if (entry) choose(entry);
  else if (wasClosed) toggle();
  if (place !== -1) return;
  if (word.before === -1 && chosen !== -1) (clear ?? pressCross)(field);
  if (word.text) noteUnnamed();
  return word.text;
}
