/*
 * Gives a business a service trade: a few repair services, then a long run of delivered jobs with
 * their invoices, payments and expenses. The services and the lists of customers and goods must be
 * there before the first job, which refers to them by id. Jobs are written in batches, each in its
 * own transaction and under a clock set back by some days.
 */
import dayjs from "dayjs";
import { writePayment } from "#server/documents/payments.ts";
import { requireVoucher } from "#server/documents/vouchers.ts";
import type { Books } from "#server/frame/books/books.ts";
import { writeJobInvoice } from "#server/jobs/invoices.ts";
import { requireJob } from "#server/jobs/jobs.ts";
import { shiftDate } from "#testing/clock/shiftDate.ts";
import { openServerBooks } from "./serverBooks.ts";

const COUNT = 20_000;
const DAYS = 3 * 365;
const PER_COMMIT = 500;
const NUMBERED_PER_DAY = 5000;
const SERVICES = 20;

/** Adds three years of delivered jobs, each with a part and nine in ten paid, and as many expenses, to a stopped server. */
export function generateWorkshop(dataDir: string): void {
  const { db, user, openBooks, close } = openServerBooks(dataDir);
  const idsOf = (type: string, kind: string) =>
    db
      .all<{ id: number }>("SELECT id FROM records WHERE type = ? AND data ->> 'type' = ?", type, kind)
      .map(({ id }) => id);

  // The ids 1 to 20 are set by hand, because `addOne` works out a job's service from its index
  // instead of looking it up.
  for (let id = 1; id <= SERVICES; id++) {
    const service = { type: "service", code: `RP${id}`, unit: "NOS", tax_code: "GST_18", sale_price: 100 * id };
    openBooks().save("catalog_product", { ...service, id, name: `Repair ${id}` });
  }
  const [customers, goods] = [idsOf("party", "customer"), idsOf("catalog_product", "goods")];
  // Taken before the clock is shifted, so job times count back from the real present.
  const now = dayjs();

  function addOne(books: Books, index: number): void {
    // Jobs lie about 79 minutes apart: index 1 is nearly three years old, and index 20,000 is now.
    const time = now.subtract((DAYS * 24 * 60 * (COUNT - index)) / COUNT, "minute");
    const [at, local] = [time.toISOString(), time.format("YYYY-MM-DD HH:mm:ss")];
    const { id } = db.one<{ id: number }>(
      `INSERT INTO service_jobs (party_id, product_id, status, ordered_date, expected_delivery_date,
         actual_delivery_date, created_by, created_at)
       VALUES (:party, :product, 'delivered', :local, :local, :local, :user, :at) RETURNING id`,
      { party: customers[index % customers.length], product: 1 + (index % SERVICES), local, user: user.id, at },
    );
    db.run("INSERT INTO service_consumables VALUES (NULL, ?, ?, 'part', 1)", id, goods[index % goods.length]);
    const invoice = requireVoucher(books, writeJobInvoice(books, requireJob(db, id), at));
    // Every tenth index leaves its invoice unpaid.
    if (index % 10) writePayment(books, { voucherId: invoice.id, amount: invoice.grand_total, mode: "cash", at });
    db.run(
      "INSERT INTO expenses (purpose, paise, spent_at, payment_mode, payee_name) VALUES (?, ?, ?, 'cash', 'Ravi')",
      `Delivery charges ${index}`,
      1000 + index,
      at,
    );
  }

  for (let first = 1; first <= COUNT; first += PER_COMMIT) {
    // A number carries the day of its issue, and a day has no more than ten thousand.
    const daysAgo = Math.ceil((COUNT - first) / NUMBERED_PER_DAY);
    shiftDate(() => -daysAgo * 24 * 60 * 60_000);
    db.transaction(() => {
      const books = openBooks();
      for (let index = first; index < first + PER_COMMIT; index++) addOne(books, index);
    });
  }
  // Ends the shift, so that whatever runs later in this process sees the real date again.
  shiftDate(() => 0);
  close();
}
