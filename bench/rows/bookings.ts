/*
 * Measures bookings in a club built for this row alone. The blocks are added through the server,
 * and the history is then written straight into its storage, which is quicker to fill than by
 * request. Single bookings are timed against the server first. Only then does a terminal sign in
 * and pull everything, after which its pages and reports are timed in the window.
 */
import { writeBooking } from "#server/bookings/reservations/book.ts";
import { SampleSet } from "#server/sampleData/sampleSet.ts";
import type { Block } from "#shared/records/bookings.ts";
import type { PartyRow } from "#shared/records/index.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { addBlock, bookingOf, courtFields, studioFields } from "#testing/bookings.ts";
import { OWNER_PHONE, pulled } from "#testing/server.ts";
import { choose } from "../../e2e/pages/controls.ts";
import { createBusiness, enterBusiness } from "../../e2e/support/business.ts";
import { FIRST_ID } from "../business/generate.ts";
import { withEmptyServer } from "../business/installation.ts";
import { addParties } from "../business/masters.ts";
import { openServerBooks } from "../business/serverBooks.ts";
import type { Row } from "../support/figures.ts";
import { timeAfterInput } from "../support/probe.ts";
import { FILLED_LIST, openFresh } from "../support/program.ts";
import { elapsed, percentile, samples } from "../support/timing.ts";
import { withWindow } from "../support/window.ts";

const BLOCKS = 20;
const SLOTS = 12;
const PARTIES = 2000;
const DAYS = 500;
const BOOKINGS_A_DAY = 100;
/**
 * Ten minutes for the terminal to enter the business, as it has to pull the whole history first.
 */
const LONGEST_PULL_MS = 600_000;

/** Bookings with their invoices and payments on each day up to today, written as the route writes them. */
function writeHistory(folder: string, blocks: Block[]): void {
  const { db, openBooks, close } = openServerBooks(folder);
  const set = new SampleSet(openBooks(), FIRST_ID, false);
  const parties = db.transaction(() => addParties(set, set.now.subtract(DAYS, "day"), PARTIES));
  // The slots were created moments ago, so they are dated back to the day before the first
  // booking. Otherwise the history would be older than the slots it uses.
  db.run("UPDATE slots SET created_at = ?", set.now.subtract(DAYS, "day").toISOString());
  const terms = { persons: null, membership: null, isFree: false, mode: "cash", reference: "" } as const;

  // From the oldest day to today, with one transaction for each day.
  for (let back = DAYS - 1; back >= 0; back--) {
    const books = openBooks();
    const entry = { at: set.now.subtract(back, "day").toISOString(), series: set };
    db.transaction(() => {
      for (const block of blocks) {
        // Each block takes 100 / 20 = 5 consecutive slots a day. The latest start is 12 - 5 = 7,
        // which still leaves slots 7 to 11, so the slice below is never short.
        const first = set.between(0, SLOTS - BOOKINGS_A_DAY / BLOCKS);
        for (const slot of block.block_slots.slice(first, first + BOOKINGS_A_DAY / BLOCKS)) {
          // Takes the first two seats, or an empty list where a block has no seats.
          const places = { block, slotIds: [slot.id], seatIds: block.block_seats.slice(0, 2).map(({ id }) => id) };
          const order = { ...terms, ...places, day: addDays(today(), -back), partyId: set.pick(parties).id };
          writeBooking(books, { ...order, discount: { type: "rate", value: 0 } }, entry);
        }
      }
    });
  }
  close();
}

/** A club of its own: 20 blocks of 12 slots, half of them with a hundred seats, and 50,000 reservations. */
export const bookings: Row = (report) =>
  withEmptyServer(async (server) => {
    const business = await createBusiness(server, { flavor: "vestramolin" });
    const blocks: Block[] = [];
    for (let number = 0; number < BLOCKS; number++) {
      // Even numbers, beginning with Hall 1, are the studios with 10 x 10 seats.
      const fields = number % 2 ? courtFields : { ...studioFields, num_rows: 10, num_columns: 10 };
      blocks.push(await addBlock(business.owner, { ...fields, name: `Hall ${number + 1}` }, SLOTS));
    }
    writeHistory(server.dataDir, blocks);

    const [party] = await pulled<PartyRow>(business, "parties");
    const times = await samples(200, (turn) => {
      // Starts tomorrow, clear of the history that ends today. The day moves on once all blocks
      // have had a turn, so no block is booked twice on one day: turn 45 takes block 5, three days
      // ahead.
      const day = addDays(today(), 1 + Math.floor(turn / BLOCKS));
      const { request } = bookingOf(blocks[turn % BLOCKS] as Block, party as PartyRow, { day });
      return elapsed(() => business.owner.call("POST reservation/party", request));
    });
    report({ name: "A booking with its invoice and payment, p95", value: percentile(times, 95), goal: 50 });

    await withWindow({ folder: server.dataDir, apiUrl: server.url, flavor: "vestramolin" }, async (terminal) => {
      const { page } = terminal;
      await terminal.start();
      await enterBusiness(page, server, OWNER_PHONE, LONGEST_PULL_MS);
      const open = async (name: string, path: string, filled: string, goal: number) =>
        report({ name, value: await openFresh(page, path, filled), goal });

      await open("Open the calendar", "/reservation/index", "main section[data-state]", 500);
      await open("Open the Blocks page", "/block/index", FILLED_LIST, 500);
      await open("Open the list of reservations", "/reservation/index?view=list", FILLED_LIST, 1000);
      for (const name of ["Summary", "Revenue"]) {
        await openFresh(page, `/reports/slotReservation${name}`, FILLED_LIST);
        await choose(page, "Period", "Custom");
        // Both ends count, so 364 days back makes a period of 365 days.
        await page.getByLabel("Start Date").fill(addDays(today(), -364));
        // Leaves out the two digits of the day, so the date is incomplete and the period not yet
        // chosen in full. Typing them is the timed input, which keeps opening the page and setting
        // the other fields out of the figure.
        await page.getByLabel("End Date").fill(today().slice(0, -2));
        const lastKeys = () => page.keyboard.type(today().slice(-2));
        const value = await timeAfterInput(page, FILLED_LIST, lastKeys);
        report({ name: `Slot Reservation ${name} of a year`, value, goal: 1000 });
      }
    });
  });
