/*
 * Plays a membership desk against a test server and checks what terminals report once the records
 * have travelled. The first test works wholly offline and puts one set of expectations to two
 * terminals: the desk itself, then a newly connected one that can know the day only through the
 * server. The second rolls the server back behind a sale and its cancellation, and expects the
 * desk to bring both back.
 */
import { expect, test } from "vitest";
import { today } from "#shared/time/dates.ts";
import { dataOf } from "#testing/backend.ts";
import { readBooks } from "#testing/books.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { expectBooksToAgree } from "#testing/identities.ts";
import { offline, undisturbed } from "#testing/network.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";

test("a day at the desk without the server shows in the books, and later on a second terminal", async () => {
  const server = await startBusiness();
  const desk = await connectTerminal(server);
  const { api } = desk;
  // Cut off before the club is opened, so its products and members too are made without the
  // server.
  desk.network.interfere = offline;
  const club = await openClub(desk);
  const { id, billId } = await sell(desk, saleOf(club, { products: [club.plan, club.fee] }));
  // The bill is 1000 and 500 plus 18% tax, 1180 + 590 = 1770, which these two payments settle
  // exactly.
  for (const amount of [770, 1000]) dataOf(await api.createPaymentSubscription({ voucher_id: billId, amount }));
  const measures = { weight_kg: 72, height_cm: 170, workout_duration_minutes: 40, calories_burned: 300 };
  dataOf(await api.createMemberProgress({ member_id: club.ravi.id, measured_at: today(), notes: "", ...measures }));
  const lead = dataOf(
    await api.createEnquiry({ name: "Sneha", status: 1, lead_status: "new", product_id: club.gym.id }),
  );
  dataOf(await api.addEnquiryNote({ enquiry_id: lead.id, notes: "Wants a trial" }));

  // The ids come from the desk, so a second terminal passes only if records keep their ids on the
  // way.
  async function expectTheDay(terminal: ConnectedTerminal) {
    const { api, db } = terminal;
    const day = { startDate: today(), endDate: today() };
    expect(dataOf(await api.getSubscriptionData({ id })).data).toMatchObject([
      { status: "active", paid_amount: 1770, member: { member_name: "Ravi" }, subscription_voucher: [{ is_paid: 1 }] },
    ]);
    const ledger = dataOf(await api.getPartyLedger(club.party.id));
    expect(ledger.map(({ debit, credit }) => debit - credit)).toEqual([1770, -770, -1000]);
    const dayBook = dataOf(await api.getDayBookReport({ ...day, reportType: "sales_invoice" }));
    expect(dayBook).toMatchObject([{ total: 1770, balanceAmount: 0 }]);
    expect(dataOf(await api.getB2CSSalesReport(day))).toMatchObject([
      { invNo: dayBook[0]?.srNo, invoiceValue: 1770, taxable_value: 1000, cgst: 90 },
      { taxable_value: 500, cgst: 45 },
    ]);
    await expectBooksToAgree(terminal);
    expect([await db("member_progress").pluck("weight_kg"), await db("enquiry_notes").pluck("notes")]).toEqual([
      [72],
      ["Wants a trial"],
    ]);
    expect(dataOf(await api.getEnquiry({ id: lead.id }))).toMatchObject({ product: { name: "Gym" } });
  }
  await expectTheDay(desk);
  desk.network.interfere = undisturbed;
  await desk.reconcile();
  await expectTheDay(await connectTerminal(server));
});

test("a sale that was taken back stays settled when the server goes back", async () => {
  const server = await startBusiness();
  const desk = await connectTerminal(server);
  const club = await openClub(desk);
  await desk.reconcile();
  // This copy has the club but not the sale, so after the restore the server can learn of the sale
  // and its cancellation only from the desk.
  const restore = server.backUp();
  const { id } = await sell(desk, saleOf(club, {}));
  await desk.reconcile();
  // Cancelled on the server alone; the desk hears of it at the next reconcile.
  await server.owner.call(`DELETE subscriptions/subscription-cancell/${id}`);
  await desk.reconcile();
  const books = await readBooks(desk.db);
  expect(books.vouchers).toMatchObject([{ is_paid: 1 }, { is_paid: 1 }]);

  await restore();
  await desk.reconcile();
  expect(await readBooks((await connectTerminal(server)).db)).toEqual(books);
});
