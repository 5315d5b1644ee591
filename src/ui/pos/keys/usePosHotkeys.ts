/*
 * Builds a table from key chords to actions for the current counter and hands it to useShortcuts,
 * which listens on the window. Apart from saving, which is left to the caller's onSave, the
 * actions mostly dispatch changes to the tabs, the bill, the payment or the counter. The chords of
 * the payment modes come from posPaymentModes, the same list that the payment pad draws its
 * buttons from.
 */
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { changeTabs, editBill, editCounter, editPayment, keepingTexts, showPartyPicker } from "../engine/actions.ts";
import type { Counter } from "../engine/counterSlice.ts";
import { endCapture, posPaymentModes, startCapture } from "../engine/payment.ts";
import { changeTab, closeTab, switchTabByOffset } from "../engine/tabs.ts";
import { askForCustomer, openNext } from "../panel/CustomerPicker.tsx";
import { focusProductSearch } from "./focus.ts";
import { useShortcuts } from "./useShortcuts.ts";

const togglePriceEdit = (counter: Counter) =>
  changeTab(counter, counter.activeTabId, (tab) => ({ ...tab, allowPriceEdit: !tab.allowPriceEdit }));

/** The shortcuts of both point-of-sale screens. */
export function usePosHotkeys(
  { partyPickerOpen, capture }: Counter,
  onSave: () => unknown,
  uncover?: (chord: string) => boolean,
): void {
  const dispatch = useAppDispatch();
  // Returns the handler instead of running it, so that the table can hold moveTo(-1) and moveTo(1)
  // directly.
  const moveTo = (offset: number) => () =>
    dispatch(keepingTexts(changeTabs((counter) => switchTabByOffset(counter, offset))));
  const payments = posPaymentModes.map(({ code, shortcut }) => [
    shortcut,
    () => dispatch(editPayment((counter) => startCapture(counter, code))),
  ]);

  // Escape takes away one layer at a press. With the picker open during a capture, the first press
  // closes the picker and the capture waits for the second.
  function cancel() {
    if (partyPickerOpen) dispatch(showPartyPicker(false));
    else if (capture) dispatch(editCounter(endCapture));
    // Runs in each case, so Escape brings the keyboard back to the search even when nothing was
    // open.
    focusProductSearch();
  }

  // The payment chords are spread first, so a fixed chord below wins if a mode ever has the same
  // one.
  const shortcuts = {
    ...Object.fromEntries(payments),
    F2: () => dispatch(askForCustomer()),
    F3: focusProductSearch,
    "Ctrl+S": onSave,
    "Ctrl+Enter": onSave,
    // While a saved bill is on show, its dialog answers this key.
    "Ctrl+P": () => notify.info("Save invoice first to preview/print."),
    "Ctrl+N": () => dispatch(openNext()),
    "Ctrl+W": () => dispatch(changeTabs((counter) => closeTab(counter, counter.activeTabId))),
    "Ctrl+ArrowLeft": moveTo(-1),
    "Ctrl+Shift+ArrowLeft": moveTo(-1),
    "Ctrl+ArrowRight": moveTo(1),
    "Ctrl+Shift+ArrowRight": moveTo(1),
    // The discounts stay: the customer was promised those of the price lists.
    "Alt+D": () => dispatch(keepingTexts(editBill((bill) => ({ ...bill, discountEnabled: !bill.discountEnabled })))),
    "Alt+Shift+E": () => dispatch(keepingTexts(editCounter(togglePriceEdit))),
    Escape: cancel,
  };
  useShortcuts(shortcuts, uncover);
}
