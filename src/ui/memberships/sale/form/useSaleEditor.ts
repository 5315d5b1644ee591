/*
 * Holds the state of the sale form and hands it to the form's blocks as one `SaleEditor`. Edits
 * are functions run on the held sale, and a party reported by `usePresentParty` goes through
 * `setParty` like a chosen one.
 */
import { useMemo } from "react";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { type BillRules, usePresentParty, useRuledState } from "#ui/vouchers/index.ts";
import { applyRules } from "../lines.ts";
import { setParty } from "../people.ts";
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
  const settings = useSettings();
  const { state: sale, rules, change } = useRuledState(start, applyRules);
  usePresentParty(sale, (present) => change((held, current) => setParty(held, present, current)));
  // Derived from the sale and the settings, not stored, so no edit has to keep the totals in step.
  const totals = useMemo(() => saleTotals(sale, settings), [sale, settings]);
  return { sale, totals, rules, change, set: (fields) => change((held) => ({ ...held, ...fields })) };
}
