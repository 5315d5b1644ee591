/*
 * Writes a year of front-desk records into the server's storage inside one transaction. Leads go
 * through `books.save` one at a time, while the far more numerous visits are inserted with plain
 * SQL. The memberships that name a member are read first, because visits take their member and
 * membership from them in turn.
 */
import dayjs from "dayjs";
import { openServerBooks } from "./serverBooks.ts";

export const LEADS = 20_000;
const VISITS = 300_000;
const DAYS = 365;
const FIRST_LEAD_ID = 2_000_000_000_000;

const statuses = ["new", "interested", "open", "not_interested", "converted"];

/** Adds a year of leads, and a year of visits that ends yesterday, to the stopped server of the large club. */
export function addFrontDesk(dataDir: string): void {
  const { db, openBooks, close } = openServerBooks(dataDir);
  const books = openBooks();
  const holders = db.all<{ id: number; member_id: number; product_id: number }>(
    `SELECT id, data ->> 'member_id' AS member_id, data ->> 'product_id' AS product_id
     FROM records WHERE type = 'subscription' AND member_id`,
  );
  // Index 0 is 365 days ago and index 364 is yesterday, so today gets nothing.
  const days = Array.from({ length: DAYS }, (_, index) => dayjs().subtract(DAYS - index, "day"));
  // Spreads `count` records evenly, oldest first: of 20,000 leads, 0 to 54 fall on the first day
  // and 55 starts the second.
  const dayOf = (index: number, count: number) => days[Math.floor((index * DAYS) / count)] ?? dayjs();

  db.transaction(() => {
    for (let index = 0; index < LEADS; index++) {
      const day = dayOf(index, LEADS);
      books.save("enquiry", {
        id: FIRST_LEAD_ID + index,
        name: `Visitor ${index}`,
        mobile: String(8_000_000_000 + index),
        status: 1,
        lead_status: statuses[index % statuses.length],
        product_id: holders[0]?.product_id,
        created_at: day.toISOString(),
        followup_date: day.add(30, "day").format("YYYY-MM-DD"),
      });
    }
    for (let index = 0; index < VISITS; index++) {
      const { id, member_id } = holders[index % holders.length] ?? {};
      const day = dayOf(index, VISITS).format("YYYY-MM-DD");
      db.run("INSERT INTO attendance VALUES (NULL, ?, ?, ?, '06:30:00', '07:45:00', '', 0)", member_id, id, day);
    }
  });
  close();
}
