/*
 * Installs and deletes sample data through the server's own routes and checks what is left on both
 * sides. The first test follows the records to a connected terminal, which sees a change only
 * after `reconcile`, and runs once for each flavor. The second compares whole server tables before
 * and after, to show that real rows survive. Both set the clock first, because the samples are
 * dated relative to today.
 */
import { afterEach, expect, test, vi } from "vitest";
import { voucherTypes } from "#shared/documents/voucherTypes.ts";
import type { InventoryRow, PaymentRow, SubscriptionRow, VoucherItemRow, VoucherRow } from "#shared/records/index.ts";
import type { AttendanceSummaryRow, StaffUser } from "#shared/records/staff.ts";
import { localDay, today } from "#shared/time/dates.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";

// The mocked date would otherwise carry over into the next test, even when this one fails.
afterEach(() => {
  vi.useRealTimers();
});

// The first moment is ten minutes past midnight in India but still 4 March in UTC, so a mix-up of
// local and UTC days shows. The second is the evening of a month's last day.
test.each([
  ["zentrova", 29, "2026-03-05T00:10:00+05:30"],
  ["vestramolin", 33, "2026-10-31T21:00:00+05:30"],
])("%s samples reach a terminal as sound books, and leave it without a trace", async (flavor, state, now) => {
  vi.setSystemTime(now);
  const server = await startBusiness();
  const business = await server.createBusiness({ flavor, state });
  const { owner } = business;
  const terminal = await connectTerminal({ ...business, url: server.url });
  const rows = <Row>(table: string): Promise<Row[]> => terminal.db(table).select();

  await owner.call("POST sample-data/install", {}, { "X-Terminal-Number": "100" });
  // The second install must not leave a second set: the voucher numbers below have to be unique,
  // and the single install at the end has to give the same count.
  await owner.call("POST sample-data/install");
  await terminal.reconcile();

  const vouchers = await rows<VoucherRow>("voucher");
  const items = Map.groupBy(await rows<VoucherItemRow>("voucher_item"), (item) => item.voucher_id);
  expect(new Set(vouchers.map(({ type }) => type))).toEqual(new Set(voucherTypes));
  expect(new Set(vouchers.map(({ voucher_number }) => voucher_number)).size).toBe(vouchers.length);
  expect(new Set(vouchers.map(({ supply_type }) => supply_type)).size).toBe(4);
  for (const voucher of vouchers) {
    const { taxable_value, tax_total, cess_total, roundoff, igst_total, cgst_total } = voucher;
    // `Number` counts a null part as 0. The comparison to one decimal allows a difference below
    // 0.05.
    const parts = [taxable_value, tax_total, cess_total, roundoff].reduce<number>((sum, part) => sum + Number(part), 0);
    // A membership's subtotal is its total before a group's discount.
    expect(parts).toBeCloseTo(Number(voucher.is_subscription ? voucher.subtotal : voucher.grand_total), 1);
    // A sale within the business's state bears no IGST, and one to another state no CGST. With
    // state 29, a voucher supplied in 29 must have `igst_total` 0.
    expect(voucher.place_of_supply === state ? igst_total : cgst_total).toBe(0);
    expect(voucher.paid_amount).toBeLessThanOrEqual(voucher.grand_total);
    expect(items.get(voucher.id)?.length).toBeGreaterThan(0);
  }

  const payments = await rows<PaymentRow>("payment");
  expect(vouchers.some(({ voucher_date }) => localDay(String(voucher_date)) === today())).toBe(true);
  expect(payments.some(({ payment_date }) => payment_date === today())).toBe(true);
  // Samples may be dated today but not later than the clock, which is tight in the first case,
  // where only ten minutes of the day have passed.
  expect([...vouchers, ...payments].filter(({ created_at }) => new Date(String(created_at)) > new Date())).toEqual([]);
  const stock = (await rows<InventoryRow>("catalog_product_inventory")).map(({ quantity }) => quantity);
  expect(Math.min(...stock)).toBeGreaterThanOrEqual(0);
  const statuses = (await rows<SubscriptionRow>("subscription")).map(({ status }) => status);
  expect(statuses.join()).toBe(flavor === "vestramolin" ? "active,pending,active,active,cancelled,active" : "");
  expect(await rows("subscription_voucher")).toHaveLength(vouchers.filter((bill) => bill.is_subscription).length);
  // Forty days on, from 31 October to 10 December in the second case, the billing run must add
  // vouchers where there are memberships and none elsewhere.
  vi.setSystemTime(Date.now() + 40 * 86_400_000);
  server.runBilling(business.tenantId);
  await terminal.reconcile();
  expect((await rows("voucher")).length > vouchers.length).toBe(flavor === "vestramolin");
  // The clock returns to the moment of the first install, so the install at the end can be
  // compared with it.
  vi.setSystemTime(now);
  // Flattening the values of each answer counts the entries of its lists, whatever their keys are.
  // The counts keep the order of the paths.
  const bookingCounts = () =>
    Promise.all(
      ["blocks", "slots", "reservation", "maintenances"].map(
        async (path) => Object.values(await owner.call(`GET ${path}`)).flat().length,
      ),
    );
  expect(await bookingCounts()).toEqual(flavor === "vestramolin" ? [2, 10, 14, 2] : [0, 0, 0, 0]);
  const visitCount = () => server.withBooks(business.tenantId, ({ db }) => db.all("SELECT id FROM attendance").length);
  expect([visitCount() > 40, (await rows("plan_items")).length, (await rows("member_assigned_plans")).length]).toEqual(
    flavor === "vestramolin" ? [true, 8, 2] : [false, 0, 0],
  );
  expect(await rows("member_progress")).toHaveLength(flavor === "vestramolin" ? 54 : 0);

  await owner.call("DELETE sample-data/delete");
  // This count comes straight from the server's database, so it needs no `reconcile`, unlike the
  // terminal's tables below.
  expect(visitCount()).toBe(0);
  expect(await bookingCounts()).toEqual([0, 0, 0, 0]);
  await terminal.reconcile();
  for (const table of [
    "voucher",
    "voucher_payment",
    "payment",
    "catalog_product",
    "category",
    "member",
    "member_progress",
    "subscription",
    "enquiry",
    "training_plans",
  ]) {
    // The vouchers that the billing run added must be gone too. The second argument names the
    // table when the check fails.
    expect(await rows(table), table).toEqual([]);
  }
  expect(await owner.call("GET deleted/vouchers")).toEqual({ data: [] });
  expect(await owner.call("GET sample-data/status")).toEqual({ success: true, is_sample_data_installed: false });

  await owner.call("POST sample-data/install");
  await terminal.reconcile();
  // `vouchers` was read before the billing run, so its length is that of a fresh set.
  expect(await rows("voucher")).toHaveLength(vouchers.length);
});

test("a club's sample staff, holidays and expenses come and go beside the real ones; nobody signs in, or is billed GST", async () => {
  vi.setSystemTime("2026-08-10T12:00:00+05:30");
  const server = await startBusiness();
  const { owner, tenantId } = await server.createBusiness({ flavor: "vestramolin", gstin: "" });
  await owner.call("POST holiday", { name: "Our own", date: "2026-08-15" });
  await owner.call("POST tenant-users/staff-attendance", { type: "Check In" });
  const leave = { leave_from: "2026-08-20", leave_to: "2026-08-20", leave_days: 1 };
  await owner.call("POST tenant-users/create-leave-request", leave);
  const spent_at = new Date().toISOString();
  await owner.call("POST expenses", { purpose: "Tea", amount: 20, spent_at, payment_mode: "cash" });
  const tables = ["holidays", "staff_sessions", "leave_requests", "expenses"];
  const stored = () => server.withBooks(tenantId, ({ db }) => tables.map((table) => db.all(`SELECT * FROM ${table}`)));
  const users = () => owner.call<StaffUser[]>("GET tenant-users/all");
  // Taken after the real rows are posted and before the first install, this is what each deletion
  // must restore, column for column.
  const real = stored();

  // The second round shows that an install works after a deletion and gives the employees the same
  // ids again.
  for (const _ of ["first", "again"]) {
    await owner.call("POST sample-data/install");
    // More than two rows means at least two samples beside the posted one. For holidays it is
    // exactly three: 15 August is already the business's own, so only 2 October and next year's 26
    // January are added.
    expect(stored().map((rows) => rows.length > 2)).toEqual([true, true, true, true]);
    const taxed = "SELECT data FROM records WHERE type = 'voucher' AND data ->> 'tax_total' > 0";
    expect(server.withBooks(tenantId, ({ db }) => db.all(taxed))).toEqual([]);
    const employees = (await users()).slice(1);
    // An inactive user would put a falsy value in place of the id, so one comparison checks both.
    expect(employees.map(({ id, is_active }) => is_active && id)).toEqual([2, 3, 4]);
    for (const { phone } of employees) await expect(owner.call("POST auth/login", { phone })).rejects.toThrow();
    const { data } = await owner.call<{ data: { staff_summaries: AttendanceSummaryRow[] } }>(
      "GET tenant-users/get-staff-attendance-summary-reports",
    );
    // The owner comes first. The employees joined 60 days ago, which makes 61 days with today, 11
    // June to 10 August. Only granted leave counts: two days, none, and one.
    expect(data.staff_summaries.map((row) => [row.total_days, row.leave_days]).join(" ")).toBe("1,0 61,2 61,0 61,1");

    await owner.call("DELETE sample-data/delete");
    expect(stored()).toEqual(real);
    expect(await users()).toHaveLength(1);
  }
});
