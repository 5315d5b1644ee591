import type { ReactNode } from "react";
import { flushSync } from "react-dom";
import { translate } from "#ui/i18n/index.ts";
import { enterField } from "./leadOn.ts";

/** The properties of a field whose text cannot be taken. The text stays on show, and `requireTakenTexts` stops the save. */
export const refusing = (fault: string | null) => ({ "data-refused": fault ?? undefined });

/**
 * The error of such a field. What it has against its text comes before what the form says, which has not got the text and
 * may call it missing. A text is marked once its field `isLeft`.
 */
export const shownError = (error: ReactNode, fault: string | false | null, isLeft?: boolean) =>
  fault && (error || isLeft) ? fault : error;

/** Opens the tab that hides the field. */
function reveal(field: HTMLElement): void {
  const tab = field.checkVisibility() ? null : field.closest("[role=tabpanel]")?.getAttribute("aria-labelledby");
  if (tab) flushSync(() => document.getElementById(tab)?.click());
}

/** A time is marked as a whole, around the fields of its parts. */
const FAULT = ":is([aria-invalid=true], [aria-invalid=true] input):enabled";

/** Leads to the first field that the form has marked, as what is typed next belongs there. */
export function enterFault(form?: ParentNode | null): void {
  const field = (form ?? document).querySelector<HTMLElement>(FAULT);
  if (!field) return;
  reveal(field);
  enterField(field);
}

/** The empty parts of a time of which others are filled. Its field hands on nothing until it is whole. */
const MISSING = ":is(:placeholder-shown, [value='--'])";
const REST_OF_TIME = `.mantine-TimePicker-fieldsGroup:has(> input:not(${MISSING})) > input${MISSING}`;

let refused: Element | undefined;

/** Whether the last save has led back to a field, which still refuses its text. */
export const wasRefused = (field: HTMLElement) => field === refused && field.dataset.refused !== undefined;

/**
 * Throws what a field of the form refuses: without its text, something else than what is on show would be saved. The text of
 * `kept` is not lost.
 */
export function requireTakenTexts(form?: ParentNode | null, kept?: Element | null): void {
  const fields = (form ?? document).querySelectorAll<HTMLInputElement>(
    `[data-refused], input[type=time], ${REST_OF_TIME}`,
  );
  // Likewise the browser's own time field.
  const field = [...fields].find(
    (one) => one !== kept && (one.dataset.refused || one.validity.badInput || one.matches(REST_OF_TIME)),
  );
  refused = field;
  if (!field) return;
  // A form that is drawn as busy on the way takes it off the field.
  const fault = field.dataset.refused ?? translate("Please enter a valid time");
  reveal(field);
  // A field is marked when it is left. Then it opens its list again, from which the right one may be chosen. One whose text
  // was erased is refused only until then.
  if (field.ariaInvalid !== "true" || (field.dataset.refused && !field.value)) flushSync(() => field.blur());
  enterField(field);
  throw new Error(fault);
}
