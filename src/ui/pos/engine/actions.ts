import { errorMessage } from "#shared/errors.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import type { ProductGraph, VoucherGraph } from "#shared/records/index.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import type { AppThunk } from "#ui/core/store/store.ts";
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
  offerDraft,
  reserveVoucherNumber,
  saveNewVoucher,
  selectBillRules,
  setParty,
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
  update((counter, rules) => (counter.submitting ? counter : change(counter, rules)));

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
    return counter.submitting
      ? { ...counter, waitingItems: [...counter.waitingItems, item] }
      : ringUp(counter, [item], rules);
  });

/** Puts the bill back as it was before a scan's keys. Where they have changed nothing, nothing is drawn again. */
export const restoreBill = (before: Bill) =>
  editCounter((counter) => {
    const isSame = !counter.capture && activeTab(counter).bill === before;
    return isSame ? counter : changeBill(endCapture(counter), () => before);
  });

export const openTab = (): AppThunk => (dispatch, getState) => {
  if (selectCounter(getState())?.tabs.length === maxOpenBills) notify.info("Maximum 9 bills can be opened at once.");
  else dispatch(editCounter(createNewTab));
};

export const showPartyPicker = (partyPickerOpen: boolean) => update((counter) => ({ ...counter, partyPickerOpen }));

/** The latest choice of a party, which has to be read first. A save waits for it, or the last party would be billed. */
let partyChange: Promise<unknown> = Promise.resolve();

export const chooseParty =
  (partyId: number): AppThunk =>
  (dispatch, getState) => {
    const tabId = selectCounter(getState())?.activeTabId;
    partyChange = dispatch(loadParty(partyId))
      .unwrap()
      .then((party) => dispatch(editBill((bill, rules) => setParty(bill, party, rules), tabId)))
      .catch((error) => notify.error(errorMessage(error)));
  };

export const askOrderDiscount =
  (isOn: boolean): AppThunk =>
  (dispatch, getState) => {
    const counter = selectCounter(getState());
    const obstacle = counter && isOn && orderDiscountObstacle(activeTab(counter).bill, counter.screen);
    if (obstacle) notify.warning(obstacle);
    else dispatch(editBill((bill) => switchOrderDiscount(bill, isOn)));
  };

export const numberBill =
  (tabId: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const reserved = await dispatch(reserveVoucherNumber("sales_invoice"));
    dispatch(editBill((bill) => ({ ...bill, voucher_number: bill.voucher_number || reserved }), tabId));
  };

/** Offers the unfinished sale, if there is one, for the given tab. */
export const resumeDraft =
  (tabId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const draft = await dispatch(findDraft("sales_invoice"));
    const isStillOpen = selectCounter(getState())?.activeTabId === tabId;
    if (!draft || !isForCounter(draft) || !isStillOpen) return;
    if (await offerDraft(draft, "An unfinished POS sale was found. Resume it?")) {
      dispatch(editBill(() => billFromDraft(draft), tabId));
    }
  };

export const dismissError = () => update((counter) => ({ ...counter, error: "" }));

/** Saves the active bill and starts the next. Answers null, having said why, when the bill stays. */
export const submitBill = (): AppThunk<Promise<VoucherGraph | null>> => async (dispatch, getState) => {
  await partyChange;
  const counter = selectCounter(getState());
  if (!counter || counter.submitting) return null;
  const { id, bill } = activeTab(counter);
  try {
    dispatch(checkSale(bill));
  } catch (error) {
    notify.error(errorMessage(error));
    return null;
  }

  const finish = (change: (saving: Counter) => Counter) =>
    update((saving, rules) => {
      // The screen may have been left and opened again meanwhile.
      if (saving.activeTabId !== id) return saving;
      return ringUp({ ...change(saving), submitting: false, waitingItems: [] }, saving.waitingItems, rules);
    });
  dispatch(counterChanged({ ...counter, submitting: true, error: "" }));
  try {
    const voucher = await dispatch(saveNewVoucher(bill));
    dispatch(finish(afterSale));
    notify.success("Sales Created Successfully");
    return voucher;
  } catch (error) {
    dispatch(finish((saving) => ({ ...saving, error: errorMessage(error) })));
    return null;
  }
};
