/*
 * Writes the running costs of a gym as expenses, from the latest payment back to the opening day,
 * and deletes them again. The rows go straight into the expenses table with the sample mark set,
 * while their categories are records of the SampleSet. The removal goes by that mark.
 */
import type { Dayjs } from "dayjs";
import { toPaise } from "#shared/values/money.ts";
import type { Database } from "../frame/database.ts";
import { forgetEdits } from "../history/history.ts";
import type { SampleSet } from "./sampleSet.ts";

/** What is paid every so many days, the last time `since` days ago. */
type Outgoing = [purpose: string, payee: string, rupees: number, mode: string, every: number, since: number];

const outgoingsByCategory: Record<string, Outgoing[]> = {
  Premises: [
    ["Rent of the hall", "Lakshmi Estates", 12_000, "bank_transfer", 30, 12],
    ["Electricity bill", "Electricity Board", 3450, "upi", 30, 5],
  ],
  Upkeep: [
    ["Treadmill service", "FitCare Services", 1800, "upi", 45, 2],
    ["Towel laundry", "Sparkle Laundry", 420, "cash", 7, 1],
  ],
  Pantry: [["Drinking water cans", "Aqua Fresh", 240, "cash", 4, 0]],
};

export function addExpenses(set: SampleSet, opened: Dayjs): void {
  const { db, user } = set.books;
  for (const [name, outgoings] of Object.entries(outgoingsByCategory)) {
    const category = set.add("category", opened, () => ({ name, type: "expense" }));
    for (const [purpose, payee, rupees, mode, every, since] of outgoings) {
      // Walks backwards from the last payment. The rent, due every 30 days and last paid 12 days
      // ago, falls 12, 42, 72 and so on days ago, and stops before it would reach the opening.
      for (let day = set.now.subtract(since, "day"); day.isAfter(opened); day = day.subtract(every, "day")) {
        // Minutes since midnight, for a time between 9:00 and 18:00.
        const usual = day.startOf("day").add(set.between(9 * 60, 18 * 60), "minute");
        // An outgoing that was last paid today could get an hour that is still to come, so it is
        // held back to the present moment.
        const at = usual.isAfter(set.now) ? set.now : usual;
        db.run(
          `INSERT INTO expenses (purpose, payee_name, paise, payment_mode, spent_at, category_id, created_by, is_sample_data)
           VALUES (?, ?, ?, ?, ?, ?, ?, 1)`,
          purpose,
          payee,
          toPaise(rupees),
          mode,
          at.toISOString(),
          category.id,
          user.id,
        );
      }
    }
  }
}

/** An expense that the user entered stays, also under a sample category: that money was spent. */
export function removeExpenses(db: Database): void {
  // The ids come from the deletion itself, since the edit history of each expense has to go too
  // and the rows can no longer be asked for them.
  for (const { id } of db.all<{ id: number }>("DELETE FROM expenses WHERE is_sample_data RETURNING id")) {
    forgetEdits(db, "expense", id);
  }
}
