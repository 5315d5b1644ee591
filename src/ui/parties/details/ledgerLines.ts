import type { PartyLedgerRow } from "#shared/records/index.ts";
import { sumMoney } from "#shared/values/money.ts";

/** The first line, which has no voucher, is the opening balance. */
export type LedgerLine = Partial<PartyLedgerRow> & { balance: number };

export function ledgerLines(opening: number, rows: PartyLedgerRow[]): LedgerLine[] {
  let balance = opening;
  const lines = rows.map((row) => {
    balance = sumMoney([balance, row.debit, -row.credit]);
    return { ...row, balance };
  });
  return [{ debit: Math.max(opening, 0), credit: Math.max(-opening, 0), balance: opening }, ...lines];
}
