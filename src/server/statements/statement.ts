import { dueOn, type StatementAmounts } from "#shared/documents/statementDues.ts";
import { voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import { sumMoney } from "#shared/values/money.ts";

export interface StatementLine extends StatementAmounts {
  invoiceNumber: string;
  invoiceDate: string;
  status: string;
}

export interface Statement {
  /** Each is a name, followed by the lines of its address. */
  business: string[];
  party: string[];
  start: string;
  end: string;
  lines: StatementLine[];
  colour: string;
}

/** A total for each type, and the balance. The vouchers' paid amounts hold the allocated parts of the payments. */
export function statementTotals(lines: StatementLine[]) {
  const byType = [...Map.groupBy(lines, (line) => line.type)].map(([type, ofType]) => ({
    label: `${voucherTypeLabel(type)} (${ofType.length})`,
    amount: sumMoney(ofType.map((line) => line.total)),
  }));
  const due = sumMoney(lines.map(dueOn));
  return { byType, balance: { label: due < 0 ? "Balance in your favour" : "Balance due", amount: Math.abs(due) } };
}
