/*
 * Writes vouchers and payments straight through the server's own functions and checks the results,
 * partly as a connected terminal stores them. Each test opens a fresh shop with one party and one
 * taxed product, then sells to it with the same helper. The first follows a sale through payment,
 * sync and credit note; the others cover GST switched off and refused input.
 */
import { expect, test } from "vitest";
import { formatDate } from "#shared/time/dates.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import type { Books } from "../frame/books/books.ts";
import { writeSettings } from "../settings/settings.ts";
import { writePayment } from "./payments.ts";
import { type VoucherDraft, writeCreditNote, writeVoucher } from "./vouchers.ts";

const [PARTY, PRODUCT] = [7, 8];

async function openShop() {
  const server = await startBusiness();
  const withBooks = <Result>(work: (books: Books) => Result) => server.withBooks(server.tenantId, work);
  withBooks((books) => {
    const party_addresses = [{ id: 70, address: "4 MG Road", city: "Bengaluru" }];
    books.save("party", { id: PARTY, name: "Nandi", gstin: "29ABCDE1234F1Z5", place_of_supply: 29, party_addresses });
    // No tax flag is given, and the totals below add tax on top of 100.1.
    const terms = { sale_price: 100.1, tax_code: "GST_28_CESS_12", hsn: "8708" };
    books.save("catalog_product", { id: PRODUCT, name: "Horn", type: "goods", ...terms });
  });
  // The draft is spread last, so a test replaces only the fields it names; lines are replaced as a
  // whole.
  const sell = (draft: Partial<VoucherDraft> = {}) =>
    withBooks((books) =>
      writeVoucher(books, {
        type: "sales_invoice",
        partyId: PARTY,
        lines: [{ product_id: PRODUCT, quantity: 2 }],
        ...draft,
      }),
    );
  return { server, withBooks, sell };
}

test("the server's invoice, payment and credit note reach a terminal like any other", async () => {
  const { server, withBooks, sell } = await openShop();
  const invoice = sell({ total: "rounded" });
  withBooks((books) => writePayment(books, { voucherId: invoice.id, amount: 80, mode: "upi" }));
  // It connects after the sale and the payment, so both reach it through sync. What is written
  // later needs reconcile().
  const terminal = await connectTerminal(server);
  const stock = () => terminal.db("catalog_product_inventory").pluck("quantity");
  // 2 × 100.1 = 200.2 taxable; 28% gives 56.06 and 12% cess 24.02. That makes 280.28, rounded to
  // 280 by -0.28.
  const figures = { igst_total: 56.06, cess_total: 24.02, roundoff: -0.28, grand_total: 280, supply_type: "INTRB2B" };
  const day = formatDate(new Date(), "YYMMDD");
  expect(await terminal.db("voucher")).toMatchObject([{ ...figures, voucher_number: `SI/CS${day}1`, paid_amount: 80 }]);
  expect(await terminal.db("voucher_item")).toMatchObject([{ hsn: 8708, taxable_value: 200.2 }]);
  expect(await terminal.db("voucher_address")).toMatchObject([{ type: "billing", city: "Bengaluru" }]);
  expect(await stock()).toEqual([-2]);

  withBooks((books) => writeCreditNote(books, invoice));
  await terminal.reconcile();
  // The 80 stays allocated to the invoice, so the credit note starts unpaid.
  expect(await terminal.db("voucher").where("type", "credit_note")).toMatchObject([{ ...figures, paid_amount: 0 }]);
  expect(await terminal.db("voucher_item")).toHaveLength(2);
  expect(await stock()).toEqual([0]);
});

test("with GST switched off, the server's bill bears no tax, whatever its lines say", async () => {
  const { withBooks, sell } = await openShop();
  withBooks(({ db }) => writeSettings(db, { gst_enable: "0" }));
  // A line's own values override the catalogue's, but priceDeal spreads GST_NONE and a cess of 0
  // over both.
  const lines = [{ product_id: PRODUCT, quantity: 2, tax_code: "GST_28", cess_rate: 12 }];
  expect(sell({ lines })).toMatchObject({ tax_total: 0, cess_total: 0, grand_total: 200.2 });
});

test("unknown records and impossible amounts are refused, and use up no number", async () => {
  const { withBooks, sell } = await openShop();
  expect(() => sell({ partyId: 99 })).toThrow("Party not found.");
  expect(() => sell({ lines: [{ product_id: 99, quantity: 1 }] })).toThrow("Product not found.");
  // The 28% of the product's tax code still applies, while the line's 0 replaces its cess: 100 +
  // 28 = 128.
  const invoice = sell({ lines: [{ product_id: PRODUCT, quantity: 1, item_price: 100, cess_rate: 0 }] });
  expect(invoice).toMatchObject({ grand_total: 128, voucher_number: expect.stringMatching(/^SI\/CS\d{6}1$/) });
  const pay = (amount: number) =>
    withBooks((books) => writePayment(books, { voucherId: invoice.id, amount, mode: "cash" }));
  pay(28);
  // 128 - 28 leaves 100 open, so 0.01 more is refused.
  expect(() => pay(100.01)).toThrow("Paid amount cannot exceed total.");
  expect(() => pay(0)).toThrow("greater than zero");
});
