/*
 * Follows memberships from the sale through later changes and checks which bills they get, for
 * which cycles and at what amounts. The tests sell at a desk, and some also at a second terminal
 * that is cut off while the catalogue or the tax changes. They then move from day to day with
 * `on`, which also answers the membership with its bills as it stands by then. Days have to be
 * visited in rising order, because each result builds on the bills raised before it.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { SubscriptionProductPayload, SubscriptionProductRecord } from "#shared/records/index.ts";
import { dataOf } from "#testing/backend.ts";
import { saleOf, sell } from "#testing/club.ts";
import { goTo, openClubWithServer } from "#testing/clubServer.ts";
import { csvOf, importOnServer } from "#testing/imports.ts";
import { offline, undisturbed } from "#testing/network.ts";
import { connectTerminal } from "#testing/terminal.ts";
import { partyPayment } from "#testing/vouchers.ts";
import { type Settings, writeSettings } from "../settings/settings.ts";
import { saveAllMemberships } from "./membership.ts";

// Gives the real clock back, since these tests work on a mocked one.
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Shaped to be spread into a product. `expires_after` is the number of bills: the course with 4
 * gets four, while 0 sets no end.
 */
const plan = (interval: number, interval_unit: "month" | "year", expires_after = 0) => ({
  plan: { interval, interval_unit, expires_after },
});

test("what was sold stays sold, whatever the catalogue says by the time of the bills", async () => {
  const { server, owner, desk, club, on, payOff } = await openClubWithServer();
  // The name doubles as the code, and `terms` comes last so that it can override the common
  // fields.
  const add = async (name: string, sale_price: number, terms: Partial<SubscriptionProductPayload>) => {
    const common = {
      name,
      code: name,
      sale_price,
      tax_code: "GST_18",
      sub_type: "plan" as const,
      parent_product: club.gym.id,
    };
    return dataOf(await desk.api.createSubscriptionProduct({ subProduct: { ...common, ...terms } }));
  };
  const quarter = await add("Quarter", 3000, plan(3, "month"));
  const course = await add("Course", 1000, plan(1, "month", 4));
  const year = await add("Year", 9000, plan(1, "year"));
  await desk.reconcile();
  // Connected before the edits, so this terminal knows the catalogue as it was.
  const away = await connectTerminal(server);

  const sellPaid = async (at: typeof desk, products: SubscriptionProductRecord[]) => {
    const sale = saleOf(club, { products });
    return (await sell(at, { ...sale, paid_amount: sale.grand_total })).id;
  };
  const basket = [quarter, club.kit, club.locker];
  // Three are paid at once. `late` stays unpaid until 03-20, and `enteredLate` is paid but starts
  // a month before the day of its entry.
  const sold = {
    seasonal: await sellPaid(desk, basket),
    course: await sellPaid(desk, [course]),
    yearly: await sellPaid(desk, [year]),
    late: (await sell(desk, saleOf(club))).id,
    enteredLate: (await sell(desk, saleOf(club, { start_date: "2025-12-10", paid_amount: 1180 }))).id,
  };
  await desk.reconcile();

  // Cut off from here on, so the edits and the price list below do not reach the sale that this
  // terminal makes.
  away.network.interfere = offline;
  const edit = async ({ id, name }: SubscriptionProductRecord, terms: Partial<SubscriptionProductPayload>) =>
    dataOf(await desk.api.editSubscriptionProduct({ id, subProduct: { name, ...terms } }));
  // Each edit would change the bills if it reached a membership already sold: another price,
  // interval or number of bills, or an add-on that turns recurring or one-time.
  await edit(quarter, { sale_price: 7000, ...plan(1, "month", 2) });
  await edit(course, plan(6, "month", 1));
  await edit(year, plan(1, "month"));
  await edit(club.plan, plan(1, "year", 1));
  await edit(club.kit, { addon: { type: "recurring", interval_unit: "month" } });
  await edit(club.locker, { addon: { type: "one-time", interval_unit: "month" } });
  const entries = [{ package_id: club.gym.id, plan_id: [quarter.id, course.id, year.id, club.plan.id] }];
  const list = { name: "Sale", code: "SALE", type: "package", is_time_based: 0, discount_rate: 50, items: entries };
  await owner.call("POST products/price-list", list);
  const soldAway = await sellPaid(away, basket);

  await on("02-15", sold.yearly);
  away.network.interfere = undisturbed;
  await away.reconcile();
  await owner.call(`DELETE subscriptions/subscription-cancell/${sold.yearly}`);
  // Sent with the same products and start, so only the notes differ; the terms of the sale have to
  // survive such a save.
  await owner.request(
    `PUT subscriptions/${sold.seasonal}`,
    saleOf(club, { products: basket, notes: "Evenings", start_date: "2026-01-10" }),
  );
  const { bills } = await on("03-20", sold.late);
  await payOff(bills[0]);
  await owner.call(`PUT subscriptions/subscription-activation/${sold.yearly}`);
  // The late member's cycles begin on the 20th once it is paid, so each of these days finds one
  // more of its bills due.
  for (const day of ["04-25", "05-25", "06-25", "07-25"]) await on(day, sold.late);

  // Answers one text for each bill, its day and its total. A bill whose metadata has no
  // `cycle_start` is shown by its voucher date.
  const cyclesOf = async (id: number) => {
    const links = desk.db("subscription_voucher").select("voucher_id").where("subscription_id", id);
    const bills = await desk.db("voucher").whereIn("id", links).orderBy("id");
    return bills.map((bill) =>
      [JSON.parse(bill.metadata).cycle_start ?? bill.voucher_date, bill.grand_total].join(" "),
    );
  };
  // The first bill is 3500 plus 18 %, 4130. The renewals are 3200 plus 18 %, 3776, as the kit was
  // a one-time item when it was sold. Neither the new price of 7000 nor the price list shows.
  const ofQuarters = ["2026-01-10 4130", "2026-04-10 3776", "2026-07-10 3776"];
  expect(await cyclesOf(sold.seasonal)).toEqual(ofQuarters);
  expect(await cyclesOf(soldAway)).toEqual(ofQuarters);
  // 1000 plus 18 %, four times. The days visited go on to 07-25, but the plan was sold with four
  // bills.
  expect(await cyclesOf(sold.course)).toEqual([
    "2026-01-10 1180",
    "2026-02-10 1180",
    "2026-03-10 1180",
    "2026-04-10 1180",
  ]);
  // 9000 plus 18 %. The year is still running when the membership is cancelled and activated
  // again, so no second bill comes.
  expect(await cyclesOf(sold.yearly)).toEqual(["2026-01-10 10620"]);
  // Nothing for the month that had passed before it was paid.
  expect(await cyclesOf(sold.late)).toEqual([
    "2026-01-10 1180",
    "2026-04-20 1180",
    "2026-05-20 1180",
    "2026-06-20 1180",
    "2026-07-20 1180",
  ]);
  // One that was over when the desk entered it goes on from there.
  const entered = await cyclesOf(sold.enteredLate);
  // The first two look alike but are not the same: one is the voucher date of the sale, whose
  // cycle ran from 2025-12-10, the other the start of the next cycle.
  expect(entered.slice(0, 3)).toEqual(["2026-01-10 1180", "2026-01-10 1180", "2026-02-10 1180"]);
  expect(await on("07-25", sold.late)).toMatchObject({ start_date: "2026-03-20", status: "active" });
});

test("a plan of one bill that is paid late begins on the day of the payment, even if that arrives later still", async () => {
  // The second argument changes the club's own plan, here to a single bill.
  const { owner, desk, club, on, payOff } = await openClubWithServer({}, { expires_after: 1 });
  const { id } = await sell(desk, saleOf(club));
  const inTime = await sell(desk, saleOf(club));
  const { status, bills } = await on("02-20", id);
  expect(status).toBe("inactive");
  const [itsBill] = (await on("02-20", inTime.id)).bills;
  // Entered on 02-20 but dated 01-12, within the first month. So the start stays 01-10, and the
  // membership is over all the same.
  const entered = partyPayment(club.party.id, 1180, [[Number(itsBill?.id), 1180]]);
  dataOf(await desk.api.createPaymentParty({ ...entered, payment_date: "2026-01-12" }));
  expect(await on("02-20", inTime.id)).toMatchObject({ start_date: "2026-01-10", status: "inactive" });
  desk.network.interfere = offline;
  // Taken on 02-20 while the desk is offline and passed on from 03-01. The month counts from the
  // payment, so it still runs on 03-19 and is over on 03-20.
  await payOff(bills[0]);
  goTo("03-01");
  desk.network.interfere = undisturbed;
  const sold = await on("03-19", id);
  expect(sold).toMatchObject({ status: "active", start_date: "2026-02-20", bills: { length: 1 } });
  // Nor does a correction of the payment move its day.
  const payment = await desk.db("payment").first("id");
  const correction = partyPayment(club.party.id, 1180, [[Number(bills[0]?.id), 1180]]);
  dataOf(await desk.api.editPayment({ ...correction, mode: "upi", id: payment.id }));
  expect((await on("03-19", id)).last_paid_date).toBe(sold.last_paid_date);
  expect((await on("03-20", id)).status).toBe("inactive");
  // Nor does an edit renew it without a bill, be it by another start or by another plan.
  const subProduct = { name: "Year", sub_type: "plan", parent_product: club.gym.id, ...plan(1, "year") };
  const year = dataOf(await desk.api.createSubscriptionProduct({ subProduct }));
  await desk.reconcile();
  // Either change would give a second period for the one bill that was paid, so both are refused.
  for (const renewal of [{ start_date: "2026-03-20" }, { start_date: "2026-02-20", products: [year] }]) {
    const answer = await owner.request(`PUT subscriptions/${id}`, saleOf(club, renewal));
    expect(answer).toMatchObject({ status: 422, body: { message: "Please sell this membership anew." } });
  }
  // The same start and plan with other notes is accepted, which shows that the refusal is not for
  // edits as such.
  const notes = saleOf(club, { start_date: "2026-02-20", notes: "Came back" });
  expect((await owner.request(`PUT subscriptions/${id}`, notes)).status).toBe(200);
});

test("a part payment in the first cycle keeps its days, and the rest brings the bill of the running one", async () => {
  const { desk, club, on } = await openClubWithServer();
  const { id } = await sell(desk, saleOf(club));
  const [bill] = (await on("01-12", id)).bills;
  const paying = (amount: number) => partyPayment(club.party.id, amount, [[Number(bill?.id), amount]]);
  const payment = dataOf(await desk.api.createPaymentParty(paying(400)));
  // One second on, so that the two payments do not share a time stamp.
  vi.setSystemTime(Date.now() + 1000);
  dataOf(await desk.api.createPaymentParty(paying(300)));
  // 400 and 300 leave 480 of the 1180 open, so the membership is still pending.
  expect(await on("04-20", id)).toMatchObject({ status: "pending" });
  // The first payment grows from 400 to 880, and with the 300 that makes 1180. The start stays
  // 01-10, and of the cycles since then just the running one, from 04-10, is billed.
  dataOf(await desk.api.editPayment({ ...paying(880), id: payment.id }));
  expect(await on("04-20", id)).toMatchObject({
    status: "active",
    start_date: "2026-01-10",
    bill_queue: { cycle_start_date: "2026-04-10" },
    bills: { length: 2 },
  });
});

test("another plan counts from the next renewal on, and one that is put back before goes on as it was", async () => {
  const { owner, desk, club, on } = await openClubWithServer({}, { expires_after: 2 });
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  const subProduct = { name: "Year", sub_type: "plan", parent_product: club.gym.id, ...plan(1, "year") };
  const year = dataOf(await desk.api.createSubscriptionProduct({ subProduct }));
  await desk.reconcile();
  await owner.call(`PUT subscriptions/${id}`, saleOf(club, { products: [year] }));
  // The item is the new plan at once, while the price check below still answers the monthly one,
  // up to the day before the renewal of 02-10.
  expect(await on("02-08", id)).toMatchObject({ subscription_items: [{ product_id: year.id }] });
  expect(dataOf(await desk.api.checkPartyHasMemberPricing({ partyId: club.party.id }))).toMatchObject({
    product_name: "Monthly",
    expiry_at: "2026-02-09",
  });
  await owner.call(`PUT subscriptions/${id}`, saleOf(club, { start_date: "2026-01-10" }));
  // Two bills, for 01-10 and 02-10, are what the plan was sold with, so it ends on 03-10 as if it
  // had never been changed.
  expect(await on("03-10", id)).toMatchObject({ status: "inactive", bills: { length: 2 } });
});

test("memberships from before there were notes keep the terms of the day on which they get theirs", async () => {
  const { server, desk, club, on } = await openClubWithServer();
  const { id } = await sell(desk, saleOf(club, { products: [club.plan, club.locker], paid_amount: 1416 }));
  await desk.reconcile();
  server.withBooks(server.tenantId, ({ db }) => {
    // Strips the noted terms to imitate an old record; the next statement then saves the
    // memberships again.
    db.run("UPDATE records SET data = json_remove(data, '$.metadata.sold_terms') WHERE type = 'subscription'");
    db.run(saveAllMemberships);
  });
  // This day has to come before the edit: the terms noted by then are still those of a monthly
  // plan.
  await on("01-11", id);
  const subProduct = { name: "Monthly", ...plan(1, "year") };
  await desk.api.editSubscriptionProduct({ id: club.plan.id, subProduct });
  // 1200 plus 18 %. Had the yearly plan been taken over, no bill would be due on 02-10.
  expect((await on("02-10", id)).bills).toMatchObject([{}, { grand_total: 1416 }]);
});

test("a renewal bears the tax that the plan has by then, or the one that was chosen for the membership since", async () => {
  const { server, owner, desk, club, on } = await openClubWithServer();
  await desk.reconcile();
  const away = await connectTerminal(server);
  const soldAt = async (at: typeof desk, paid_amount: number, line = {}) =>
    (await sell(at, saleOf(club, { paid_amount, line }))).id;
  const plain = await soldAt(desk, 1180);
  // The same 1180 as the others, but as a price that includes its tax, so another rate changes the
  // taxable value and not the total.
  const withTax = await soldAt(desk, 1180, { price: 1180, is_tax_included: 1 });
  const chosen = await soldAt(desk, 1180);
  await desk.db("app_config").update({ settings: '{"gst_enable":"0"}' });
  const untaxed = saleOf(club, { paid_amount: 1000, line: { tax_code: "GST_NONE" } });
  // The totals are worked out without tax, but the items carry the code of the plan. The bill line
  // has to say `GST_NONE` nevertheless.
  const subscription_items = untaxed.subscription_items.map((item) => ({ ...item, tax_code: "GST_18" }));
  const { id: withoutGst, billId } = await sell(desk, { ...untaxed, subscription_items });
  expect(await desk.db("voucher_item").where("voucher_id", billId).pluck("tax_code")).toEqual(["GST_NONE"]);
  await desk.reconcile();
  // So is an old list, whose plan has a whole price.
  const setUp = (settings: Settings) => server.withBooks(server.tenantId, ({ db }) => writeSettings(db, settings));
  dataOf(await desk.api.editSubscriptionProduct({ id: club.plan.id, subProduct: { is_tax_included: 1 } }));
  await desk.reconcile();
  // Tax is off just for the import, so that the 1000 of the list is taken as a whole price, and on
  // again before the first renewal.
  setUp({ gst_enable: "0" });
  const list = csvOf("membership", ["7,2026-01-10,Anil,9000000011,,,,1000,,,yes"]);
  await importOnServer(owner, "membership", list, { package: { code: "GYM" }, plan: { code: "Monthly" } });
  setUp({ gst_enable: "1" });
  await desk.reconcile();
  const { id: imported } = await desk.db("subscription").where("subscription_number", "7").first("id");

  away.network.interfere = offline;
  const correctTo = async (tax_code: string) => {
    dataOf(await desk.api.editSubscriptionProduct({ id: club.plan.id, subProduct: { name: "Monthly", tax_code } }));
  };
  await correctTo("GST_5");
  // Sold at the old rate, as the offline terminal has not heard of the new one; its renewal has to
  // follow the plan all the same.
  const soldAway = await soldAt(away, 1180);
  // The next bill is foretold at the new rate as early as the day after: 1000 plus 5 %.
  expect(await on("01-11", plain)).toMatchObject({ grand_total: 1050, subscription_items: [{ tax_code: "GST_5" }] });
  const edit = saleOf(club, { line: { tax_code: "GST_12" } });
  await owner.call(`PUT subscriptions/${chosen}`, { ...edit, changed_fields: ["subscription_items"] });
  away.network.interfere = undisturbed;
  await away.reconcile();

  const billsOn = async (day: string) => {
    // Awaited by itself first, so that the day has been reached before the six are read side by
    // side.
    await on(day, plain);
    const bills = [plain, withTax, chosen, withoutGst, soldAway, imported].map(async (id) =>
      (await on(day, id)).bills.at(-1),
    );
    return (await Promise.all(bills)).map((bill) => `${bill?.taxable_value} ${bill?.grand_total}`).join(", ");
  };
  // In the order of the list above. At 5 %, 1000 becomes 1050, while 1180 with its tax included
  // holds 1123.81 and 1000 holds 952.38. The membership with a rate of its own pays 12 %, 1120.
  expect(await billsOn("02-10")).toBe("1000 1050, 1123.81 1180, 1000 1120, 1000 1050, 1000 1050, 952.38 1000");
  await correctTo("GST_18");
  // The plan was corrected after that choice, so the chosen rate gives way too and all six bear 18
  // %: 1180 / 1.18 is 1000, and 1000 / 1.18 is 847.46.
  expect(await billsOn("03-10")).toBe("1000 1180, 1000 1180, 1000 1180, 1000 1180, 1000 1180, 847.46 1000");

  setUp({ gstin: "" });
  await correctTo("GST_NONE");
  // A day between the two corrections, so that the first has taken effect before the second comes.
  await on("03-11", plain);
  await correctTo("GST_18");
  expect((await on("04-10", plain)).bills.at(-1)).toMatchObject({ grand_total: 1000 });
  setUp({ gstin: "33ABCDE1234F1Z5" });
  // The plan has kept its code since the bill of 04-10; with the `gstin` set, the same 1000 bears
  // 18 % again.
  expect((await on("05-10", plain)).bills.at(-1)).toMatchObject({ grand_total: 1180 });
});

test("a running member who changes to a course gets all of its bills", async () => {
  const { owner, desk, club, on, payOff } = await openClubWithServer();
  const course = dataOf(
    await desk.api.createSubscriptionProduct({
      subProduct: {
        name: "Course",
        code: "Course",
        sale_price: 2000,
        tax_code: "GST_18",
        sub_type: "plan",
        parent_product: club.gym.id,
        ...plan(1, "month", 2),
      },
    }),
  );
  await desk.reconcile();
  const sale = saleOf(club);
  const { id } = await sell(desk, { ...sale, paid_amount: sale.grand_total });
  // Moves to the day, which raises what is due, and then pays the first bill that is still open.
  const payOn = async (day: string) => payOff((await on(day, id)).bills.find(({ is_paid }) => !is_paid));
  await payOn("02-10");
  await owner.call(`PUT subscriptions/${id}`, saleOf(club, { products: [course], start_date: "2026-01-10" }));
  for (const day of ["03-10", "04-10"]) await payOn(day);
  // The two monthly bills paid before the change do not use up the course: it brings two of 2360,
  // for 03-10 and 04-10, and none on 05-10. `sort` compares as text, which is right here because
  // the totals all have four digits.
  expect((await on("05-10", id)).bills.map(({ grand_total }) => grand_total).sort()).toEqual([1180, 1180, 2360, 2360]);
});
