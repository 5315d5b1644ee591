import { errorMessage } from "#shared/errors.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import type { ProductGraph, VoucherGraph } from "#shared/records/index.ts";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import type { AppDispatch, AppThunk } from "#ui/core/store/store.ts";
import { loadParty } from "#ui/parties/index.ts";
import {
  addItem,
  type Bill,
  type BillRules,
  cartItemFromProduct,
  changeLine,
  checkSale,
  findDraft,
  type LineChange,
  memberPricing,
  offerDraft,
  reserveVoucherNumber,
  saveNewVoucher,
  selectBillRules,
  setFields,
  setParty,
  withItemsOf,
} from "#ui/vouchers/index.ts";
import { billFromDraft, changeBill, isForCounter } from "./bills.ts";
import { type Counter, counterChanged, selectCounter } from "./counterSlice.ts";
import { orderDiscountObstacle, switchOrderDiscount } from "./discounts.ts";
import { endCapture } from "./payment.ts";
import { activeTab, afterSale, createNewTab, maxOpenBills } from "./tabs.ts";

type Change<Value> = (value: Value, rules: BillRules) => Value;

const update =
  (change: Change<Counter>): AppThunk =>
  (dispatch, getState) => {
    const counter = selectCounter(getState());
    if (counter) dispatch(counterChanged(change(counter, selectBillRules(getState()))));
  };

/** Nothing changes while a save runs, so what is saved is what was on the screen. */
export const editCounter = (change: Change<Counter>) =>
  update((counter, rules) => (counter.saving ? counter : change(counter, rules)));

export const editBill = (change: Change<Bill>, tabId?: string) =>
  editCounter((counter, rules) => changeBill(counter, (bill) => change(bill, rules), tabId));

export const editLine = (key: number, change: LineChange) =>
  editBill((bill, rules) => changeLine(bill, key, change, rules));

function ringUp(counter: Counter, items: CartItem[], rules: BillRules): Counter {
  return changeBill(counter, (bill) => items.reduce((held, item) => addItem(held, item, rules), bill));
}

export const pickProduct = (product: ProductGraph) =>
  update((counter, rules) => {
    const item = cartItemFromProduct(product, "sales_invoice");
    return counter.saving
      ? { ...counter, waitingItems: [...counter.waitingItems, item] }
      : ringUp(counter, [item], rules);
  });

/** Takes back what a scan's keys have changed. Where that is nothing, nothing is drawn again. */
export const undoKeys = (undo: Change<Bill>) =>
  editCounter((counter, rules) => {
    const { bill } = activeTab(counter);
    const restored = undo(bill, rules);
    return restored === bill && !counter.capture ? counter : changeBill(endCapture(counter), () => restored);
  });

/** Opens, closes or takes up one of the bills, though not during a save. */
export const changeTabs =
  (change: Change<Counter>): AppThunk =>
  (dispatch, getState) => {
    if (selectCounter(getState())?.saving) notify.warning("Please wait…");
    else dispatch(update(change));
  };

/** For what hides fields of the bill: a text that one of them refuses would go with it, and count for nothing. */
export const keepingTexts =
  (hide: AppThunk<unknown>): AppThunk =>
  (dispatch) => {
    try {
      requireTakenTexts(document.querySelector("[role=dialog]"));
      dispatch(hide);
    } catch (error) {
      notify.error(errorMessage(error));
    }
  };

export const openTab = (): AppThunk => (dispatch, getState) => {
  if (selectCounter(getState())?.tabs.length === maxOpenBills) notify.info("Maximum 9 bills can be opened at once.");
  else dispatch(changeTabs(createNewTab));
};

export const showPartyPicker = (partyPickerOpen: boolean) => update((counter) => ({ ...counter, partyPickerOpen }));

/**
 * Changes a bill once `ask` has the answer, and holds back its save until then. The newest change counts, whichever answer
 * is there first. What is asked during a save is for the next bill.
 */
const changeLater =
  (ask: (dispatch: AppDispatch) => Promise<Change<Bill>>): AppThunk =>
  (dispatch, getState) => {
    const counter = selectCounter(getState());
    if (!counter) return;
    const { activeTabId, arriving: earlier, saving } = counter;

    async function arrive() {
      const change = await ask(dispatch);
      await earlier;
      if (saving && !(await saving)) return;
      dispatch(update((held, rules) => changeBill(held, (bill) => change(bill, rules), activeTabId)));
    }
    const arriving = arrive().catch((error) => notify.error(errorMessage(error)));
    dispatch(update((held) => ({ ...held, arriving })));
  };

export const chooseParty = (partyId: number) =>
  changeLater(async (dispatch) => {
    const pricing = dispatch(memberPricing.fetch(partyId))
      .unwrap()
      .catch(() => null);
    const party = await dispatch(loadParty(partyId)).unwrap();
    const found = await pricing;
    return (bill, rules) => setFields(setParty(bill, party, rules), { memberPricing: found });
  });

export const numberBill = () =>
  changeLater(async (dispatch) => {
    const reserved = await dispatch(reserveVoucherNumber("sales_invoice"));
    return (bill) => ({ ...bill, voucher_number: bill.voucher_number || reserved });
  });

export const askOrderDiscount =
  (isOn: boolean): AppThunk =>
  (dispatch, getState) => {
    const counter = selectCounter(getState());
    const obstacle = counter && isOn && orderDiscountObstacle(activeTab(counter).bill, counter.screen);
    if (obstacle) notify.warning(obstacle);
    else dispatch(editBill((bill) => switchOrderDiscount(bill, isOn)));
  };

/** Offers the unfinished sale, if there is one, for the given tab. */
export const resumeDraft =
  (tabId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const draft = await dispatch(findDraft("sales_invoice"));
    const isStillOpen = selectCounter(getState())?.activeTabId === tabId;
    if (!draft || !isForCounter(draft) || !isStillOpen) return;
    if (await offerDraft(draft, "An unfinished POS sale was found. Resume it?")) {
      dispatch(editBill((bill) => withItemsOf(bill, billFromDraft(draft)), tabId));
    }
  };

export const dismissError = () => update((counter) => ({ ...counter, error: "" }));

/** Once goods are scanned during a save, payment and save keys are meant for the next bill, and come too early. */
function isTooEarly({ saving, waitingItems }: Counter): boolean {
  const isForNext = saving !== null && waitingItems.length > 0;
  if (isForNext) notify.warning("Please wait…");
  return isForNext;
}

export const editPayment =
  (change: Change<Counter>): AppThunk =>
  (dispatch, getState) => {
    const counter = selectCounter(getState());
    if (counter && !isTooEarly(counter)) dispatch(editCounter(change));
  };

/** Saves the active bill and starts the next. Answers null, having said why, when the bill stays. */
export const submitBill = (): AppThunk<Promise<VoucherGraph | null>> => async (dispatch, getState) => {
  const opened = selectCounter(getState());
  if (!opened || isTooEarly(opened) || opened.saving) return null;
  const { activeTabId: id, arriving } = opened;
  const finish = (change: (held: Counter) => Counter) =>
    update((held, rules) => {
      // The screen may have been left and opened again meanwhile.
      if (held.activeTabId !== id) return held;
      return ringUp({ ...change(held), saving: null, waitingItems: [] }, held.waitingItems, rules);
    });

  async function save() {
    await arriving;
    const counter = selectCounter(getState());
    if (counter?.activeTabId !== id) return null;
    const { bill } = activeTab(counter);
    try {
      requireTakenTexts();
      dispatch(checkSale(bill));
    } catch (error) {
      dispatch(finish((held) => held));
      notify.error(errorMessage(error));
      return null;
    }
    try {
      const voucher = await dispatch(saveNewVoucher(bill));
      dispatch(finish(afterSale));
      notify.success("Sales Created Successfully");
      return voucher;
    } catch (error) {
      dispatch(finish((held) => ({ ...held, error: errorMessage(error) })));
      return null;
    }
  }

  const saving = save();
  // A party picker that is opened during the save is for the next bill.
  dispatch(counterChanged({ ...opened, saving, partyPickerOpen: false, error: "" }));
  return saving;
};

/** Whether the active bill has goods on it. */
export const isBillStarted = (): AppThunk<boolean> => (_, getState) => {
  const counter = selectCounter(getState());
  return counter !== null && activeTab(counter).bill.lines.length > 0;
};
