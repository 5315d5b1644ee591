import type { KeyboardEvent } from "react";
import { flushSync } from "react-dom";
import { chordOf } from "../page/chords.ts";
import { markedEntry } from "../page/useFormKeys.ts";
import { isInForm, leadOn } from "./leadOn.ts";

/** After a longer pause, a letter begins another word. */
const PAUSE_MS = 1000;

let typed: { text: string; at: number; field?: Element } = { text: "", at: 0 };

/** The first entry that begins with the text. One letter, also pressed again, goes on from the entry that is chosen. */
function findEntry(options: HTMLElement[], text: string): HTMLElement | undefined {
  const isOneLetter = new Set(text).size === 1;
  const wanted = isOneLetter ? text.slice(0, 1) : text;
  const next = isOneLetter ? options.findIndex((option) => option.ariaSelected === "true") + 1 : 0;
  return [...options.slice(next), ...options].find((option) =>
    option.textContent.trim().toLowerCase().startsWith(wanted),
  );
}

/** Enter takes what the list has marked, and leads on. Once an entry is chosen by its letters, it does what it does in other fields. */
function endChoice(event: KeyboardEvent<HTMLInputElement>): void {
  const field = event.currentTarget;
  if (chordOf(event) !== "Enter" || !isInForm(field)) return;
  const isOpen = field.ariaExpanded === "true";
  const entry = isOpen && markedEntry();
  if (entry) flushSync(() => entry.click());
  else if (isOpen || !field.readOnly) return;
  // The library would open the list again.
  event.stopPropagation();
  if (!entry && field.form) return;
  event.preventDefault();
  leadOn(field);
}

/** Chooses an entry of a list that cannot be searched by its first letters, as the browser's own lists do. */
export function chooseByLetter(event: KeyboardEvent<HTMLInputElement>): void {
  const { timeStamp: at, currentTarget: field, key } = event;
  if (key === "Enter") endChoice(event);
  if (!field.readOnly || event.ctrlKey || event.altKey || event.metaKey) return;
  // Whoever leaves the field and comes back begins another word.
  if (key === "Tab") typed.text = "";
  const begun = typed.field === field && at - typed.at < PAUSE_MS ? typed.text : "";
  // A space opens the list, unless it stands within a name such as "Not Interested".
  if (key.length > 1 || (key === " " && !begun)) return;
  if (key === " ") event.stopPropagation();
  const letter = key.toLowerCase();
  const text = begun + letter;

  const toggle = () => flushSync(() => field.click());
  // The entries are drawn only while the list is open. It closes again before anybody sees it.
  const wasClosed = field.ariaExpanded !== "true";
  if (wasClosed) toggle();
  const options = [...document.querySelectorAll<HTMLElement>("[role=option]")].filter((one) => one.checkVisibility());
  const entry = findEntry(options, text);
  // Whoever corrects "upi" at once types "card" right behind it.
  const chosen = entry ?? findEntry(options, letter);
  typed = { text: entry ? text : letter, at, field };
  if (chosen) chosen.click();
  else if (wasClosed) toggle();
}
