import { useDebouncedCallback, useWindowEvent } from "@mantine/hooks";
import { type ComponentType, useEffect, useLayoutEffect, useMemo, useState } from "react";
import { confirmDiscard } from "#ui/core/kit/dialogs/confirm.tsx";
import { useCollapsedSidebar } from "#ui/core/kit/page/useCollapsedSidebar.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { partyChoices } from "#ui/parties/index.ts";
import {
  applyRules,
  type Bill,
  type BillTotals,
  billTotals,
  discardDraft,
  setFields,
  useBillRules,
  useDraftAutosave,
  useMemberPricing,
  usePresentParty,
  withPresentParty,
} from "#ui/vouchers/index.ts";
import { focusProductSearch } from "../keys/focus.ts";
import { useCounterToasts } from "../panel/useCounterToasts.ts";
import { editBill, numberBill, resumeDraft, tellIfTooEarly } from "./actions.ts";
import { type Counter, type CounterScreen, counterChanged, selectCounter } from "./counterSlice.ts";
import { activeTab, openCounter } from "./tabs.ts";

/** Longer than a scanner takes from one key to the next. */
const SCAN_MS = 100;

/** What a screen draws: the counter, its active bill and that bill's figures. */
export interface PosView {
  counter: Counter;
  bill: Bill;
  totals: BillTotals;
}

interface PosEngineProps {
  screen: CounterScreen;
  View: ComponentType<PosView>;
}

function RunningCounter({ counter, View }: Pick<PosEngineProps, "View"> & { counter: Counter }) {
  const dispatch = useAppDispatch();
  const rules = useBillRules();
  const { screen, saving } = counter;
  const { id: tabId, bill } = activeTab(counter);
  const totals = useMemo(() => billTotals(bill), [bill]);

  const [firstTabId] = useState(tabId);
  // Never on the quick bill, which has no draft, no number ahead of its save, and no customers to choose from.
  const [isDraftSettled, setDraftSettled] = useState(false);
  useEffect(() => {
    if (screen !== "quickBill") void dispatch(resumeDraft(firstTabId)).then(() => setDraftSettled(true));
  }, [dispatch, screen, firstTabId]);
  useDraftAutosave(isDraftSettled && !saving ? bill : null);

  // A resumed bill brings its number along, so none is spent before the draft is settled.
  const unnumberedTabId = isDraftSettled && !bill.voucher_number ? tabId : null;
  useEffect(() => {
    if (unnumberedTabId) dispatch(numberBill());
  }, [dispatch, unnumberedTabId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: new rules are a reason to apply them
  useEffect(() => void dispatch(editBill(applyRules, tabId)), [dispatch, rules, tabId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab is a reason to go back to the search
  useEffect(focusProductSearch, [tabId]);

  // Read ahead, so that F2 finds the customers there, but behind the goods, the draft and the number.
  useQuery(partyChoices, isDraftSettled ? undefined : skip);

  usePresentParty(bill, (present) => dispatch(editBill((held, current) => withPresentParty(held, present, current))));
  useMemberPricing(bill, (memberPricing) => dispatch(editBill((held) => setFields(held, { memberPricing }))));

  // Only the active bill has a draft: the others end with the screen.
  useNavigationGuard(
    () => counter.tabs.some((tab) => tab.bill.lines.length > 0),
    async () => {
      if (!(await confirmDiscard())) return false;
      await discardDraft(bill);
      return true;
    },
  );
  useCounterToasts(screen);

  // A scan's keys may come into a field, too. By the time this speaks, its product waits for the next bill.
  const tellOfFigure = useDebouncedCallback((before: Counter) => {
    if (counter.waitingItems.length <= before.waitingItems.length) tellIfTooEarly(before);
  }, SCAN_MS);
  // Nothing changes while a save runs. A figure that is typed then would be on show, but not on the bill.
  useWindowEvent(
    "beforeinput",
    (event) => {
      const field = event.target;
      if (!saving || !(field instanceof HTMLInputElement)) return;
      if (field.inputMode !== "decimal" || field.closest("[role=dialog]")) return;
      event.preventDefault();
      tellOfFigure(counter);
    },
    { capture: true },
  );

  return <View counter={counter} bill={bill} totals={totals} />;
}

/** Runs the counter under a screen: its open bills live as long as the screen does, the draft beyond it. */
export function PosEngine({ screen, View }: PosEngineProps) {
  const dispatch = useAppDispatch();
  const counter = useAppSelector(selectCounter);
  useCollapsedSidebar();
  useLayoutEffect(() => {
    dispatch(counterChanged(openCounter(screen)));
    return () => void dispatch(counterChanged(null));
  }, [dispatch, screen]);
  return counter?.screen === screen ? <RunningCounter counter={counter} View={View} /> : null;
}
