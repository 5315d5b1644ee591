/*
 * Sends each request in a table twice with the same request_id, and expects the repeat to give the
 * same answer and add no rows. openShop prepares a business with the records that the requests
 * name, and counts rows straight from the database files. The requests run in order and lean on
 * earlier ones: job 1 must exist before its notes and payment, and the booking before it is paid.
 * At the end, the known POST routes are compared with those tried or set aside.
 */
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { addBlock, bookingOf, courtFields } from "#testing/bookings.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { routeRights } from "#testing/routeRights.ts";
import { businessForm, pulled } from "#testing/server.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { Database } from "./frame/database.ts";

afterEach(() => {
  // openShop sets the date, which would otherwise carry over into the next test.
  vi.useRealTimers();
});

/** Everything else that is sent by POST: it creates nothing, its record has an id already, or it settles the same way. */
const othersThatPost = [
  ...Object.keys({ ...routeRights.accounts, ...routeRights.pulls, ...routeRights.pushes, ...routeRights.recycleBin }),
  ...Object.keys({ ...routeRights.realtime, ...routeRights.sampleData, ...routeRights.statements }),
  ...Object.keys({ ...routeRights.terminals, ...routeRights.leadForm }),
  "POST tenants/verify-business-access",
  "POST import-sync",
  "POST block-seat",
  "POST reservation/slot-reserved-seats",
  "POST reservation/summary",
  "POST reservation/revenue",
  "POST service-jobs/generate-invoice/:id",
  "POST subscriptions-members/member",
  "POST subscriptions/membership-card/regenerate",
  "POST tenant-users/check-leave-count",
  "POST config/check-version",
  "POST logs/report-issue",
  "POST config/check-system-time",
  "POST logs/log-data/:id",
];

async function openShop() {
  // Without fake timers this mocks the date alone, so the timers that the server and the terminal
  // rely on still run. The dates in the requests are chosen around this day.
  vi.setSystemTime("2027-01-06T07:30:00+05:30");
  const server = await startBusiness();
  const { owner, tenantId, dataDir } = server;
  const terminal = await connectTerminal(server);
  const club = await openClub(terminal);
  const membership = await sell(terminal, saleOf(club, { paid_amount: 1180 }));
  // The sale is made on the terminal and must reach the server before the attendance request can
  // name its membership.
  await terminal.pushed();
  // The ids are fixed because the requests name them: 21 is the item under repair, 22 goes into
  // the price list, the combo and the job, and lead 31 is turned into a party.
  await owner.call("POST catalog/products", { id: 21, name: "Repair", type: "service", sale_price: 100 });
  await owner.call("POST catalog/products", { id: 22, name: "Belt", type: "goods", sale_price: 100 });
  await owner.call("POST enquiry", { id: 31, name: "Rohit", mobile: "9000000011", status: 1, lead_status: "new" });
  const court = await addBlock(owner, courtFields);

  /** How many rows each table has, but for the answers that are kept. */
  function rowCounts(): Record<string, number> {
    const counts: Record<string, number> = {};
    // Only the accounts and this shop's own file are counted. A second shop must therefore show in
    // one of these two.
    for (const file of ["accounts.db", join("businesses", `${tenantId}.db`)]) {
      // Opened anew for each count, so it reads what the server has stored by then.
      const db = new Database(join(dataDir, file));
      // A kept answer adds a row of its own, so with that table included every request would seem
      // to have created something.
      for (const { name } of db.all<{ name: string }>(
        "SELECT name FROM sqlite_schema WHERE type = 'table' AND name <> 'answers'",
      )) {
        // The file is part of the key, as both databases may have a table of the same name. A
        // table name cannot be a bound parameter, so it is written into the query in quotes.
        counts[`${file} ${name}`] = db.one<{ count: number }>(`SELECT count(*) AS count FROM "${name}"`).count;
      }
      db.close();
    }
    return counts;
  }
  return { ...server, terminal, club, membership, court, rowCounts };
}

test("whatever creates something is stored once when it is sent again, as its answer was lost", async () => {
  const shop = await openShop();
  const { owner, club, court, rowCounts } = shop;
  const party = dataOf(await shop.terminal.api.getPartyById(club.party.id));
  // A function, as the job and its invoice do not exist yet when the table of requests is written.
  // The loop calls it when its turn comes.
  async function payJob() {
    const invoice = (await pulled(shop, "vouchers")).find(({ is_service }) => is_service);
    return { voucher_id: invoice?.id, amount: 50, mode: "cash" };
  }
  // The newest payment is deleted while the fields are being built, which is before the first
  // count of rows, so the deletion does not blur the comparison.
  async function payBookingAgain() {
    const payment = (await pulled(shop, "payments")).at(-1);
    await owner.call(`DELETE payment/${payment?.id}`);
    return { reservation_id: 1, paid_amount: 50, payment_mode: "cash" };
  }
  // The form brings its own request_id, as the loop adds one to plain objects only.
  const photo = new FormData();
  photo.set("request_id", "form");
  photo.set("service_job_id", "1");
  photo.set("photo", new File([Buffer.from("89504e470d0a1a0a", "hex")], "fan.png"));

  // The address is spelt as in routeRights, since the last check compares the two. Where it holds
  // a parameter, path gives the address that is really called.
  const requests: [address: string, fields: object | (() => Promise<object>), path?: string][] = [
    ["POST tenants", { ...businessForm, business_name: "Second shop" }],
    ["POST tenants/invite-user", { phone: "9000000077", name: "Bala", role_id: 3 }],
    ["POST custom-attribute/create", { name: "Colour", type: "text", options: "", resource: "", is_active: 1 }],
    ["POST taxes", { code: "OWN", label: "Own", rate: 7 }],
    ["POST expenses", { purpose: "Tea", amount: 20, spent_at: "2027-01-05T04:00:00Z", payment_mode: "cash" }],
    ["POST holiday", { name: "Pongal", date: "2027-01-15" }],
    ["POST tenant-users/staff-attendance", { type: "Check In" }],
    ["POST tenant-users/create-leave-request", { leave_days: 1, leave_from: "2027-02-01", leave_to: "2027-02-01" }],
    [
      "POST products/price-list",
      { name: "Sale", code: "S", type: "product", discount_rate: 5, is_time_based: 0, items: [{ product_id: 22 }] },
    ],
    [
      "POST catalog/combos",
      {
        name: "Set",
        code: "SET",
        sale_price: 90,
        is_tax_included: 1,
        tax_code: "GST_5",
        combo_items: [{ component_product_id: 22, quantity: 2 }],
      },
    ],
    ["POST enquiry/convert-party", { id: 31, name: "Rohit", mobile: "9000000011" }],
    [
      "POST subscriptions/attendance",
      { member_id: club.ravi.id, subscription_id: shop.membership.id, attendance_date: "2027-01-06", time: "07:00:00" },
    ],

    ["POST service-jobs", { party_id: club.party.id, product_id: 21 }],
    ["POST service-jobs/notes", { service_job_id: 1, note: "Worn" }],
    ["POST service-jobs/photos", photo],
    ["POST service-jobs/consumables", { service_job_id: 1, product_id: 22, quantity: 1, type: "part" }],
    ["POST service-jobs/status", { id: 1, status: "completed" }],
    ["POST service-jobs/payment", payJob],

    ["POST blocks", { ...courtFields, name: "Second court" }],
    ["POST slots", { block_id: court.id, start_time: "12:00", end_time: "13:00" }],
    ["POST blocks/:blockId/price-rules", { rule_type: "weekends", price: 700 }, `blocks/${court.id}/price-rules`],
    ["POST maintenances", { block_id: court.id, start_date: "2027-03-01", end_date: "2027-03-02" }],
    ["POST reservation/party", bookingOf(court, party).request],
    ["POST reservation/payment", payBookingAgain],
  ];
  for (const [address, fields, path] of requests) {
    const sent = typeof fields === "function" ? await fields() : fields;
    // All the requests share one id, so the server must not go by the id alone: a tax sent after a
    // custom attribute still has to be stored.
    const body = sent instanceof FormData ? sent : { request_id: "form", ...sent };
    const send = () => owner.request(path ? `POST ${path}` : address, body);
    const before = rowCounts();
    const first = await send();
    expect(first.status, `${address} ${JSON.stringify(first.body)}`).toBeLessThan(300);
    const after = rowCounts();
    // If the first sending changed no count, equal counts after the second would prove nothing.
    expect(after, address).not.toEqual(before);
    // Status and body must both match, so a refusal of the repeat as a duplicate would fail here.
    expect(await send(), address).toEqual(first);
    expect(rowCounts(), address).toEqual(after);
  }

  const tried = new Set([...requests.map(([address]) => address), ...othersThatPost]);
  const all = Object.values(routeRights).flatMap((routes) => Object.keys(routes));
  // A POST route that is neither tried nor set aside is named in the failure, so each new one must
  // be placed in one of the two lists.
  expect(all.filter((address) => address.startsWith("POST") && !tried.has(address))).toEqual([]);
});
