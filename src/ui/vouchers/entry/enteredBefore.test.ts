/*
 * Runs the two checks for a bill entered twice against a test backend: one goes by the supplier's
 * number, the other by the amount. Vouchers are first saved through the backend, then a draft that
 * was never saved is put to the check. In the second test the saves add up, so each expectation
 * depends on all that was stored above it, and moving a save changes the answers below.
 */
import { expect, test, vi } from "vitest";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { partyForm } from "#testing/books.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { type Bill, type BillRules, newBill } from "../sale/bill.ts";
import { typedCartItem } from "../sale/cartItems.ts";
import { addItem } from "../sale/lines.ts";
import { hasNamesake, hasTwin } from "./enteredBefore.ts";

const rules: BillRules = { taxList: [], isGstEnabled: false, homeState: 33, priceListItems: [] };

test("a supplier's number tells that a bill is entered a second time", async () => {
  const { api } = await createTestBackend();
  // The checks take no backend as an argument, so the one of this test stands in as the global
  // api. It has to be there before the first question.
  vi.stubGlobal("api", api);
  const mill = dataOf(await api.saveParty({ ...partyForm("Mill"), type: "supplier" }));
  const voucher_date = "2026-05-04T06:00:00.000Z";
  const order = saleOrder({ type: "purchase_invoice", party: mill, voucher_number: "MM/881", voucher_date });
  const { id } = dataOf(await api.saveSalesOrder({ saleOrder: order }));

  // The draft has the stored number in small letters and with spaces around it, so a match also
  // shows that numbers are compared by their key and not letter by letter.
  const entered = (changes: Partial<Bill>) =>
    hasNamesake({ ...newBill("purchase_invoice"), party: mill, voucher_number: " mm/881 ", voucher_date, ...changes });
  expect(await entered({})).toBe(true);
  // Both 4 May 2026 and 31 March 2027 lie in the financial year that began in April 2026. One day
  // later the number may come again.
  expect(await entered({ voucher_date: "2027-03-31" })).toBe(true);
  expect(await entered({ voucher_date: "2027-04-01" }), "the next financial year").toBe(false);
  // The number is a part of the stored MM/881. A search may find it, but only an equal key counts.
  expect(await entered({ voucher_number: "MM/88" })).toBe(false);
  expect(await entered({ party: { id: 1, name: "Walk-in" } }), "another party").toBe(false);
  expect(await entered({ type: "purchase_return" })).toBe(false);
  expect(await entered({ stored: { id } as Bill["stored"] }), "the bill itself").toBe(false);
});

test("a purchase without the supplier's number is known by its amount, unless the supplier always brings the same", async () => {
  const { api } = await createTestBackend();
  vi.stubGlobal("api", api);
  const mill = dataOf(await api.saveParty({ ...partyForm("Mill"), type: "supplier" }));
  const save = (voucher_number: string, day: string, item_price = 1000) => {
    const items = [orderLine({ item_price })];
    const bill = { party: mill, items, voucher_number, voucher_date: `${day}T06:00:00.000Z` };
    return api.saveSalesOrder({ saleOrder: saleOrder({ type: "purchase_invoice", ...bill }) });
  };
  dataOf(await save("PI/CS2605041", "2026-05-04"));

  const entered = (voucher_number: string, day: string, item_price = 1000) => {
    const empty = { ...newBill("purchase_invoice"), party: mill, voucher_number, voucher_date: `${day}T06:00:00.000Z` };
    return hasTwin(addItem(empty, { ...typedCartItem("Rice"), item_price }, rules));
  };
  expect(await entered("MM/881", "2026-05-11")).toBe(true);
  expect(await entered("", "2026-05-11")).toBe(true);
  expect(await entered("MM/881", "2026-05-11", 999)).toBe(false);
  // A month before 4 June is 4 May, and the twin has to be later than that day, so the one of 4
  // May just falls out.
  expect(await entered("MM/881", "2026-06-04"), "a month later").toBe(false);
  dataOf(await save("MM/880", "2026-06-20"));
  expect(await entered("MM/881", "2026-06-21"), "both have their own").toBe(false);
  dataOf(await save("PI/CS2605052", "2026-05-05"));
  // The purchases of 4 and 5 May both come to the same total as this one. More than one match in
  // the quarter means a usual amount, not a second entry.
  expect(await entered("PI/CS2605063", "2026-05-06"), "daily").toBe(false);

  // Ten purchases with totals of their own, 510 to 519, bring the supplier to the limit of few
  // purchases. The next one makes eleven, and from there only a twin of the very same day counts.
  for (let day = 10; day < 20; day++) dataOf(await save(`PI/${day}`, `2026-09-${day}`, 500 + day));
  dataOf(await save("PI/20", "2026-09-20"));
  expect(await entered("PI/21", "2026-09-20"), "two people, one paper").toBe(true);
  expect(await entered("PI/21", "2026-09-21"), "by chance, among many").toBe(false);
  for (const day of ["2027-01-05", "2027-02-03"]) dataOf(await save(`PI/${day}`, day));
  // The quarter back from 2 March begins on 3 December, so it holds both the January and the
  // February purchase, though only the latter is less than a month off.
  expect(await entered("", "2027-03-02"), "monthly").toBe(false);
});
