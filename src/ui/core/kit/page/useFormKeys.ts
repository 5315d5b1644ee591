import { useWindowEvent } from "@mantine/hooks";
import { isDialogOpen } from "../dialogs/Dialog.tsx";
import { isUnnamed } from "../fields/openAtEnter.ts";

const DROPDOWN = ".mantine-Popover-dropdown, .mantine-Menu-dropdown";
const MARKED_ENTRY = "[data-combobox-selected]";

const findShown = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].find((one) => one.checkVisibility());

/** The entry that a list has marked, for which it takes Enter. */
export const markedEntry = () => findShown(MARKED_ENTRY);

/** The keys of a form that fills a screen: Alt+Enter saves, and Escape cancels unless it has a dropdown to close. */
export function useFormKeys({ onSave, onCancel }: { onSave(): unknown; onCancel(): unknown }): void {
  function answer(event: KeyboardEvent) {
    if (event.repeat || isDialogOpen()) return;
    if (event.key === "Enter" && event.altKey) {
      // Saving now would leave out what a list has marked, or was asked for.
      if (markedEntry()?.matches(":not([data-combobox-active])") || isUnnamed()) return;
      event.preventDefault();
      // A row or a picker that has the focus must not take it for a plain Enter.
      event.stopPropagation();
      onSave();
    } else if (event.key === "Escape" && !findShown(DROPDOWN)) {
      onCancel();
    }
  }
  useWindowEvent("keydown", answer, { capture: true });
}
