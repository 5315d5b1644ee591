import type { SyntheticEvent } from "react";

type Entered = SyntheticEvent<HTMLInputElement>;

/** The fields that were entered, and neither typed into nor clicked since. */
const fresh = new WeakSet<HTMLInputElement>();

/**
 * For a field of a figure: what is typed takes the place of the figure on show, whichever way the field is entered. The
 * program may have entered it ahead of the click; a second click sets the cursor.
 */
export const selectFigure = {
  onFocusCapture({ currentTarget }: Entered) {
    fresh.add(currentTarget);
    currentTarget.select();
  },
  onInputCapture({ currentTarget }: Entered) {
    fresh.delete(currentTarget);
  },
  onClickCapture({ currentTarget }: Entered) {
    const { selectionStart, selectionEnd } = currentTarget;
    if (fresh.delete(currentTarget) && selectionStart === selectionEnd) currentTarget.select();
  },
};
