import { errorMessage } from "#shared/errors.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import type { ProductGraph } from "#shared/records/index.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { products } from "#ui/catalogue/index.ts";
import { enterField } from "#ui/core/kit/fields/leadOn.ts";
import { isName } from "#ui/core/kit/fields/matching.ts";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import type { AppDispatch, AppThunk, RootState } from "#ui/core/store/store.ts";
import { loadParty } from "#ui/parties/index.ts";
import {
  applyRules,
  type Bill,
  type BillRules,
  cartItemFromProduct,
  changeLine,
  findDraft,
  type LineChange,
  memberPricing,
  offerDraft,
  reserveVoucherNumber,
  selectBillRules,
  setFields,
  setParty,
  withItemsOf,
} from "#ui/vouchers/index.ts";
import { filledSearch, isNameBegun } from "../keys/focus.ts";
import { changeBill, endPaymentAhead } from "./bills.ts";
import { type Counter, counterChanged, selectCounter } from "./counterSlice.ts";
import { orderDiscountObstacle, switchOrderDiscount } from "./discounts.ts";
import { endCapture, receiveExact } from "./payment.ts";
import { ringUp } from "./ringUp.ts";
import { activeTab, afterSale, changeTab, createNewTab } from "./tabs.ts";

export type Change<Value> = (value: Value, rules: BillRules) => Value;

/** The quick bill sells at the products' own prices. */
function selectRules(state: RootState): BillRules {
  const rules = selectBillRules(state);
  return selectCounter(state)?.screen === "quickBill" ? { ...rules, priceListItems: [] } : rules;
}

export const update =
  (change: Change<Counter>): AppThunk =>
  (dispatch, getState) => {
    const counter = selectCounter(getState());
    if (counter) dispatch(counterChanged(change(counter, selectRules(getState()))));
  };

/** Nothing changes while a save runs, so what is saved is what was on the screen. */
export const editCounter = (change: Change<Counter>) =>
  update((counter, rules) => (counter.saving ? counter : change(counter, rules)));

export const editBill = (change: Change<Bill>, tabId?: string) =>
  editCounter((counter, rules) => changeBill(counter, (bill) => change(bill, rules), tabId));

export const editLine = (key: number, change: LineChange) =>
  editBill((bill, rules) => changeLine(bill, key, change, rules));

/** Takes goods, or a text that names none, for the open bill. During a save, that is the next one. */
const enter = (named: CartItem | string) =>
  update((counter, rules) =>
    counter.saving ? { ...counter, waitingItems: [...counter.waitingItems, named] } : ringUp(counter, [named], rules),
  );

/** Adds one unit. */
export const pickProduct = (product: ProductGraph) => enter(cartItemFromProduct(product, "sales_invoice"));

/** Whether the bill still lacks what a text was meant for. */
export const isMissed =
  (text: string): AppThunk<boolean> =>
  (_, getState) => {
    const counter = selectCounter(getState());
    return counter !== null && activeTab(counter).missed.includes(text);
  };

/** Whoever does not look goes on with the next goods, so the save asks about what named none. */
export const keepMissed =
  (text: string): AppThunk =>
  (dispatch) => {
    // While a bill is saved, its last text may still be on show.
    if (isName(text) && !dispatch(isMissed(text))) dispatch(enter(text));
  };

/** For a scanned code that no goods have. A figure or a Delete behind it is not for the goods before it. */
export const missCode =
  (code: string): AppThunk =>
  (dispatch) => {
    dispatch(keepMissed(code));
    dispatch(editCounter((counter) => changeTab(counter, counter.activeTabId, (tab) => ({ ...tab, namedKey: null }))));
  };

/** For a text that was taken back, or has found its goods after all. */
export const forgetMissed = (text: string) =>
  editCounter((counter) =>
    changeTab(counter, counter.activeTabId, (tab) => ({ ...tab, missed: tab.missed.filter((one) => one !== text) })),
  );

/**
 * The row of the goods that were named last, or else the last one. During a save, there is none to be changed. Undefined
 * where the last goods are still missing.
 */
export const namedRow = (): AppThunk<HTMLElement | null | undefined> => (_, getState) => {
  const counter = selectCounter(getState());
  if (!counter || counter.saving) return null;
  const { bill, namedKey } = activeTab(counter);
  if (namedKey === null) return undefined;
  const line = bill.lines.find(({ key }) => key === namedKey) ?? bill.lines.at(-1);
  return document.querySelector<HTMLElement>(`tr[data-line="${line?.key}"]`);
};

/** Has a search keep what is typed there with its bill. What is typed next takes the place of the text. */
export function leaveSearch(): void {
  const field = filledSearch();
  if (!field) return;
  field.blur();
  enterField(field);
}

/** Takes back what a scan's keys have changed. Where that is nothing, nothing is drawn again. */
export const undoKeys = (undo: Change<Bill>) =>
  editCounter((counter, rules) => {
    const { bill } = activeTab(counter);
    const restored = undo(bill, rules);
    return restored === bill && !counter.capture ? counter : changeBill(endCapture(counter), () => restored);
  });

/** Opens, closes or takes up one of the bills, though not during a save. Answers whether it has. */
export const changeTabs =
  (change: Change<Counter>): AppThunk<boolean> =>
  (dispatch, getState) => {
    const isSaving = Boolean(selectCounter(getState())?.saving);
    if (isSaving) notify.warning("Please wait…");
    else {
      leaveSearch();
      dispatch(update(change));
    }
    return !isSaving;
  };

/** For what hides fields of the bill: a text that one of them refuses would go with it, and count for nothing. */
export const keepingTexts =
  (hide: AppThunk<unknown>, kept?: Element | null): AppThunk =>
  (dispatch) => {
    try {
      requireTakenTexts(document.querySelector("[role=dialog]"), kept);
      dispatch(hide);
    } catch (error) {
      notify.error(errorMessage(error));
    }
  };

export const openTab = (): AppThunk<boolean> => (dispatch, getState) => {
  const before = selectCounter(getState())?.activeTabId;
  if (!dispatch(changeTabs(createNewTab))) return false;
  const isFull = selectCounter(getState())?.activeTabId === before;
  if (isFull) notify.info("Maximum 9 bills can be opened at once.");
  return !isFull;
};

export const showPartyPicker = (partyPickerOpen: boolean) => update((counter) => ({ ...counter, partyPickerOpen }));

/** The counter as a save leaves it, with what was scanned meanwhile. */
export function endSave(counter: Counter, isStored: boolean, rules: BillRules): Counter {
  const next = isStored ? afterSale(counter) : counter;
  return ringUp({ ...next, saving: null, waitingItems: [] }, counter.waitingItems, rules);
}

/**
 * Changes a bill once `ask` has the answer, and holds back its save until then. The newest change counts, whichever answer
 * is there first. What is asked during a save is for the next bill.
 */
export const changeLater =
  (ask: (bill: Bill, dispatch: AppDispatch) => Promise<Change<Bill> | undefined>): AppThunk =>
  (dispatch, getState) => {
    const counter = selectCounter(getState());
    if (!counter) return;
    const { activeTabId, arriving: earlier, saving } = counter;
    const { bill } = activeTab(saving ? endSave(counter, true, selectRules(getState())) : counter);

    async function arrive() {
      const change = await ask(bill, dispatch);
      await earlier;
      if (!change || (saving && !(await saving))) return;
      dispatch(update((held, rules) => changeBill(held, (open) => change(open, rules), activeTabId)));
    }
    const arriving = arrive().catch((error) => notify.error(errorMessage(error)));
    dispatch(update((held) => ({ ...held, arriving })));
  };

export const chooseParty = (partyId: number) =>
  changeLater(async ({ party: named }, dispatch) => {
    // At once: a payment that is taken while the party is read is the party's own.
    if (named?.id !== partyId) dispatch(editBill(endPaymentAhead));
    const pricing = dispatch(memberPricing.fetch(partyId))
      .unwrap()
      .catch(() => null);
    const party = await dispatch(loadParty(partyId)).unwrap();
    const found = await pricing;
    return (bill, rules) => setFields(setParty(bill, party, rules), { memberPricing: found });
  });

export const numberBill = () =>
  changeLater(async (_, dispatch) => {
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

/** Offers a counter's unfinished sale, if there is one, for the given tab. An invoice that was left is its form's. */
export const resumeDraft =
  (tabId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const draft = await dispatch(findDraft("sales_invoice"));
    const isStillOpen = selectCounter(getState())?.activeTabId === tabId;
    if (!draft?.isFromCounter || !isStillOpen) return;
    if (await offerDraft(draft, "An unfinished POS sale was found. Resume it?")) {
      dispatch(editBill((bill, rules) => applyRules(withItemsOf(bill, draft), rules), tabId));
    }
  };

export const dismissError = () => update((counter) => ({ ...counter, error: "" }));

/** Once goods are scanned during a save, what else is entered is meant for the next bill, and comes too early. Says so. */
export function tellIfTooEarly({ saving, waitingItems }: Counter): boolean {
  const isForNext = saving !== null && waitingItems.length > 0;
  if (isForNext) notify.warning("Please wait…");
  return isForNext;
}

export const editPayment =
  (change: Change<Counter>): AppThunk =>
  (dispatch, getState) => {
    const counter = selectCounter(getState());
    if (counter && !tellIfTooEarly(counter)) dispatch(editCounter(change));
  };

/** A figure that turns out to begin the name of goods is no amount. Answers it for their search. */
export const yieldFigure =
  (letter: string): AppThunk<string> =>
  (dispatch, getState) => {
    const figure = selectCounter(getState())?.capture?.text ?? "";
    const begun = matchKey(figure + letter);
    const goods = figure ? products.select(getState()).data?.products : [];
    if (!goods?.some(({ name }) => matchKey(name).startsWith(begun))) return "";
    dispatch(editCounter((counter) => receiveExact({ ...counter, capture: null })));
    return figure;
  };

/** Whether the active bill has goods on it, or somebody names its goods or customer. */
export const isBillStarted = (): AppThunk<boolean> => (_, getState) => {
  const counter = selectCounter(getState());
  return counter !== null && (activeTab(counter).bill.lines.length > 0 || counter.partyPickerOpen || isNameBegun());
};
