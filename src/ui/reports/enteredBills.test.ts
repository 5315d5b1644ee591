/*
 * Enters a handful of bills through the form and follows them into each place that reports them:
 * the printed invoice, the GSTR-1 return, the sales summary, the day book, the party ledger and
 * the profit statement. All read what one backend saved, so a figure that differs between them
 * points to a reader and not to the data. The expected numbers are tied together, and a change to
 * the entered bills moves most of them.
 */
import { expect, test, vi } from "vitest";
import { today } from "#shared/time/dates.ts";
import { dataOf } from "#testing/backend.ts";
import { enterBills } from "#testing/enteredBills.ts";
import { createReportStore } from "#testing/reports.ts";
import { settingsReceived } from "#ui/core/settings/settingsSlice.ts";
import { buildInvoice } from "../invoices/model/buildInvoice.ts";
import { adjustmentRows } from "../invoices/model/rows.ts";
import { readGstr1Json } from "./gst/gstr1/readReturn.ts";
import { dayBookReport } from "./slices.ts";
import { netAmount, profitStatement } from "./transactions/figures.ts";

/**
 * The half is given once and stands for both camt and samt: 5% of 1000 is 50, hence taxes(5, 1000,
 * 0, 25). Sales taxed under iamt pass 0 for it.
 */
const taxes = (rt: number, txval: number, iamt: number, half: number, csamt = 0) => ({
  rt,
  txval,
  iamt,
  camt: half,
  samt: half,
  csamt,
});
const items = (...atRates: object[]) => atRates.map((itm_det) => ({ itm_det }));

test("the printed bills, the return and the books agree on what the form saved", async () => {
  // Ten past midnight at +05:30 is still 7 December in UTC, so a bill dated by its UTC day would
  // miss the expected 08-12-2026. With Date alone faked, real timers go on running and the awaits
  // below can finish.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-08T00:10:00+05:30") });
  const { api, settings, vouchers, asha } = await enterBills();
  const store = createReportStore(api);
  store.dispatch(settingsReceived(settings));
  const day = { startDate: today(), endDate: today() };

  const printed = vouchers.map((voucher) => {
    const invoice = buildInvoice({ voucher, settings });
    const rows = adjustmentRows(invoice).map(({ label, amount }) => `${label} ${amount}`);
    return [invoice.totals.taxable, ...rows, invoice.totals.grand].join(", ");
  });
  // Each line adds up to its last number: 2200 + 151 + 151 + 108 + 40.5 - 130.5 = 2520.
  expect(printed).toEqual([
    "2200, CGST 151, SGST 151, CESS 108, Additional Charges 40.5, Member Discount -130.5, 2520",
    "184.75, CGST 10.13, SGST 10.13, Round Off 0.49, Discount (10%) -20.5, 185",
    "500, IGST 140, CESS 60, Other Deductions -50, 650",
    "90, CGST 12.6, SGST 12.6, CESS 10.8, 126",
  ]);

  // S1's 2200 is split here: 1000 at 5% and 900 at 28% under its items, and the untaxed 300 under
  // nil. In the HSN part the credit note is taken off, so 2202 has 900 + 500 - 90 = 1310.
  expect(JSON.parse((await store.dispatch(readGstr1Json(day))).text)).toMatchObject({
    b2b: [
      {
        inv: [
          {
            inum: "S1",
            idt: "08-12-2026",
            val: 2520,
            pos: "33",
            itms: items(taxes(5, 1000, 0, 25), taxes(28, 900, 0, 126, 108)),
          },
        ],
      },
      { inv: [{ inum: "S3", val: 650, pos: "29", itms: items(taxes(28, 500, 140, 0, 60)) }] },
    ],
    b2cs: [
      { sply_ty: "INTRA", pos: "33", ...taxes(18, 84.75, 0, 7.63) },
      { sply_ty: "INTRA", pos: "33", ...taxes(5, 100, 0, 2.5) },
    ],
    cdnr: [{ nt: [{ ntty: "C", nt_num: "R1", val: 126, itms: items(taxes(28, 90, 0, 12.6, 10.8)) }] }],
    nil: { inv: [{ expt_amt: 0 }, { expt_amt: 0 }, { sply_ty: "INTRAB2B", expt_amt: 300 }, { expt_amt: 0 }] },
    hsn: {
      hsn_b2b: [
        { hsn_sc: "0402", uqc: "PCS", qty: 10, ...taxes(5, 1000, 0, 25) },
        { hsn_sc: "1006", qty: 5, ...taxes(0, 300, 0, 0) },
        { hsn_sc: "2202", qty: 28, ...taxes(28, 1310, 140, 113.4, 157.2) },
      ],
      hsn_b2c: [
        { hsn_sc: "0402", qty: 1, ...taxes(5, 100, 0, 2.5) },
        { hsn_sc: "3401", qty: 1, ...taxes(18, 84.75, 0, 7.63) },
      ],
    },
  });

  // Asha's balance is 2520 less the 1000 paid; the credit note leaves it as it is.
  expect(dataOf(await api.getSalesSummary(day))).toMatchObject([
    { partyName: "Asha", amount: 2520, balance: 1520 },
    { partyName: "Walk-in", amount: 185, balance: 0 },
    { partyName: "Dev", amount: 650, balance: 0 },
  ]);
  const dayBook = await store.dispatch(dayBookReport.fetch({ ...day, reportType: "" })).unwrap();
  // The day book counts money that moved, so S1 enters with the 1000 paid and not with its 2520.
  expect(netAmount(dayBook)).toBe(1000 + 185 + 650 - 126);
  const { ledger } = dataOf(await api.getPartyLedgerReport({ ...day, partyData: asha.id }));
  // The entries add up to 1520, the balance that the sales summary gives for S1.
  expect(ledger.map(({ debit, credit }) => debit - credit)).toEqual([2520, -1000, -126, 126]);
  // GST of 437.05 and cess of 157.20, after the return.
  const { lines } = profitStatement(dataOf(await api.getProfitAndLossReport(day)));
  // The return's rounded halves would give 140 + 2 × (25 + 113.4 + 2.5 + 7.63) = 437.06, a
  // hundredth more, because 7.63 is itself rounded up.
  expect(lines).toContainEqual({ label: "Tax Payable(-)", amount: 594.25 });
});
