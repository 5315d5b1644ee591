import type { KeyboardEvent, MouseEvent, SyntheticEvent } from "react";

type Entered = SyntheticEvent<HTMLInputElement>;

/** The fields that were entered, or ended by Enter, and neither typed into nor clicked since. */
const fresh = new WeakSet<HTMLInputElement>();
/** The field in which somebody was typing when they went to another window. */
let interrupted: Element | null = null;

/** Has what is typed next take the place of the text, also after a click. */
export function selectWhole(field: HTMLInputElement): void {
  fresh.add(field);
  field.select();
}

/**
 * For a field of a figure, a date or a picked name: what is typed takes the place of the one on show, whichever way the field
 * is entered, and also after Enter, which ends it. The program may have entered the field ahead of the click; a second click
 * sets the cursor.
 */
export const selectFigure = {
  onBlurCapture({ currentTarget }: Entered) {
    const { value, selectionStart, selectionEnd } = currentTarget;
    const isWhole = selectionStart === 0 && selectionEnd === value.length;
    interrupted = document.activeElement === currentTarget && !isWhole ? currentTarget : null;
  },
  onFocusCapture({ currentTarget }: Entered) {
    if (interrupted === currentTarget) return;
    fresh.add(currentTarget);
    // Under the mouse, the click decides: the user may drag over a part of the figure.
    if (!currentTarget.matches(":active")) currentTarget.select();
  },
  onKeyDownCapture({ key, currentTarget }: KeyboardEvent<HTMLInputElement>) {
    if (key === "Enter") selectWhole(currentTarget);
  },
  onInputCapture({ currentTarget }: Entered) {
    fresh.delete(currentTarget);
  },
  onMouseDownCapture({ currentTarget, button }: MouseEvent<HTMLInputElement>) {
    const isEntry = fresh.has(currentTarget) || document.activeElement !== currentTarget;
    if (!isEntry || button !== 0) return;
    // Otherwise the browser takes the drag for one that moves the selected figure. Where a checkbox or a button has had the
    // keyboard since, that figure is still selected on the page.
    getSelection()?.removeAllRanges();
    currentTarget.setSelectionRange(0, 0);
  },
  onClickCapture({ currentTarget }: Entered) {
    const { selectionStart, selectionEnd } = currentTarget;
    if (fresh.delete(currentTarget) && selectionStart === selectionEnd) currentTarget.select();
  },
  /** The browser would mark a part of ".5" alone. */
  onDoubleClickCapture: ({ currentTarget }: Entered) => currentTarget.select(),
};
