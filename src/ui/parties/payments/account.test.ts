import { expect, test, vi } from "vitest";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { partyForm } from "#testing/books.ts";
import { partyPayment, saleOrder } from "#testing/vouchers.ts";
import { doubtAbout, moneyOnAccount } from "./account.ts";

test("a payment without a bill is doubted where it makes a balance grow, or where nothing was owed", async () => {
  const { api } = await createTestBackend();
  vi.stubGlobal("api", api);
  const addParty = async (name: string, opening_balance = 0) =>
    dataOf(await api.saveParty({ ...partyForm(name), opening_balance }));
  const [asha, mill, newcomer] = [await addParty("Asha"), await addParty("Mill"), await addParty("Newcomer")];
  const pay = async (type: "payment_in" | "payment_out", { id }: { id: number }, amount: number) =>
    dataOf(await api.createPaymentParty({ ...partyPayment(id, amount), type }));

  await api.saveSalesOrder({ saleOrder: saleOrder({ party: asha }) });
  expect(await doubtAbout(asha.id, "payment_out")).toEqual({ balance: 1000, isAdvance: false });
  expect(await doubtAbout(asha.id, "payment_in")).toBeNull();
  expect(await doubtAbout(newcomer.id, "payment_out"), "a first advance").toBeNull();

  const purchase = saleOrder({ type: "purchase_invoice", voucher_number: "MM/1", party: mill });
  const { id } = dataOf(await api.saveSalesOrder({ saleOrder: purchase }));
  expect(await doubtAbout(mill.id, "payment_in")).toEqual({ balance: -1000, isAdvance: false });
  expect(await doubtAbout(mill.id, "payment_out")).toBeNull();
  await api.createPayment({ id, paid_amount: 1000, mode: "cash", reference_number: "" });
  expect(await doubtAbout(mill.id, "payment_out"), "paid with its bill").toEqual({ balance: 0, isAdvance: true });
  expect(await moneyOnAccount(mill.id, "payment_out")).toBe(0);
  await pay("payment_out", mill, 1000);
  expect(await doubtAbout(mill.id, "payment_out")).toEqual({ balance: 1000, isAdvance: true });
  expect(await moneyOnAccount(mill.id, "payment_out")).toBe(1000);

  // What was owed from before the first bill is no money on account once it is paid, nor is the odd rupee.
  const regular = await addParty("Regular", 700);
  await pay("payment_in", regular, 705);
  expect(await moneyOnAccount(regular.id, "payment_in")).toBe(0);
  expect(await doubtAbout(regular.id, "payment_in")).toBeNull();
  await pay("payment_in", regular, 300);
  expect(await moneyOnAccount(regular.id, "payment_in")).toBe(305);
  expect(await doubtAbout(regular.id, "payment_in")).toEqual({ balance: -305, isAdvance: true });
});
