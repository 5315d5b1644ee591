import type { MouseEvent } from "react";
import { translate } from "#ui/i18n/index.ts";

/** The cross in a field. It is no stop of the Tab key, and hands the keyboard to its field, as it goes once it is pressed. */
export const clearButton = () => ({
  "aria-label": translate("Clear"),
  tabIndex: -1,
  onMouseDown(event: MouseEvent<HTMLElement>) {
    event.preventDefault();
    event.currentTarget.closest("[data-with-right-section]")?.querySelector("input")?.focus();
  },
});
