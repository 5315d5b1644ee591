/*
 * Answers whether sample data is installed, installs it and deletes it. An installation draws its
 * ids from a fresh block and hands one SampleSet from step to step: products and parties come
 * first because trading names them, and the gym, bookings, expenses and staff follow for one
 * flavor. A deletion first spares what the business has made its own, then removes bookings,
 * visits, expenses and staff, and at last purges the records that are still marked as samples.
 */
import type { Flavor } from "#shared/editions.ts";
import type { Area } from "../frame/area.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import { leaveBehind, type RecordType, selectRecords } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { readSettings } from "../settings/settings.ts";
import { addBookings, removeBookings } from "./bookings.ts";
import { addClubRecords } from "./club.ts";
import { addExpenses, removeExpenses } from "./expenses.ts";
import { addParties, addProducts } from "./masters.ts";
import { keepOwnRecords } from "./ownRecords.ts";
import { SampleSet } from "./sampleSet.ts";
import { addStaff, removeStaff } from "./staff.ts";
import { addTrading, TRADING_DAYS } from "./trading.ts";
import { removeVisits } from "./training.ts";

/** Sample ids lie far below those that terminals make. Each installation takes a fresh block of them. */
const FIRST_ID = 100_000_000_000;
const ID_BLOCK = 100_000;

/**
 * Finds the last block by its categories, which addProducts creates in every installation. The
 * highest id is rounded down to the start of its block and moved one block on: 100,000,000,007
 * gives 100,000,100,000. Without a category in the range max() yields null, and the first block is
 * used.
 */
function freshIdBlock(db: Database): number {
  const { id } = db.one<{ id: number | null }>(
    "SELECT max(id) AS id FROM records WHERE type = 'category' AND id BETWEEN ? AND ?",
    FIRST_ID,
    2 * FIRST_ID,
  );
  return id === null ? FIRST_ID : id - (id % ID_BLOCK) + ID_BLOCK;
}

/**
 * One marked record is enough to count as installed. Records that have lost the mark do not count,
 * so the answer can be false while former samples are still in use.
 */
function isInstalled(db: Database): boolean {
  return db.get("SELECT 1 FROM records WHERE is_sample") !== undefined;
}

function addSamples(call: BusinessCall, books: Books): void {
  // The flavor is kept in the accounts database, while the settings and all that is written here
  // belong to the business's own.
  const { accounts, db, member } = call;
  const { flavor } = accounts.one<{ flavor: Flavor }>("SELECT flavor FROM tenants WHERE id = ?", member.tenantId);
  const settings = readSettings(db);
  const set = new SampleSet(books, freshIdBlock(db));
  // Eight in the morning, TRADING_DAYS days ago. The master data is dated to this moment so that
  // it is there before the first sale.
  const opened = set.now.subtract(TRADING_DAYS, "day").startOf("day").add(8, "hour");

  const products = addProducts(set, opened, flavor);
  const parties = addParties(set, opened, settings);
  addTrading(set, products, parties);
  if (flavor !== "vestramolin") return;
  addClubRecords(set, opened, parties);
  addBookings(set, parties);
  addExpenses(set, opened);
  addStaff(call, set);
}

/** What a late sale may name. It then comes back as the business's own. */
const namedBySales: RecordType[] = ["party", "catalog_product", "member"];

/** Make-believe sales and shortages are no news for the owner. */
function changeQuietly(call: BusinessCall, work: (books: Books) => void): void {
  changeBooks(call, (books) => {
    work(books);
    // Emptied after the work and in place, because the notices hang on the books object that
    // changeBooks handed out.
    books.notices.length = 0;
  });
}

const installedMessage = "Sample data installed!";
const alreadyInstalledMessage = "Sample data is already installed.";

export const sampleDataArea: Area = {
  name: "sampleData",
  routes: [
    businessRoute("GET sample-data/status", {}, ({ db }) => ({
      success: true,
      is_sample_data_installed: isInstalled(db),
    })),

    businessRoute("POST sample-data/install", { needs: "owner" }, (call) => {
      if (isInstalled(call.db)) return { success: true, message: alreadyInstalledMessage };
      changeQuietly(call, (books) => addSamples(call, books));
      return { success: true, message: installedMessage };
    }),

    businessRoute("DELETE sample-data/delete", { needs: "owner" }, (call) => {
      changeQuietly(call, (books) => {
        // Comes first, since the steps after it delete whatever still carries the sample mark.
        keepOwnRecords(books);
        removeBookings(call.db);
        removeVisits(call.db);
        removeExpenses(call.db);
        removeStaff(call);
        // Read once with its data, as the loop below still needs the parties, products and members
        // after they are purged.
        const samples = selectRecords(call.db, "is_sample");
        for (const { type, id } of samples) books.purge(type, id);
        // Not before all have gone: what a deletion changes on the way would bring its party back.
        for (const sample of samples.filter(({ type }) => namedBySales.includes(type))) {
          leaveBehind(call.db, sample, { ...sample.data, is_sample_data: 0 });
        }
      });
      return { success: true, message: "Sample data deleted!" };
    }),
  ],
};
