import { errorMessage } from "#shared/errors.ts";
import type { VoucherGraph } from "#shared/records/index.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import type { PaperWidth } from "#ui/invoices/index.ts";
import { printReceipt } from "#ui/invoices/index.ts";
import {
  type Bill,
  billTotals,
  checkSale,
  confirmPrices,
  isOwedByNobody,
  openRestMessage,
  saveNewVoucher,
} from "#ui/vouchers/index.ts";
import { endSave, leaveSearch, showPartyPicker, tellIfTooEarly, update } from "./actions.ts";
import { type PosBillTab, selectCounter } from "./counterSlice.ts";
import { isBilled } from "./ringUp.ts";
import { activeTab, changeTab } from "./tabs.ts";

/** Asks about what is not on the bill, though not again once that is meant. */
const confirmWithout =
  ({ id, bill, ...tab }: PosBillTab): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const missed = tab.missed.filter((text) => !bill.lines.some((line) => isBilled(text, line)));
    if (tab.halfName) missed.push(tab.halfName);
    if (missed.length === 0) return true;
    // What was typed is not translated.
    const message = [missed.join(", ")];
    const isMeant = await confirm({ title: "Not on the bill", message, confirmLabel: "Save anyway", danger: true });
    if (isMeant) dispatch(update((counter) => changeTab(counter, id, (tab) => ({ ...tab, missed: [], halfName: "" }))));
    return isMeant;
  };

/** Saves the active bill with `save` and starts the next. Answers null when the bill stays, with the reason above it. */
export const submitBill =
  <Saved>(save: (bill: Bill) => AppThunk<Promise<Saved>>): AppThunk<Promise<Saved | null>> =>
  async (dispatch, getState) => {
    const opened = selectCounter(getState());
    if (!opened || tellIfTooEarly(opened) || opened.saving) return null;
    leaveSearch();
    const { activeTabId: id, arriving } = opened;

    async function run() {
      await arriving;
      const counter = selectCounter(getState());
      // The screen may have been left and opened again meanwhile, here and below.
      if (counter?.activeTabId !== id) return null;
      const tab = activeTab(counter);
      const { bill } = tab;
      let saved: Saved | null = null;
      try {
        requireTakenTexts();
        // A party picker that is opened from now on is for the next bill.
        dispatch(showPartyPicker(false));
        if ((await dispatch(confirmWithout(tab))) && (await confirmPrices({ bill })))
          saved = await dispatch(save(bill));
      } catch (error) {
        const message = errorMessage(error);
        // Whoever does not look would put the next customer's goods on the bill. An empty one has no goods to lose.
        if (selectCounter(getState())?.activeTabId !== id || bill.lines.length === 0) notify.error(message);
        else dispatch(update((held) => ({ ...held, error: message })));
      }
      dispatch(update((held, rules) => (held.activeTabId === id ? endSave(held, saved !== null, rules) : held)));
      return saved;
    }

    const saving = run();
    dispatch(update((counter) => ({ ...counter, saving, error: "" })));
    return saving;
  };

/** Asks about a bill that leaves money open, and has no customer who could owe it. */
export async function confirmUnpaid(bill: Bill): Promise<boolean> {
  if (!isOwedByNobody(bill)) return true;
  return confirm({
    title: "Not paid?",
    message:
      billTotals(bill).receivedNow > 0
        ? openRestMessage
        : "No customer is named who could be asked for the money. To take it now, cancel, and press F5 for cash, F6 for card or F7 for UPI.",
    confirmLabel: "Save as unpaid",
    danger: true,
  });
}

const storeInvoice =
  (bill: Bill): AppThunk<Promise<VoucherGraph | null>> =>
  async (dispatch) => {
    dispatch(checkSale(bill));
    if (!(await confirmUnpaid(bill))) return null;
    const voucher = await dispatch(saveNewVoucher(bill));
    notify.success("Sales Created Successfully");
    return voucher;
  };

export const saveInvoice = () => submitBill(storeInvoice);

/** Saves, then prints without a dialog. The next bill does not wait for the printer. */
export const saveAndPrint =
  (paper: PaperWidth = "58mm"): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const voucher = await dispatch(saveInvoice());
    if (!voucher) return;
    // This notice covers the one about the sale, which a cashier who sees an error alone would enter again.
    dispatch(printReceipt(voucher, paper)).catch((error) =>
      notify.warning(`${translate("Sales Created Successfully")}. ${translate(errorMessage(error))}`),
    );
  };
