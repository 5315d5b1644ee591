import { useWindowEvent } from "@mantine/hooks";
import { isDialogOpen } from "../dialogs/Dialog.tsx";

const OPEN_LIST = ":is([aria-expanded=true], [aria-activedescendant]):not([data-left])";
const DROPDOWNS = ".mantine-Popover-dropdown, .mantine-Menu-dropdown";

const isDropdownOpen = () => [...document.querySelectorAll(DROPDOWNS)].some((dropdown) => dropdown.checkVisibility());

/** The keys of a form that fills a screen: Alt+Enter saves, and Escape cancels unless it has a dropdown to close. */
export function useFormKeys({ onSave, onCancel }: { onSave(): unknown; onCancel(): unknown }): void {
  function answer(event: KeyboardEvent) {
    if (event.repeat || isDialogOpen()) return;
    if (event.key === "Enter" && event.altKey) {
      // An open list takes this Enter as its choice: saving now would leave out what was just typed or marked. A text that
      // has been refused is refused again.
      if (document.activeElement?.matches(OPEN_LIST)) return;
      event.preventDefault();
      // A row or a picker that has the focus must not take it for a plain Enter.
      event.stopPropagation();
      onSave();
    } else if (event.key === "Escape" && !isDropdownOpen()) {
      onCancel();
    }
  }
  useWindowEvent("keydown", answer, { capture: true });
}
