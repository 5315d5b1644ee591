import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { Bill, BillRules } from "../sale/bill.ts";
import { setFields } from "../sale/header.ts";
import { applyRules } from "../sale/lines.ts";
import { useBillRules, useMemberPricing } from "../sale/store.ts";
import { type BillTotals, billTotals } from "../sale/totals.ts";

export type ChangeBill = (edit: (bill: Bill, rules: BillRules) => Bill) => void;

/** The bill on the form, as every block of the form gets it. */
export interface BillEditor {
  bill: Bill;
  /** The bill with the changes that are not drawn yet. */
  latest(): Bill;
  totals: BillTotals;
  rules: BillRules;
  /** Stays the same function while the rules do, so a row that holds it is not drawn again. */
  change: ChangeBill;
  set(fields: Parameters<typeof setFields>[1]): void;
}

export function useBillEditor(start: () => Bill): BillEditor {
  const [bill, setBill] = useState(start);
  const latest = useRef(bill);
  const rules = useBillRules();
  const change = useCallback<ChangeBill>(
    (edit) => {
      latest.current = edit(latest.current, rules);
      setBill(latest.current);
    },
    [rules],
  );
  const set: BillEditor["set"] = (fields) => change((current) => setFields(current, fields));
  const totals = useMemo(() => billTotals(bill), [bill]);

  useEffect(() => change(applyRules), [change]);
  useMemberPricing(bill, (memberPricing) => set({ memberPricing }));
  return { bill, latest: () => latest.current, totals, rules, change, set };
}
