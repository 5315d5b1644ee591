/** What must hold in any books, whoever wrote their vouchers. */
import { expect } from "vitest";
import { statementTotals } from "#server/statements/statement.ts";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import type { PartyRow, VoucherRow } from "#shared/records/index.ts";
import { addDays, localDay, today } from "#shared/time/dates.ts";
import { subtractMoney, sumMoney } from "#shared/values/money.ts";
import { statementRows } from "#ui/parties/statements/statementRows.ts";
import { dataOf, type TestBackend } from "./backend.ts";

/**
 * The checks need just these two: `api` for the figures as the reports give them, `db` for the
 * rows behind them.
 */
type Books = Pick<TestBackend, "api" | "db">;

const allTime = { startDate: null, endDate: null };
const sumOf = <Row>(rows: Row[], amount: (row: Row) => number | null) => sumMoney(rows.map(amount));
/**
 * Parties waiting to be deleted are left out here, so their ledgers are not checked one by one.
 */
const liveParties = ({ db }: Books) => db<PartyRow>("party").where("queued_for_delete", 0);
const liveVouchers = ({ db }: Books) => db<VoucherRow>("voucher").where("queued_for_delete", 0);

/**
 * Rebuilds the balance as the statement shows it, from the same rows and totals, and gives it a
 * sign so that it can be compared with the ledger.
 */
async function statementBalance({ api }: Books, party: PartyRow): Promise<number> {
  // Older entries are brought forward.
  const period = { startDate: addDays(today(), -20), endDate: addDays(today(), 3650) };
  // The filters let every paid state and voucher type through. A narrower choice would drop
  // entries, and the balance would no longer match the ledger's.
  const choice = { paidFilter: "All", voucherType: "all", ...period } as const;
  const entries = dataOf(await api.getStatementVouchers({ partyId: party.id }));
  const lines = statementRows(party, entries, choice).map((row) => ({
    ...row,
    total: row.amount,
    invoiceNumber: row.no,
    invoiceDate: "",
  }));
  // The statement gives an amount and a label that tells its direction. With "Balance due" 500
  // stays 500, and with any other label it becomes -500.
  const { label, amount } = statementTotals(lines).balance;
  return label === "Balance due" ? amount : -amount;
}

/** A party's ledger, balance, outstanding and statement agree, and so does the directory with all of them. */
async function expectBalancesToAgree(books: Books): Promise<void> {
  const { api } = books;
  const outstanding = dataOf(await api.getPartyWise({ ...allTime, categoryData: null }));
  const balances = [];
  for (const party of await liveParties(books)) {
    const { ledger } = dataOf(await api.getPartyLedgerReport({ ...allTime, partyData: party.id }));
    // This is the figure that the others are held against. An opening balance of 100, debits of
    // 500 and credits of 200 give 400.
    const balance = sumMoney([party.opening_balance, sumOf(ledger, (row) => row.debit - row.credit)]);
    // The outstanding rows are matched by name and phone number. Two parties that share both would
    // each get the rows of the other, and the check would fail, so test books need distinct
    // parties.
    const itsRows = outstanding.filter((row) => row.PartyName === party.name && row.PhoneNo === party.phone_number);
    expect(
      {
        balance: dataOf(await api.getPartyBalance(party.id)),
        outstanding: sumOf(itsRows, (row) => row.amount),
        statement: await statementBalance(books, party),
      },
      `the balance of ${party.name}`,
    ).toEqual({ balance, outstanding: balance, statement: balance });
    balances.push(balance);
  }
  const { summary } = dataOf(await api.getParty());
  // The directory splits the balances by direction. Balances of 400 and -150 should give 400 to
  // collect and 150 to pay, which differ by 250, the sum of the balances.
  expect(subtractMoney(summary.totalToCollect, summary.totalToPay), "the directory").toBe(sumMoney(balances));
  expect([summary.totalToCollect, summary.totalToPay], "Party Wise Outstanding").toEqual([
    sumOf(outstanding, (row) => row.toCollect),
    sumOf(outstanding, (row) => row.toPay),
  ]);
}

/** Each day's payments are the same in the ledgers, the day book and the payment lists. */
async function expectPaymentsToAgree(books: Books): Promise<void> {
  const { api } = books;
  const entries = [];
  for (const { id } of await liveParties(books)) entries.push(...dataOf(await api.getPartyLedger(id)));
  // Only days with at least one ledger entry are visited, so a payment that shows up in a list on
  // some other day goes unnoticed here.
  for (const [day, ofDay] of Map.groupBy(entries, (entry) => localDay(entry.voucher_date))) {
    for (const type of ["payment_in", "payment_out"] as const) {
      const bounds = { startDate: day, endDate: day };
      const inLedgers = ofDay.filter((row) => row.voucherType === type).map((row) => row.voucher_number);
      const dayBook = dataOf(await api.getDayBookReport({ ...bounds, reportType: type }));
      const list = unpackRows(dataOf(await api.getPaymentRows({ ...bounds, type })));
      // `sort` reorders `inLedgers` in place, and the next check relies on that when it compares
      // with `inLedgers` unsorted. Keep the two in this order.
      expect(dayBook.map((row) => row.srNo).sort(), `the day book of ${day}`).toEqual(inLedgers.sort());
      expect(list.map((row) => row.payment_number).sort(), `the payment list of ${day}`).toEqual(inLedgers);
      // No payment may be allocated beyond its own amount.
      expect(list.filter(({ amount, allocated }) => allocated > amount)).toEqual([]);
    }
  }
}

/** GSTR-1's sections, its HSN table with the lines that have no code, and the net sales are one amount. */
async function expectReturnToAgree(books: Books): Promise<void> {
  const { api } = books;
  const taxable = async (section: Promise<{ data: { taxable_value: number }[] }>) =>
    sumOf((await section).data, (line) => line.taxable_value);
  // The two credit note sections are subtracted, because their reports are compared here as
  // positive amounts. The exempt report is an object of lists, which are flattened into one before
  // they are summed.
  const sections = sumMoney([
    await taxable(api.getB2BSalesReport(allTime)),
    await taxable(api.getB2CLSalesReport(allTime)),
    await taxable(api.getB2CSSalesReport(allTime)),
    -(await taxable(api.getCDNRSalesReport(allTime))),
    -(await taxable(api.getCDNURSalesReport(allTime))),
    sumOf(Object.values(dataOf(await api.getExempSalesReport(allTime))).flat(), (row) => row.totalValue),
  ]);
  const hsn = sumOf(dataOf(await api.getHSNSalesReport(allTime)), (row) => row.totalTaxableValue);
  const sales = (await liveVouchers(books)).filter(({ type }) => voucherRules[type].side === "sales");
  // `turnover` is the factor with which a voucher type counts. At -1, a taxable value of 90 would
  // take 90 off the net sales. A voucher without a taxable value adds 0.
  const netSales = sumOf(sales, (sale) => voucherRules[sale.type].turnover * (sale.taxable_value ?? 0));
  expect({ sections, hsn }, "GSTR-1").toEqual({ sections: netSales, hsn: netSales });
}

/** The list, Bill Wise Profit and the products show one profit. So does the dashboard, once every invoice is paid. */
async function expectProfitsToAgree(books: Books): Promise<void> {
  const { api } = books;
  // Without a summary this gives undefined, and the comparison with Bill Wise Profit then fails,
  // since that is a number.
  async function listed(types: VoucherType[]) {
    const { summary } = dataOf(await api.getSalesOrder({ types }));
    return summary?.current.profit;
  }
  const net = await listed(["sales_invoice", "sales_return", "credit_note"]);
  const billWise = sumOf(dataOf(await api.getBillWiseReport(allTime)), (bill) => bill.profit);
  expect(billWise, "Bill Wise Profit").toBe(net);

  // No filter for deleted products here: their past sales still belong to the profit.
  const products: number[] = await books.db("catalog_product").pluck("id");
  // The sum may differ from the net profit by less than 0.5, which is what a precision of 0 digits
  // allows.
  const shares = await Promise.all(products.map(async (id) => dataOf(await api.getProductProfit(id))));
  // Each product's share is rounded by itself.
  expect(sumMoney(shares), "the products' profits").toBeCloseTo(net ?? 0, 0);

  const { unpaidBills, partialBills, profit } = dataOf(await api.profitBlock(allTime));
  // With open bills the dashboard's figure is not compared at all, so books meant to test it must
  // have every invoice paid.
  if (unpaidBills + partialBills > 0) return;
  expect(profit, "the dashboard's profit").toBe(net);
}

/**
 * The checks run in turn and the first mismatch throws, so a failure in the balances hides the
 * state of the later ones.
 */
export async function expectBooksToAgree(books: Books): Promise<void> {
  await expectBalancesToAgree(books);
  await expectPaymentsToAgree(books);
  await expectReturnToAgree(books);
  await expectProfitsToAgree(books);
}
