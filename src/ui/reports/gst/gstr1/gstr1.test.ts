/*
 * Runs the GSTR-1 export on a small shop and compares the file and its faults with figures worked
 * out by hand. Each test opens a shop of its own, adds vouchers straight to the database where the
 * trading week is not enough, and then reads the return through the store. Most of the expected
 * tax lines come from two small builders, one for tax split in halves and one for tax in a single
 * amount.
 */
import { expect, test, vi } from "vitest";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { openTradingWeek } from "#testing/reports.ts";
import { ids, loom, pens, storeVoucher, week } from "#testing/tradingWeek.ts";
import { settingsReceived } from "#ui/core/settings/settingsSlice.ts";
import { readGstr1Json } from "./readReturn.ts";

const GSTIN = "33CCCCC0000C1ZR";

/**
 * The GSTIN is set first because the return is refused without one. `fileFor` keeps only the
 * parsed text, so tests that look at the faults dispatch `readGstr1Json` themselves.
 */
async function openShop() {
  const shop = await openTradingWeek();
  shop.store.dispatch(settingsReceived({ gstin: GSTIN }));
  const fileFor = async (bounds: PeriodBounds) => JSON.parse((await shop.store.dispatch(readGstr1Json(bounds))).text);
  return { ...shop, fileFor };
}

/**
 * `half` is one of two equal parts of the tax: 1200 at 18% is 216, so 108 goes into each.
 */
const inState = (rt: number, txval: number, half: number) => ({ rt, txval, iamt: 0, camt: half, samt: half, csamt: 0 });
/**
 * Here the whole tax stands in `iamt`: 500 at 18% is 90.
 */
const outOfState = (rt: number, txval: number, iamt: number) => ({ rt, txval, iamt, camt: 0, samt: 0, csamt: 0 });
const regular = { rchrg: "N", inv_typ: "R" };
/**
 * Spread ahead of a row's own amount, so that the later key wins, as with `expt_amt: 200`.
 */
const noSupplies = { nil_amt: 0, expt_amt: 0, ngsup_amt: 0 };

test("the week's return, worked out by hand", async () => {
  const { fileFor } = await openShop();
  // The strict comparison also fails on an extra key. S1 comes to 1616, which is 1200 taxed, 216
  // tax and 200 of exempt rice, though its items list only the taxed part. In `hsn_b2b` the two
  // rows at 18% hold 200 and 1300, which agrees with the bills and the note above: 1200 + 500 -
  // 200.
  expect(await fileFor(week)).toStrictEqual({
    gstin: GSTIN,
    fp: "122026",
    b2b: [
      {
        ctin: "33AAAAA0000A1Z5",
        // Pens and ink share one rate, the rice is exempt, and the sale was made at ten past midnight.
        inv: [
          {
            inum: "S1",
            idt: "06-12-2026",
            val: 1616,
            pos: "33",
            ...regular,
            itms: [{ num: 1, itm_det: inState(18, 1200, 108) }],
          },
        ],
      },
      {
        ctin: "29BBBBB0000B1Z5",
        inv: [
          {
            inum: "S4",
            idt: "12-12-2026",
            val: 590,
            pos: "29",
            ...regular,
            itms: [{ num: 1, itm_det: outOfState(18, 500, 90) }],
          },
        ],
      },
    ],
    b2cl: [
      {
        pos: "29",
        inv: [
          {
            inum: "S3",
            idt: "09-12-2026",
            val: 336_000,
            itms: [{ num: 1, itm_det: { rt: 12, txval: 300_000, iamt: 36_000, csamt: 0 } }],
          },
        ],
      },
    ],
    b2cs: [{ sply_ty: "INTRA", typ: "OE", pos: "33", ...inState(18, 100, 9) }],
    cdnr: [
      {
        ctin: "33AAAAA0000A1Z5",
        nt: [
          {
            ntty: "C",
            nt_num: "C1",
            nt_dt: "11-12-2026",
            val: 236,
            pos: "33",
            ...regular,
            itms: [{ num: 1, itm_det: inState(18, 200, 18) }],
          },
        ],
      },
    ],
    nil: {
      inv: [
        { sply_ty: "INTRB2B", ...noSupplies },
        { sply_ty: "INTRB2C", ...noSupplies },
        { sply_ty: "INTRAB2B", ...noSupplies, expt_amt: 200 },
        { sply_ty: "INTRAB2C", ...noSupplies },
      ],
    },
    hsn: {
      hsn_b2b: [
        { num: 1, hsn_sc: "1006", uqc: "PCS", qty: 4, ...inState(0, 200, 0) },
        { num: 2, hsn_sc: "3215", uqc: "PCS", qty: 1, ...inState(18, 200, 18) },
        { num: 3, hsn_sc: "9608", uqc: "PCS", qty: 15, ...inState(18, 1300, 72), iamt: 90 },
      ],
      hsn_b2c: [
        { num: 1, hsn_sc: "8446", uqc: "PCS", qty: 1, ...outOfState(12, 300_000, 36_000) },
        { num: 2, hsn_sc: "9608", uqc: "PCS", qty: 1, ...inState(18, 100, 9) },
      ],
    },
  });
});

test("an earlier return: several rates, no debit note, leading zeros, services and one HSN list", async () => {
  const { db, fileFor } = await openShop();
  const day = "2025-04-30";
  const other = { product_id: 99 };
  // Three at 33.33 make 99.99, and half of the 5% tax, 2.49975, is rounded to 2.5. The code is
  // stored as the number 401 and has to come out as "0401".
  const milk = { ...pens(3, 33.33), ...other, hsn: 401, tax_rate: 5 };
  // The pens stand on both sides of the milk to show that lines of one rate are joined: 100 and
  // 200 become a single item of 300. The value is 300 + 54 + 99.99 + 5 = 458.99.
  await storeVoucher(db, 300, ["A1", "sales_invoice", day, ids.asha, [pens(1), milk, pens(2)], { place_of_supply: 7 }]);
  await storeVoucher(db, 302, ["A2", "sales_invoice", day, ids.asha, [{ ...pens(1), ...other, hsn: 998_711 }]]);
  // This one must leave no trace: none of the file's expected parts is there for it.
  await storeVoucher(db, 304, ["D1", "debit_note", day, ids.dev, [pens(1)], { place_of_supply: 29 }]);
  await storeVoucher(db, 306, ["R2", "sales_return", day, ids.bala, [loom(1)], { place_of_supply: 29 }]);
  // Turned into a service after it was stored, so that its HSN row is expected with the unit "NA"
  // and a quantity of 0.
  await db("voucher_item").where({ voucher_id: 302 }).update({ type: "service" });

  // The period spans three months, and `fp` is expected to name the last of them, April 2025.
  const file = await fileFor({ startDate: "2025-02-01", endDate: day });
  // Pins the order of the parts too, and shows that a part without rows is left out of the file.
  expect(Object.keys(file)).toEqual(["gstin", "fp", "b2b", "cdnur", "hsn"]);
  expect(file).toMatchObject({
    fp: "042025",
    b2b: [
      {
        inv: [
          {
            inum: "A1",
            pos: "07",
            val: 458.99,
            itms: [
              { num: 1, itm_det: inState(18, 300, 27) },
              { num: 2, itm_det: inState(5, 99.99, 2.5) },
            ],
          },
          { inum: "A2" },
        ],
      },
    ],
    hsn: {
      data: [
        { hsn_sc: "0401" },
        { hsn_sc: "8446", qty: -1 },
        { hsn_sc: "9608" },
        { num: 4, hsn_sc: "998711", uqc: "NA", qty: 0 },
      ],
    },
  });
  // Compared strictly because the item must not carry `camt` or `samt`. The returned loom is
  // 300,000 with 12% tax, so 336,000 in all.
  expect(file.cdnur).toStrictEqual([
    {
      typ: "B2CL",
      ntty: "C",
      nt_num: "R2",
      nt_dt: "30-04-2025",
      val: 336_000,
      pos: "29",
      itms: [{ num: 1, itm_det: { rt: 12, txval: 300_000, iamt: 36_000, csamt: 0 } }],
    },
  ]);
});

test("the HSN table keeps units apart, and the file's faults are named before it is saved", async () => {
  const { api, db, store, fileFor } = await openShop();
  const day = "2026-09-15";
  // One line with two faults: a code of two digits and a rate the portal does not know.
  const misfiled = { ...pens(1), product_id: 99, hsn: 96, tax_rate: 13.8 };
  // Changes the unit on each line of the voucher, which is why the units are set only after the
  // vouchers are stored.
  const inUnit = async (id: number, unit: string) => db("voucher_item").where({ voucher_id: id }).update({ unit });
  await storeVoucher(db, 300, ["INV/1", "sales_invoice", day, ids.asha, [pens(100)]]);
  // Differs from the bill before it only in capitals, so the two count as a repeated number. It is
  // also the one sample bill.
  await storeVoucher(db, 302, ["inv/1", "sales_invoice", day, ids.bala, [pens(2.5)], { is_sample_data: 1 }]);
  await storeVoucher(db, 304, [
    "INV 3",
    "sales_invoice",
    day,
    ids.asha,
    [pens(7), { ...pens(3), product_id: 99, hsn: 998_711 }, misfiled],
  ]);
  // Four pens without a code make the ₹400.00 that the faults name as left out of the HSN summary.
  await storeVoucher(db, 306, [
    "INV-4",
    "sales_invoice",
    day,
    ids.bala,
    [{ ...pens(4), product_id: 99, hsn: null }],
    { place_of_supply: 29 },
  ]);
  await inUnit(302, "KGS");
  await inUnit(304, "MLR");

  const september = { startDate: "2026-09-01", endDate: "2026-09-30" };
  const rows = (await api.getHSNSalesReport(september)).data;
  // Rows are ordered by code as a number and then by unit, with the uncoded one last. "MLR" comes
  // out as "MLT", and the line coded 998711 shows neither its quantity of 3 nor its unit.
  expect(rows.map(({ hsn, unit, totalQuantity }) => `${hsn} ${totalQuantity} ${unit}`)).toEqual([
    "96 1 MLT",
    "9608 2.5 KGS",
    "9608 7 MLT",
    "9608 100 PCS",
    "998711 0 NA",
    "null 4 PCS",
  ]);
  // The shop's own GSTIN with its last two letters swapped.
  const mistyped = "33CCCCC0000C1RZ";
  store.dispatch(settingsReceived({ gstin: mistyped }));
  const { text, faults } = await store.dispatch(readGstr1Json(september));
  const { b2cs, hsn } = JSON.parse(text);
  // The sale without a code still counts here: 400 with 72 tax. The other row is 2.5 pens, 250
  // with 45 tax in two halves.
  expect(b2cs).toMatchObject([inState(18, 250, 22.5), outOfState(18, 400, 72)]);
  // A single row, since the uncoded 400 has no place in the summary.
  expect(hsn.hsn_b2c).toMatchObject([{ hsn_sc: "9608", uqc: "KGS" }]);
  // The shop's own number comes first, then the buyer's, which is named once although two bills
  // bear it.
  const mistypedGstins = [mistyped, "33AAAAA0000A1Z5"];
  // Follows the order of the checks in `fileFaults`. September is a whole month, so the period is
  // not named.
  expect(faults.map(({ subjects }) => subjects)).toEqual([
    ["inv/1"],
    ["₹400.00"],
    ["96"],
    ["13.8%"],
    ["INV/1"],
    ["INV 3"],
    mistypedGstins,
  ]);
  // Put back, because a mistyped GSTIN would make each of the periods below faulty.
  store.dispatch(settingsReceived({ gstin: GSTIN }));

  await storeVoucher(db, 308, ["INV/5", "sales_invoice", "2026-10-01", ids.bala, [pens(1)]]);
  // October's one sale went to an unregistered buyer, so the list for registered buyers is left
  // out and not written empty.
  const { hsn: ofConsumers } = await fileFor({ startDate: "2026-10-01", endDate: "2026-10-31" });
  expect(Object.keys(ofConsumers)).toEqual(["hsn_b2c"]);

  const isFaulty = async (startDate: string, endDate: string) =>
    (await store.dispatch(readGstr1Json({ startDate, endDate }))).faults.length > 0;
  // A leap February and a quarter from April pass. Three months from February, and a February cut
  // off on the 28th, do not.
  expect([
    await isFaulty("2024-02-01", "2024-02-29"),
    await isFaulty("2024-04-01", "2024-06-30"),
    await isFaulty("2024-02-01", "2024-04-30"),
    await isFaulty("2024-02-01", "2024-02-28"),
  ]).toEqual([false, false, true, true]);
});

test("what was corrected since goes into the return of paid bills, and what stays wrong is named", async () => {
  const { db, store, fileFor } = await openShop();
  const day = "2026-09-15";
  // The two differ only in the last character, and only the first is sound.
  const [sound, mistyped] = ["33AAAAA0000A1Z9", "33AAAAA0000A1Z5"];
  const corrected = { gstin: mistyped, supply_type: "INTRAB2B" };
  await storeVoucher(db, 300, ["A1", "sales_invoice", day, ids.asha, [pens(1)], corrected]);
  // This bill has a sound number that is not the party's, and must keep it.
  await storeVoucher(db, 302, ["A2", "sales_invoice", day, ids.asha, [pens(1)], { ...corrected, gstin: GSTIN }]);
  await storeVoucher(db, 304, ["A3", "sales_invoice", day, ids.asha, [pens(1)], { supply_type: "INTRAB2C" }]);
  // Done after the bills are stored: A1 holds the mistyped number and is expected under the
  // party's new one.
  await db("party").where("id", ids.asha).update({ gstin: sound });
  const september = { startDate: "2026-09-01", endDate: "2026-09-30" };
  const { b2b, hsn } = await fileFor(september);
  expect(b2b).toMatchObject([{ ctin: sound }, { ctin: GSTIN }]);
  // Two pens, from A1 and A2. A3 was billed as a sale to a consumer and stays one, though its
  // party has a GSTIN.
  expect(hsn.hsn_b2b).toMatchObject([{ hsn_sc: "9608", qty: 2 }]);

  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("network", { isServerReachable: async () => false });
  const { faults } = await store.dispatch(readGstr1Json(september));
  // The first fault has no subjects, so it cannot come from `fileFaults`, which drops such
  // entries; it is added ahead of that list.
  expect(faults).toEqual([
    { message: expect.stringContaining("out of reach"), subjects: [] },
    { message: expect.stringContaining("before the customer's GSTIN"), subjects: ["A3"] },
  ]);
});

test("a note is filed as its bill was, and goods that were billed before GST was switched on are named", async () => {
  const { db, store } = await openShop();
  const registered = { gstin: GSTIN, supply_type: "INTRAB2B" };
  const untaxed = { ...pens(3), tax_rate: 0, tax_code: "GST_NONE" };
  await storeVoucher(db, 300, ["A1", "sales_invoice", "2026-09-15", ids.dev, [pens(9)], registered]);
  await storeVoucher(db, 302, ["A2", "sales_invoice", "2026-09-16", ids.dev, [pens(9)], { supply_type: "INTRAB2C" }]);
  // The latest bill to this party, but for a loom, so it must not decide how a note for pens is
  // filed.
  await storeVoucher(db, 304, ["A3", "sales_invoice", "2026-10-01", ids.dev, [loom(1)], registered]);
  // Names no bill, and is expected among consumer sales like A2, the last bill for pens.
  await storeVoucher(db, 306, ["C1", "credit_note", "2026-10-02", ids.dev, [pens(1)], registered]);
  await storeVoucher(db, 308, ["C2", "credit_note", "2026-10-02", ids.dev, [pens(2)], registered]);
  // The reference ties this note to A1, a bill to a registered buyer, so it goes into `cdnr`
  // although A2 is later.
  await db("voucher").where("id", 308).update({ reference: "A1" });
  // The same untaxed line twice, for pens and for rice. Only the pens bear GST now, so the fault
  // names ₹300.00 and not 600.
  const unregistered = [untaxed, { ...untaxed, product_id: ids.rice }];
  await storeVoucher(db, 310, ["A4", "sales_invoice", "2026-10-03", ids.bala, unregistered]);

  const october = { startDate: "2026-10-01", endDate: "2026-10-31" };
  const { text, faults } = await store.dispatch(readGstr1Json(october));
  const { cdnr, b2cs, hsn } = JSON.parse(text);
  expect(cdnr).toMatchObject([{ ctin: GSTIN, nt: [{ nt_num: "C2" }] }]);
  // One pen taken back: -100, with the tax of -18 in two halves.
  expect(b2cs).toMatchObject([inState(18, -100, -9)]);
  expect(hsn.hsn_b2c).toMatchObject([{ rt: 0 }, { rt: 0 }, { rt: 18, qty: -1 }]);
  expect(faults).toEqual([{ message: expect.stringContaining("bear GST now"), subjects: ["₹300.00"] }]);
});

test("there is no file without a period, with a failed section, or without a GSTIN", async () => {
  const { api, store, fileFor } = await openShop();
  await expect(fileFor({})).rejects.toThrow("Choose the period");

  // A good read comes first, so that the failure after it shows that sections read earlier are not
  // used in its place.
  await fileFor(week);
  vi.spyOn(api, "getCDNRSalesReport").mockRejectedValueOnce(new Error("disk I/O error"));
  await expect(fileFor(week)).rejects.toThrow("Error while fetching gstr-1 sales report");
  // The rejection was set for one call only, so the same period can be read again after a failure.
  expect(await fileFor(week)).toHaveProperty("cdnr");

  // A single space counts as no GSTIN.
  store.dispatch(settingsReceived({ gstin: " " }));
  await expect(fileFor(week)).rejects.toThrow("Enter the GSTIN");
});
