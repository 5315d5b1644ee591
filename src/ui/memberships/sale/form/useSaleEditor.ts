import { useCallback, useEffect, useMemo, useState } from "react";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { type BillRules, useBillRules } from "#ui/vouchers/index.ts";
import { applyRules } from "../lines.ts";
import type { Sale } from "../sale.ts";
import { type SaleTotals, saleTotals } from "../totals.ts";

/** The sale on the form, as every block of the form gets it. */
export interface SaleEditor {
  sale: Sale;
  totals: SaleTotals;
  rules: BillRules;
  change(edit: (sale: Sale, rules: BillRules) => Sale): void;
  /** For the fields that bear on no line. */
  set(
    fields: Partial<Pick<Sale, "subscription_number" | "trainer_id" | "future_discount" | "isRoundedOff" | "notes">>,
  ): void;
}

export function useSaleEditor(start: (rules: BillRules) => Sale): SaleEditor {
  const rules = useBillRules();
  const settings = useSettings();
  const [sale, setSale] = useState(() => start(rules));
  const change = useCallback<SaleEditor["change"]>((edit) => setSale((held) => edit(held, rules)), [rules]);
  const totals = useMemo(() => saleTotals(sale, settings), [sale, settings]);
  useEffect(() => change(applyRules), [change]);
  return { sale, totals, rules, change, set: (fields) => setSale((held) => ({ ...held, ...fields })) };
}
