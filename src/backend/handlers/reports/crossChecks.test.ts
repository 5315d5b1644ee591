import { beforeAll, expect, test } from "vitest";
import { sumMoney } from "#shared/money.ts";
import { createTestBackend, dataOf, type TestBackend } from "#testing/backend.ts";
import { createTradingWeek, loom, pens, storeVoucher, week } from "#testing/tradingWeek.ts";

let api: TestBackend["api"];
beforeAll(async () => {
  ({ api } = await createTradingWeek());
});

test("GSTR-1's sections add up to the HSN summary and to net sales", async () => {
  const taxable = async (section: Promise<{ data: { taxable_value: number }[] }>) =>
    sumMoney((await section).data.map((line) => line.taxable_value));
  const { intrawithReg } = dataOf(await api.getExempSalesReport(week));
  const sections = sumMoney([
    await taxable(api.getB2BSalesReport(week)),
    await taxable(api.getB2CLSalesReport(week)),
    await taxable(api.getB2CSSalesReport(week)),
    -(await taxable(api.getCDNRSalesReport(week))),
    -(await taxable(api.getCDNURSalesReport(week))),
    ...intrawithReg.map((row) => row.totalValue),
  ]);
  const hsn = dataOf(await api.getHSNSalesReport(week));
  const { getSales } = dataOf(await api.dashboardProfitAndLossChart("current-week"));

  expect([sections, sumMoney(hsn.map((row) => row.totalTaxableValue))]).toEqual([301_800, 301_800]);
  expect(sumMoney(hsn.map((row) => row.totalValue))).toBe(sumMoney(getSales.map((day) => day.total_value)));
});

test("both ledgers of every party close at its balance in the directory", async () => {
  const { data: parties, summary } = dataOf(await api.getParty());
  const net = (ledger: { debit: number; credit: number }[]) => sumMoney(ledger.map((row) => row.debit - row.credit));
  const balances: number[] = [];
  for (const { id, opening_balance } of parties) {
    const report = dataOf(
      await api.getPartyLedgerReport({ partyData: id, startDate: "2026-12-09", endDate: "2026-12-31" }),
    );
    const moved = net(dataOf(await api.getPartyLedger(id)));
    expect(report.openingBalance + net(report.ledger)).toBe(moved);
    balances.push(sumMoney([opening_balance, moved]));
  }
  expect(balances).toEqual([118, 1264, 0, 336_000, 490, -1000]);
  expect(sumMoney(balances)).toBe(summary.totalToCollect - summary.totalToPay);
});

test("only inter-state consumer vouchers above the limit are filed one by one, by the business's own state", async () => {
  const { api, db } = await createTestBackend({ appConfig: { settings: { gstin: "33AAAAA0000A1Z5" } } });
  const away = { place_of_supply: 29 };
  await storeVoucher(db, 10, ["at home", "sales_invoice", "2026-12-07", 1, [loom(1)]]);
  await storeVoucher(db, 20, ["at the limit", "sales_invoice", "2026-12-07", 1, [pens(1)], away]);
  await storeVoucher(db, 30, ["above", "sales_invoice", "2026-12-07", 1, [pens(1)], away]);
  await storeVoucher(db, 40, ["two small lines", "sales_return", "2026-12-07", 1, [loom(0.5), loom(0.5)], away]);
  await db("voucher").where("id", 20).update({ grand_total: 250_000 });
  await db("voucher").where("id", 30).update({ grand_total: 250_000.01 });

  expect(dataOf(await api.getB2CSSalesReport(week)).map((line) => line.invNo)).toEqual(["at home", "at the limit"]);
  expect(dataOf(await api.getB2CLSalesReport(week)).map((line) => line.invNo)).toEqual(["above"]);
  expect(dataOf(await api.getCDNURSalesReport(week)).map((line) => line.taxable_value)).toEqual([150_000, 150_000]);

  await db("app_config").update({ settings: JSON.stringify({ place_of_supply: 29 }) });
  expect(dataOf(await api.getB2CLSalesReport(week))).toEqual([]);
});

test("equal payments stay two entries, and the unallocated rest of one counts as to pay", async () => {
  const { api, db } = await createTestBackend();
  await storeVoucher(db, 10, ["S", "sales_invoice", "2026-12-07", 1, [pens(10)], { paid_amount: 400 }]);
  await db("payment").update({ amount: 1000 });
  await db("payment").insert({ ...(await db("payment").first()), id: 12 });

  expect(dataOf(await api.getPartyLedger(1)).map((row) => row.debit - row.credit)).toEqual([1180, -1000, -1000]);
  expect(dataOf(await api.toPayAndToCollectData(1))).toMatchObject({ toCollect: 780, toPay: 1600 });
  await db("voucher").update({ queued_for_delete: 1 });
  expect(dataOf(await api.toPayAndToCollectData(1))).toMatchObject({ toCollect: 0, toPay: 2000 });
});
