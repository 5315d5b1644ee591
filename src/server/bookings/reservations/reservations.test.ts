/*
 * Runs bookings, payments, cancellations and reports against a started server, in several tests
 * together with a connected terminal that syncs with it. `openFacilities` sets the clock and
 * creates one party and two blocks: the studio, booked by seats and with GST, and the court, whose
 * slots are taken whole. Slots 1 to 3 belong to the studio and 4 to 6 to the court. Most tests
 * compare what the server lists with what the terminal holds after `reconcile`, including the
 * party's balance.
 */
import { afterEach, expect, test, vi } from "vitest";
import { NOT_PUSHED_YET, type Reservation, type Slot } from "#shared/records/bookings.ts";
import type { PaymentRow, VoucherRow } from "#shared/records/index.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { dataOf } from "#testing/backend.ts";
import { addBlock, book, bookingOf, courtFields, readBlock, studioFields } from "#testing/bookings.ts";
import { partyForm } from "#testing/books.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { expectBooksToAgree } from "#testing/identities.ts";
import { saveSettings } from "#testing/server.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";

afterEach(() => {
  vi.useRealTimers();
});

/** A Wednesday, when the first slot is over and the second under way. */
const NOW = "2027-01-06T07:30:00+05:30";

/**
 * The clock is set before the server starts, because the creation day of the slots decides from
 * when the revenue report counts them.
 */
async function openFacilities() {
  vi.setSystemTime(NOW);
  const server = await startBusiness();
  const { owner } = server;
  const terminal = await connectTerminal(server);
  const party = dataOf(await terminal.api.saveParty(partyForm("Asha")));
  await terminal.pushed();
  // The studio is added first and so becomes block 1, the court block 2; later tests use these ids
  // directly.
  const [studio, court] = [await addBlock(owner, studioFields), await addBlock(owner, courtFields)];
  const read = async (id: number) =>
    (await owner.call<{ reservation: Reservation }>(`GET reservation/invoice/${id}`)).reservation;
  // A snapshot of reservations, vouchers and payments. Comparing two of them shows that a refused
  // request left nothing behind.
  const everything = () =>
    Promise.all(["reservation", "sync/vouchers", "sync/payments"].map((path) => owner.call(`GET ${path}`)));
  return { server, owner, terminal, party, studio, court, read, everything };
}

test("of twenty requests at once for one seat, one wins", async () => {
  const { owner, party, studio } = await openFacilities();
  const { request } = bookingOf(studio, party);
  const answers = await Promise.all(Array.from({ length: 20 }, () => owner.request("POST reservation/party", request)));
  // The nineteen losers get a conflict, and the single voucher below shows that none of them left
  // an invoice.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, ...Array(19).fill(409)]);
  expect((await owner.call("GET sync/vouchers")).data).toHaveLength(1);
  const taken = (day: string) =>
    owner.call("POST reservation/slot-reserved-seats", { slot_id: 1, reservation_time: day });
  // The seat is taken on the booked day only; the same slot is free on the next.
  expect([await taken("2027-01-07"), await taken("2027-01-08")]).toEqual([{ seats: [1] }, { seats: [] }]);
});

test("a booking that the form would not send is refused and writes nothing", async () => {
  const { owner, party, studio, court, everything } = await openFacilities();
  const other = await addBlock(owner, { ...studioFields, name: "Other" });
  const palace = await addBlock(owner, { ...courtFields, name: "Palace", per_person_cost: 1e9 });
  // The maintenance ends on the 21st, and the case below books that very day to show that the last
  // day is included.
  await owner.call("POST maintenances/", { block_id: 1, start_date: "2027-01-20", end_date: "2027-01-21" });
  // Takes slot 5, so that a later request for 4 and 5 meets one free and one taken slot.
  await book(owner, court, party, { slotIds: [5], persons: 2 });
  const before = await everything();

  const [seat, whole] = [bookingOf(studio, party).request, bookingOf(court, party).request];
  // Most cases carry totals that fit their change, so that the rule in question refuses them and
  // not the price comparison. A discount of -10 percent, for example, makes 500 into 550, or 649
  // with GST, and 2.5 persons at 150 make 375.
  for (const [request, message] of [
    [{ ...seat, grand_total: 1, paid_amount: 1.18 }, /price has changed/],
    [{ ...seat, paid_amount: 500 }, /price has changed/],
    [{ ...seat, paid_amount: 590.01 }, /price has changed/],
    [{ ...seat, paid_amount: 0 }, /mark as fully paid/],
    [{ ...seat, seat_id: [other.block_seats[0]?.id] }, /does not belong/],
    [{ ...seat, seat_id: [1, 1], grand_total: 1000, paid_amount: 1180 }, /invalid/],
    [{ ...seat, seat_id: [], grand_total: 0, paid_amount: 0 }, /select seats/],
    [{ ...seat, reservation_time: "06-01-2027" }, /already over/],
    [{ ...seat, reservation_time: "31-02-2027" }, /invalid/],
    [{ ...seat, reservation_time: "21-01-2027" }, /under maintenance/],
    [{ ...seat, is_slot_membership_discounted: 1, grand_total: 0, paid_amount: 0 }, /no active membership/],
    [{ ...seat, discount_value: -10, grand_total: 550, paid_amount: 649 }, /invalid/],
    [{ ...seat, discount_value: 500, grand_total: 0, paid_amount: 0 }, /too large/],
    [{ ...whole, multi_slots_ids: [4, 5], grand_total: 1200, paid_amount: 1200 }, /already booked/],
    [{ ...whole, multi_slots_ids: [4, 1], grand_total: 1200, paid_amount: 1200 }, /one block/],
    [{ ...whole, reserved_persons: 2.5, grand_total: 375, paid_amount: 375 }, /invalid/],
    [{ ...whole, reserved_persons: 100_001 }, /number is too large/],
    [bookingOf(palace, party, { persons: 100_000 }).request, /total is too large/],
  ] as const) {
    // The request is passed as the message, so that a failure names the case it belongs to.
    expect((await owner.request("POST reservation/party", request)).body.message, JSON.stringify(request)).toMatch(
      message,
    );
  }
  // An unknown party is told apart by the type of the refusal, not by its text.
  expect((await owner.request("POST reservation/party", { ...seat, reserved_by: 77 })).body.type).toBe(NOT_PUSHED_YET);
  expect(await everything()).toEqual(before);

  // The slot has begun but is not over, so it can still be booked. The reservation gets number 2,
  // which shows that the refused requests used up no numbers.
  const underWay = await book(owner, studio, party, { day: "2027-01-06", slotIds: [2] });
  expect([underWay.reservation_number, underWay.voucher?.voucher_number]).toEqual([
    "2",
    expect.stringMatching(/2701062$/),
  ]);
});

test("only its own party books free by a membership, from its start to its end and only while it is active", async () => {
  const { owner, terminal, party, court } = await openFacilities();
  const club = await openClub(terminal, { expires_after: 1 });
  const tomorrow = addDays(today(), 1);
  // The membership starts tomorrow, so today already serves as a day on which it does not hold
  // yet.
  const sale = saleOf(club, { start_date: tomorrow });
  const { id: membershipId } = await sell(terminal, { ...sale, paid_amount: sale.grand_total });
  await terminal.reconcile();
  const member = dataOf(await terminal.api.getPartyById(club.party.id));
  const found = async ({ id }: { id: number }, day?: string) =>
    dataOf(await terminal.api.getActiveMembership({ partyId: id, day }))?.id;
  // In turn: the member on the first day, another party on that day, and the member without a day
  // given, where today counts.
  const finds = [await found(member, tomorrow), await found(party, tomorrow), await found(member)];
  expect(finds).toEqual([membershipId, undefined, undefined]);
  expect((await terminal.api.checkPartyHasMemberPricing({ partyId: member.id })).success).toBe(false);

  // Valid for one month from 7 January, so 6 February is the last day and 7 February is already
  // outside.
  const [lastDay, end] = ["2027-02-06", "2027-02-07"];
  expect([await found(member, lastDay), await found(member, end)]).toEqual([membershipId, undefined]);

  // Uses the court's third slot because the first is over at this hour; the refusal must come from
  // the membership and not from the time.
  const early = { day: today(), slotIds: [Number(court.block_slots[2]?.id)] };
  // Another party, a day before the start and a day after the end.
  for (const [holder, choices] of [[party], [member, early], [member, { day: end }]] as const) {
    await expect(book(owner, court, holder, { ...choices, membershipId })).rejects.toThrow("no active membership");
  }
  // Names the expired membership but pays. The booking goes through without a link to it.
  const paid = await book(owner, court, member, { day: end, membershipId, waivesMembership: true });
  expect(paid).toMatchObject({ subscription_id: null, paid_amount: 600 });
  // The invoice shows the full 600 as a discount and has no payment, so the cancellation below has
  // nothing to credit.
  const free = await book(owner, court, member, { membershipId });
  expect(free).toMatchObject({ grand_total: 0, seats_reserved: 0, membership_plan_name: "Monthly" });
  expect(free.voucher).toMatchObject({ discount_amount: 600, voucher_payments: [] });
  expect((await owner.call(`DELETE reservation/cancel/${free.id}`)).reservation).toMatchObject({
    credit_note_id: null,
  });

  // After the membership itself is cancelled, a day within its term no longer admits the party.
  await owner.call(`DELETE subscriptions/subscription-cancell/${membershipId}`);
  await terminal.reconcile();
  expect(await found(member, tomorrow)).toBeUndefined();
  await expect(book(owner, court, member, { membershipId })).rejects.toThrow("no active membership");
});

test("a cancellation frees the seats, takes the points back and owes the money by a note of its own day", async () => {
  const { server, owner, terminal, party, studio, everything } = await openFacilities();
  await saveSettings(server, { rp_enabled: "1", rp_rate: 10, rp_slot_reservation: "1" });
  // Two seats at 500 less 10 percent make 900, GST adds 162, and the 1062 paid earn 106 points at
  // a rate of 10.
  const choices = { day: "2027-02-10", seatIds: [1, 2], discount: { type: "rate" as const, value: 10 } };
  const { voucher } = await book(owner, studio, party, choices);

  // Ten past midnight on 1 February in India is still 31 January in UTC. The note has to count for
  // February, which the January report below proves.
  vi.setSystemTime("2027-02-01T00:10:00+05:30");
  // A user without any rights may cancel.
  const frontDesk = await server.addUser([]);
  await frontDesk.call("DELETE reservation/cancel/1");
  const cancelled = await everything();
  // Neither a second cancellation nor a payment is accepted once the booking is cancelled, and
  // neither changes anything.
  expect((await owner.request("DELETE reservation/cancel/1")).status).toBe(409);
  expect((await owner.request("POST reservation/payment/", { reservation_id: 1, paid_amount: 1 })).status).toBe(409);
  expect(await everything()).toEqual(cancelled);
  expect((await owner.call(`GET party/${party.id}/reward-notes`)).notes).toMatchObject([
    { type: "debit", points: 106 },
    { type: "credit", points: 106 },
  ]);

  await terminal.reconcile();
  const { api, db } = terminal;
  const figures = { is_slot: 1, taxable_value: 900, tax_total: 162, grand_total: 1062 };
  expect(await db<VoucherRow>("voucher").orderBy("voucher_date")).toMatchObject([
    { ...figures, type: "sales_invoice", paid_amount: 1062, voucher_date: voucher?.voucher_date },
    { ...figures, type: "credit_note", paid_amount: 0, voucher_date: "2027-01-31T18:40:00.000Z" },
  ]);
  // Negative means that the business owes the party.
  expect(dataOf(await api.getPartyBalance(party.id))).toBe(-1062);
  // January keeps its full 900, since the note falls into the next month.
  const january = await api.getB2CSSalesReport({ startDate: "2027-01-01", endDate: "2027-01-31" });
  expect(january.data).toMatchObject([{ taxable_value: 900 }]);
  // Neither the invoice nor the note of a slot moves any stock.
  expect(await db("catalog_product_inventory").whereNot("quantity", 0)).toEqual([]);
  await expectBooksToAgree(terminal);

  await saveSettings(server, { rp_slot_reservation: "0" });
  // The same seats and day can be booked again after the cancellation. With points for bookings
  // switched off, the count of notes stays at two.
  await book(owner, studio, party, choices);
  expect((await owner.call(`GET party/${party.id}/reward-notes`)).notes).toHaveLength(2);
});

test("a cancellation that the server has lost to a backup is repeated with the same credit note", async () => {
  const { server, owner, terminal, party, studio, read } = await openFacilities();
  await book(owner, studio, party);
  // Taken after the booking and before the cancellation, so the restored server knows the
  // reservation only as booked.
  const restore = server.backUp();
  await owner.call("DELETE reservation/cancel/1");
  // The terminal receives the credit note here and still has it when the server has lost it.
  await terminal.reconcile();
  const balance = dataOf(await terminal.api.getPartyBalance(party.id));

  await restore();
  await terminal.reconcile();
  expect((await read(1)).status).toBe("booked");
  // The repetition happens a day later, and still the terminal ends up with one credit note and
  // the same balance.
  vi.setSystemTime("2027-01-07T10:00:00+05:30");
  await owner.call("DELETE reservation/cancel/1");
  await terminal.reconcile();
  expect(await terminal.db("voucher").orderBy("type").pluck("type")).toEqual(["credit_note", "sales_invoice"]);
  expect(dataOf(await terminal.api.getPartyBalance(party.id))).toBe(balance);
});

test("what is paid follows the invoice's payments, and no more than the balance is taken", async () => {
  const { owner, terminal, party, studio, read, everything } = await openFacilities();
  await book(owner, studio, party);
  const pay = async (paid_amount: number) =>
    (await owner.request("POST reservation/payment/", { reservation_id: 1, paid_amount, payment_mode: "upi" })).status;
  // The booking is paid in full already, so even 0.01 is more than the balance.
  expect(await pay(0.01)).toBe(422);

  await terminal.reconcile();
  const [payment] = await terminal.db<PaymentRow>("payment");
  dataOf(await terminal.api.deletePayment(Number(payment?.id)));
  await terminal.pushed();
  // The invoice was written without a due date, as it was paid at once; with its payment gone it
  // has one.
  expect(await read(1)).toMatchObject({ paid_amount: 0, voucher: { due_date: expect.any(String) } });
  const unpaid = await everything();
  expect([await pay(590.01), await pay(0)]).toEqual([422, 422]);
  expect(await everything()).toEqual(unpaid);
  // The entries are awaited one after the other. The first 500 leaves 90 open, so the second is
  // refused and the paid amount stays at 500.
  expect([await pay(500), await pay(500), (await read(1)).paid_amount]).toEqual([200, 422, 500]);

  // The credit note refunds no more than that, and the invoice asks for nothing.
  await owner.call("DELETE reservation/cancel/1");
  expect((await read(1)).paid_amount).toBe(500);
  await terminal.reconcile();
  // Ordered by type, the credit note comes first. 90 of it is set off against the open rest of the
  // invoice, which brings the invoice to 590, and the remaining 500 is owed to the party.
  expect(await terminal.db("voucher").orderBy("type").pluck("paid_amount")).toEqual([90, 590]);
  expect(dataOf(await terminal.api.getPartyBalance(party.id))).toBe(-500);
  await expectBooksToAgree(terminal);
});

test("a payment that is deleted after the cancellation is not refunded", async () => {
  const { owner, terminal, party, studio, read } = await openFacilities();
  await book(owner, studio, party);
  await owner.call("DELETE reservation/cancel/1");
  await terminal.reconcile();
  const notes = () => terminal.db<VoucherRow>("voucher").where("type", "credit_note");
  // Pays the 590 of the credit note out to the party, so that there is now one payment in each
  // direction.
  const refund = dataOf(await terminal.api.createPayment({ id: Number((await notes())[0]?.id), paid_amount: 590 }));
  await terminal.reconcile();
  // The type picks the payment for the booking and not the refund.
  const [taken] = await terminal.db<PaymentRow>("payment").where("type", "payment_in");
  dataOf(await terminal.api.deletePayment(Number(taken?.id)));
  await terminal.reconcile();
  // What was refunded without having come in is owed.
  expect(dataOf(await terminal.api.getPartyBalance(party.id))).toBe(590);

  // With the refund gone as well, no money has moved in either direction.
  dataOf(await terminal.api.deletePayment(Number(refund.payments[0]?.payment_id)));
  await terminal.reconcile();
  // Invoice and note now settle each other in full. The reservation still shows 0 as paid, because
  // a set-off is not money received.
  expect(await terminal.db("voucher").pluck("paid_amount")).toEqual([590, 590]);
  expect((await read(1)).paid_amount).toBe(0);
  await expectBooksToAgree(terminal);
});

test("a booking of which a credit note by hand took back a part is cancelled after its payment was deleted", async () => {
  const { owner, terminal, party, studio } = await openFacilities();
  const { voucher } = await book(owner, studio, party);
  await terminal.reconcile();
  // A note of 100 made out by hand against the booking's invoice, before the booking is cancelled.
  const items = [orderLine({ item_price: 100, type: "service", product_name: "Goodwill" })];
  const order = {
    type: "credit_note" as const,
    voucher_number: "CN/1",
    reference: voucher?.voucher_number,
    party,
    items,
  };
  dataOf(await terminal.api.saveSalesOrder({ saleOrder: saleOrder(order) }));
  await terminal.reconcile();
  const [taken] = await terminal.db<PaymentRow>("payment").where("type", "payment_in");
  dataOf(await terminal.api.deletePayment(Number(taken?.id)));
  await terminal.reconcile();
  await owner.call("DELETE reservation/cancel/1");
  await terminal.reconcile();
  // The cancellation credits only the 490 that the note by hand had left. Together they settle the
  // invoice of 590, and since no payment remains, the balance is 0.
  expect(await terminal.db("voucher").orderBy("paid_amount").pluck("paid_amount")).toEqual([100, 490, 590]);
  expect(dataOf(await terminal.api.getPartyBalance(party.id))).toBe(0);
  await expectBooksToAgree(terminal);
});

test("no push changes or deletes a booking's invoice or its slot's product", async () => {
  const { owner, party, studio } = await openFacilities();
  const { voucher } = await book(owner, studio, party);
  const productId = studio.block_slots[0]?.product.id;
  // The pushed version is dated later than the server's own, so it is not merely ignored for being
  // older.
  await owner.call("POST voucher", { ...voucher, grand_total: 1, is_slot: 0, updated_at: "2027-01-07T00:00:00Z" });
  await owner.call("POST catalog/products", { id: productId, name: "Mine", is_slot: 0 });
  // The answers to the two deletions are not looked at; what counts is that invoice and product
  // are unchanged afterwards.
  await owner.request(`DELETE voucher/${voucher?.id}`);
  await owner.request(`DELETE catalog/products/${productId}`);

  expect((await owner.call("GET sync/vouchers")).data).toMatchObject([
    { grand_total: 590, paid_amount: 590, is_slot: 1 },
  ]);
  expect((await owner.call("GET sync/products")).data).toContainEqual(
    expect.objectContaining({ id: productId, name: "spin_studio_06:00_07:00", is_slot: 1 }),
  );
});

test("slots and reports go by the booked day, and the reports leave cancellations out", async () => {
  const { owner, party, studio } = await openFacilities();
  // On weekends a court slot costs 800 instead of 600, which sets Saturday apart from Friday in
  // the figures below.
  await owner.call("POST blocks/2/price-rules", { rule_type: "weekends", price: 800 });
  await owner.call("POST maintenances/", { block_id: 1, start_date: "2027-01-09", end_date: "2027-01-12" });
  // Read again so that the bookings below start from the block with its new rule.
  const court = await readBlock(owner, 2);
  const [friday, saturday] = ["2027-01-08", "2027-01-09"];
  await book(owner, studio, party, { day: friday, seatIds: [1] });
  await book(owner, studio, party, { day: friday, seatIds: [2, 3] });
  await book(owner, court, party, { day: saturday, slotIds: [5, 4] });
  await book(owner, court, party, { day: friday });
  await book(owner, court, party, { day: "2027-01-10" });
  await owner.call("DELETE reservation/cancel/4");

  // Gives the reservation ids for each slot, joined by a plus sign, with commas between the slots.
  const held = async (query: string) =>
    (await owner.call<{ slots: Slot[] }>(`GET slots${query}`)).slots
      .map((slot) => [...slot.reservations, ...slot.multi_slot_reservation].map(({ id }) => id).join("+"))
      .join();
  // Without a day every booking appears, also the cancelled number 4. With Saturday only number 3
  // remains, on both of its slots, and the light list carries no reservations.
  expect([await held(""), await held(`?day=${saturday}`), await held("?light=1")]).toEqual([
    "1+2,,,3+4+5,3,",
    ",,,3,3,",
    ",,,,,",
  ]);

  // The time of day in the start does not cut Friday short; its bookings count in full.
  const period = { from_date: `${friday} 12:00:00`, to_date: saturday };
  expect((await owner.call("POST reservation/summary", period)).reservation_summary).toMatchObject([
    { block_name: "Spin Studio", total_reservations: 2, total_revenue: 1770 },
    { block_name: "VIP Court", total_reservations: 1, total_revenue: 1600 },
  ]);
  // On Friday two studio slots of six seats at 590 and all three court slots are unsold, the
  // cancelled one among them. On Saturday one court slot at 800 is left.
  const unbooked = 2 * 3540 + 3 * 600 + 800;
  // Three studio seats at 590 make 1770 and two court slots at 800 make 1600, together 3370. The
  // studio's three Saturday slots are in maintenance and so not among the nine available.
  expect((await owner.call("POST reservation/revenue", period)).reservation_revenue).toEqual({
    available_slots_count: 9,
    available_slots_amount: 3370 + unbooked,
    booked_slots_count: 3,
    booked_slots_amount: 3370,
    revenue: 3370,
    unbooked_slots_count: 6,
    unbooked_slots_amount: unbooked,
    maintenance_slots_count: 3,
    maintenance_slots_amount: 3 * 3540,
  });
  // The slots were created on 6 January, so of these six days only the last counts, with six
  // slots.
  const untilOpening = { from_date: "2027-01-01", to_date: "2027-01-06" };
  expect((await owner.call("POST reservation/revenue", untilOpening)).reservation_revenue).toMatchObject({
    available_slots_count: 6,
  });
});
