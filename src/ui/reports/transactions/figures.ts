/** The arithmetic of the day book and of the profit and loss statement. */

import { isVoucherType, type VoucherType } from "#shared/documents/voucherTypes.ts";
import type { Expense } from "#shared/records/index.ts";
import { subtractMoney, sumMoney, toNumber } from "#shared/values/money.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { totalOf } from "../frame/totals.ts";

type BookRow = ApiData<"getDayBookReport">[number];

/**
 * Expenses are no transaction type of the book itself, so the type is widened for the rows added
 * here.
 */
export type DaybookRow = Omit<BookRow, "transactionType"> & { transactionType: BookRow["transactionType"] | "expense" };

/**
 * Puts the full amount in moneyOut and 0 in moneyIn, so an expense of 500 lowers netAmount by 500.
 * The name falls through empty strings too: with no recipient or payee, the purpose is shown.
 */
function expenseRow({ id, spent_at, amount, recipient_name, payee_name, purpose }: Expense): DaybookRow {
  return {
    createdAt: spent_at,
    partyName: recipient_name || payee_name || purpose || "Expense",
    transactionType: "expense",
    srNo: `EXP-${id}`,
    total: toNumber(amount),
    moneyIn: 0,
    moneyOut: toNumber(amount),
    balanceAmount: 0,
  };
}

/**
 * Expenses follow the book rows and are not sorted in by date. Without expenses the result is the
 * book rows alone.
 */
export const daybookRows = (rows: BookRow[], expenses: Expense[] = []): DaybookRow[] => [
  ...rows,
  ...expenses.map(expenseRow),
];

/** What was paid on a voucher is also a payment's row, so a voucher has money only if it is listed without payments. */
export function withMoneyOnce(rows: BookRow[], reportType: string | null): BookRow[] {
  if (isVoucherType(reportType)) return rows;
  // Rows are copied, not changed in place, and keep their total and balance.
  return rows.map((row) => (isVoucherType(row.transactionType) ? { ...row, moneyIn: 0, moneyOut: 0 } : row));
}

export const netAmount = (rows: DaybookRow[]) => subtractMoney(totalOf(rows, "moneyIn"), totalOf(rows, "moneyOut"));

/**
 * Example: sales 1000, sale returns 100, purchases 600, purchase returns 50, tax payable 162, tax
 * receivable 99 and expenses 200 give moneyIn 1050, moneyOut 1062 and netProfit 1050 - 1062 + 99 =
 * 87.
 */
export function profitStatement(rows: ApiData<"getProfitAndLossReport">, expenses?: number) {
  const ofTypes = (...types: VoucherType[]) => rows.filter(({ type }) => types.includes(type));
  const [sales, salesBack] = [ofTypes("sales_invoice"), ofTypes("sales_return", "credit_note")];
  const [purchases, purchasesBack] = [ofTypes("purchase_invoice"), ofTypes("purchase_return", "debit_note")];

  const sale = totalOf(sales, "amount");
  const saleReturns = totalOf(salesBack, "amount");
  const purchase = totalOf(purchases, "amount");
  const purchaseReturns = totalOf(purchasesBack, "amount");
  // Tax on returns is taken off: 180 on sales less 18 on returns leaves 162 payable.
  const taxPayable = subtractMoney(totalOf(sales, "tax_amount"), totalOf(salesBack, "tax_amount"));
  const taxReceivable = subtractMoney(totalOf(purchases, "tax_amount"), totalOf(purchasesBack, "tax_amount"));

  const moneyIn = sumMoney([sale, purchaseReturns]);
  const moneyOut = sumMoney([purchase, saleReturns, taxPayable, expenses]);
  // Tax receivable is added here and is not part of moneyIn, so netProfit differs from moneyIn
  // less moneyOut by that amount.
  const netProfit = sumMoney([moneyIn, -moneyOut, taxReceivable]);
  // The Expenses line depends on undefined, not on zero: included expenses of 0 still get their
  // line.
  const lines = [
    { label: "Sale(+)", amount: sale },
    { label: "Cr. Note/Sale Return(-)", amount: saleReturns },
    { label: "Purchase(-)", amount: purchase },
    { label: "Dr. Note/Purchase Return(+)", amount: purchaseReturns },
    { label: "Tax Payable(-)", amount: taxPayable },
    { label: "Tax Receivable(+)", amount: taxReceivable },
    ...(expenses === undefined ? [] : [{ label: "Expenses(-)", amount: expenses, hasBothDecimals: true }]),
    { label: "Net Profit", amount: netProfit, hasBothDecimals: true, isResult: true },
  ];
  return { lines, moneyIn, moneyOut, netProfit };
}
