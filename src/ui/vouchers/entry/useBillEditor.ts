import { useMemo } from "react";
import type { Bill, BillRules } from "../sale/bill.ts";
import { setFields, withPresentParty } from "../sale/header.ts";
import { applyRules } from "../sale/lines.ts";
import { useMemberPricing, usePresentParty } from "../sale/store.ts";
import { type BillTotals, billTotals } from "../sale/totals.ts";
import { useRuledState } from "../sale/useRuledState.ts";

/** Answers the changed bill. */
export type ChangeBill = (edit: (bill: Bill, rules: BillRules) => Bill) => Bill;

/** The bill on the form, as every block of the form gets it. */
export interface BillEditor {
  bill: Bill;
  totals: BillTotals;
  rules: BillRules;
  /** Always the same function, so a row that holds it is not drawn again. */
  change: ChangeBill;
  set(fields: Parameters<typeof setFields>[1]): void;
  /** The bill waits for its customer's member discount. */
  isPricing: boolean;
}

export function useBillEditor(start: () => Bill): BillEditor {
  const { state: bill, rules, change } = useRuledState(start, applyRules);
  const set: BillEditor["set"] = (fields) => change((current) => setFields(current, fields));
  const totals = useMemo(() => billTotals(bill), [bill]);
  usePresentParty(bill, (present) => change((held, current) => withPresentParty(held, present, current)));
  const isPricing = useMemberPricing(bill, (memberPricing) => set({ memberPricing }));
  return { bill, totals, rules, change, set, isPricing };
}
