import { expect, onTestFinished, test, vi } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { type Bill, type BillRules, newBill, walkInParty } from "../sale/bill.ts";
import { typedCartItem } from "../sale/cartItems.ts";
import { finishSale } from "../sale/finishSale.ts";
import { setParty, setVoucherDay } from "../sale/header.ts";
import { addItem, changeLine } from "../sale/lines.ts";
import { changesReturn, isReused } from "./changedBill.ts";
import { leftGoods } from "./leftGoods.ts";
import { billAsOpened, isEdited } from "./saveEdit.ts";

const rules: BillRules = { taxList: taxes, isGstEnabled: true, homeState: 33, priceListItems: [] };
const item = (name: string) => ({ ...typedCartItem(name), item_price: 100, tax_code: "GST_18" });

const noted = (bill: Bill): Bill => ({ ...bill, notes: "Ring twice" });
const longer = (bill: Bill) => changeLine(bill, 1, { quantity: 3 }, rules);
const on = (day: string) => (bill: Bill) => setVoucherDay(bill, day, rules);

test("an edit is asked about that makes another bill of the old one, or changes a return that is filed", async () => {
  const { api } = await createTestBackend();
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const empty = setParty({ ...newBill("sales_invoice"), voucher_number: "SI/1" }, walkInParty, rules);
  const sold = on("2026-05-20")(addItem(empty, item("Rice"), rules));
  const opened = dataOf(await api.saveSalesOrder(finishSale(sold, { settings: {}, userId: 1 })));

  const asked = (day: string, change: (bill: Bill) => Bill, isGstEnabled = true) => {
    vi.setSystemTime(new Date(`${day}T10:00`));
    const edit = { bill: change(billAsOpened(opened, rules)), rules: { ...rules, isGstEnabled }, opened };
    return [isEdited(edit) && "edited", isReused(edit) && "reused", changesReturn(edit) && "filed"].filter(Boolean);
  };
  expect(asked("2026-06-11", (bill) => bill)).toEqual([]);
  expect(asked("2026-06-11", noted)).toEqual(["edited"]);
  expect(asked("2026-06-10", longer), "the return is not due yet").toEqual(["edited"]);
  expect(asked("2026-06-11", longer)).toEqual(["edited", "filed"]);
  expect(asked("2026-06-11", on("2026-05-02"))).toEqual(["edited", "filed"]);
  expect(asked("2026-06-10", on("2026-04-30")), "into an earlier month").toEqual(["edited", "filed"]);
  expect(asked("2026-06-10", (bill) => on("2026-06-10")(longer(bill)))).toEqual(["edited", "reused"]);
  expect(asked("2026-06-10", on("2026-06-10")), "a date that was wrong").toEqual(["edited"]);
  expect(asked("2026-06-11", longer, false), "with GST off").not.toContain("filed");
});

test("what a bill leaves of its quotation is named", () => {
  const [cement, sand] = [
    { product_id: 1, product_name: "Cement", quantity: 50 },
    { product_id: 2, product_name: "Sand", quantity: 2.5 },
  ];
  expect(leftGoods([cement, sand, cement], [{ ...cement, quantity: 60 }])).toEqual(["Cement (40)", "Sand (2.5)"]);
  expect(leftGoods([cement, sand], [sand, cement])).toEqual([]);
});
