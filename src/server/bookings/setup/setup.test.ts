/*
 * Tests the setup of blocks, slots, price rules and maintenance through the owner's requests, with
 * a connected terminal to show what reaches it. Each test starts from `openStudio`, which opens a
 * fresh business with a fixed clock and one studio block, whose id is 1. The calls within a test
 * build on each other, so their order and the ids they expect belong together.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { Block, PriceRule } from "#shared/records/bookings.ts";
import type { ProductRow } from "#shared/records/index.ts";
import { dataOf } from "#testing/backend.ts";
import { addBlock, book, courtFields, readBlock, studioFields } from "#testing/bookings.ts";
import { partyForm } from "#testing/books.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";

// Without this the clock set by one test would still hold in the next.
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The clock is set before the business starts, so everything sees the same day. The party is saved
 * on the terminal and must have been pushed before the server can book for it.
 */
async function openStudio() {
  vi.setSystemTime("2027-01-06T10:00:00+05:30");
  const server = await startBusiness();
  const { owner } = server;
  const terminal = await connectTerminal(server);
  const party = dataOf(await terminal.api.saveParty(partyForm("Asha")));
  await terminal.pushed();
  // Gives the message of a refusal, or "accepted" for status 200, so one comparison covers both
  // outcomes.
  const refusal = async (address: string, body?: object) => {
    const answer = await owner.request(address, body);
    return answer.status === 200 ? "accepted" : answer.body.message;
  };
  return { owner, terminal, party, refusal, studio: await addBlock(owner, studioFields) };
}

const INVALID = "The given data was invalid";

test("a slot's product follows its block, stays out of the product lists and goes with it", async () => {
  const { owner, terminal, studio } = await openStudio();
  // Reconciles first, so the list shows what the terminal holds after the server's latest changes.
  async function products() {
    await terminal.reconcile();
    const rows = await terminal
      .db<ProductRow>("catalog_product")
      .where({ is_slot: 1, type: "service" })
      .orderBy("name");
    return rows.map(({ name, sale_price, tax_code }) => `${name} ${sale_price} ${tax_code}`);
  }
  // Two rows of three seats, which is also the capacity of 6 expected of the slot.
  expect(studio.block_seats.map(({ seat_number }) => seat_number).join()).toBe("A1,A2,A3,B1,B2,B3");
  expect(studio.block_slots[0]).toMatchObject({ start_time: "06:00:00", capacity: 6 });
  expect((await products())[0]).toBe("spin_studio_06:00_07:00 500 GST_18");
  expect(JSON.stringify(dataOf(await terminal.api.getProducts()))).not.toContain("spin_studio");

  // Turns the studio into a block without seats, which gives its products a new name, price and
  // tax.
  await owner.call("PUT blocks/1", { ...courtFields, tax_code: "GST_5" });
  await owner.call("PUT slots/1", { block_id: 1, start_time: "12:00 PM", end_time: "01:30 PM" });
  await owner.call("DELETE slots/2");
  // Of three slots, one was deleted and one moved to noon. Sorting by name puts 08:00 before
  // 12:00.
  expect(await products()).toEqual(["VIP_court_08:00_09:00 600 GST_5", "VIP_court_12:00_13:30 600 GST_5"]);
  expect(await readBlock(owner, 1)).toMatchObject({ block_seats: [], block_slots: [{ capacity: 1 }, { capacity: 1 }] });

  await owner.call("DELETE blocks/1");
  expect(await products()).toEqual([]);
  // An empty list here shows that the products were purged and not merely marked as deleted.
  expect(await owner.call("GET catalog/deleted/products")).toEqual({ data: [] });
});

test("what a reservation names stays, even once it is cancelled, and a refusal changes nothing", async () => {
  const { owner, party, studio, refusal } = await openStudio();
  // Booked and then cancelled, so the refusals below show that a cancelled reservation still holds
  // its seats and slot.
  await book(owner, studio, party);
  await owner.call("DELETE reservation/cancel/1");
  await addBlock(owner, courtFields, 0);
  // Taken after the setup and compared after all the refusals, so a partial write by any of them
  // would show.
  const before = await readBlock(owner, 1);

  const inUse = "This block has reservations and cannot be edited or deleted.";
  const slotInUse = "Slots with reservations cannot be edited/deleted";
  const slot = (start_time: string, end_time: string) => ({ block_id: 1, start_time, end_time });
  const grid = { block_id: 1, num_rows: "2", num_columns: "4", seat_price: "1" };
  // The first case would rename the block before its third row is refused, so it also checks that
  // the rename is undone. 08:30 falls within the slot from 08:00 to 09:00, and 12:00 AM is the
  // start of the day, hence before 11:00 PM.
  for (const [address, body, message] of [
    ["PUT blocks/1", { ...studioFields, name: "New", num_rows: 3 }, inUse],
    ["PUT blocks/1", { ...courtFields, name: "New" }, inUse],
    ["POST block-seat/", grid, inUse],
    ["DELETE block-seat/1", undefined, inUse],
    ["DELETE blocks/1", undefined, inUse],
    ["PUT slots/1", slot("05:00 AM", "06:00 AM"), slotInUse],
    ["DELETE slots/1", undefined, slotInUse],
    ["PUT blocks/1", { ...studioFields, name: " vip court " }, "Block name already exists"],
    ["PUT blocks/1", { ...studioFields, tax_code: "GST_99" }, "Tax not found."],
    ["POST block-seat/", { ...grid, num_rows: 0 }, INVALID],
    ["POST block-seat/", { ...grid, num_columns: 26 }, "The number is too large."],
    ["POST slots", slot("08:30 AM", "10:00 AM"), "Slot is already present for this time."],
    ["POST slots", slot("11:00 PM", "12:00 AM"), "End time must be after start time."],
    ["POST blocks/1/price-rules", { rule_type: "weekdays", price: -1 }, INVALID],
    ["POST blocks/1/price-rules", { rule_type: "weekdays", price: "" }, INVALID],
    ["POST blocks/1/price-rules", { rule_type: "custom_days", price: 1 }, INVALID],
    [
      "POST blocks/2/price-rules",
      { rule_type: "weekdays", price: 1, slot_ids: [1] },
      "A price rule can name only slots of its own block.",
    ],
  ] as const) {
    // The second argument names the failing case, which the message alone would not show.
    expect(await refusal(address, body), `${address} ${JSON.stringify(body)}`).toBe(message);
  }
  expect(await readBlock(owner, 1)).toEqual(before);

  // The size stays the same, so this is accepted despite the reservation, and the seats keep their
  // ids with only the price changed.
  const { block } = await owner.call<{ block: Block }>("PUT blocks/1", { ...studioFields, seat_price: 450 });
  expect(block.block_seats).toEqual(before.block_seats.map((seat) => ({ ...seat, seat_price: 450 })));
});

test("a rule goes with its last slot, and does not spread to the whole block", async () => {
  const { owner } = await openStudio();
  // Creates rules 1 to 3: for one slot, for two and for the whole block. The price is sent as text
  // and expected back as a number.
  for (const slot_ids of [[1], [1, 2], []]) {
    await owner.call("POST blocks/1/price-rules", { rule_type: "weekends", price: "99.5", slot_ids });
  }
  // Sends only the flag; the empty slot list expected below shows that this part of the rule was
  // kept.
  await owner.call("PUT blocks/1/price-rules/status/3", { is_active: false });
  await owner.call("DELETE slots/1");
  expect(
    (await owner.call<{ block_price_rules: PriceRule[] }>("GET blocks/1/price-rules/")).block_price_rules,
  ).toMatchObject([
    { id: 2, slot_ids: [2], price: 99.5, is_active: true },
    { id: 3, slot_ids: [], is_active: false },
  ]);

  // The price of a seat is not that of the whole block.
  await owner.call("PUT blocks/1", courtFields);
  // Rule 3 was already off, so it is rule 2 that shows the change of seat type switching rules
  // off.
  expect((await readBlock(owner, 1)).price_rules.map(({ is_active }) => is_active)).toEqual([false, false]);
});

test("maintenance begins tomorrow at the earliest, never covers a live booking, and is fixed from its last day", async () => {
  const { owner, party, studio, refusal } = await openStudio();
  const days = (start_date: string, end_date: string) => ({ block_id: 1, start_date, end_date });
  // Booked three days ahead, which is the last day of the third window below.
  await book(owner, studio, party, { day: "2027-01-09" });
  // Each request breaks one rule: the first starts today, the second ends before it starts, and
  // the third reaches the booked day.
  expect(await refusal("POST maintenances/", days("2027-01-06", "2027-01-07"))).toMatch(/tomorrow/);
  expect(await refusal("POST maintenances/", days("2027-01-08", "2027-01-07"))).toMatch(/on or after/);
  expect(await refusal("POST maintenances/", days("2027-01-07", "2027-01-09"))).toMatch(/has reservations/);

  await owner.call("DELETE reservation/cancel/1");
  // The same days as the last refusal, now accepted because the booking is cancelled.
  const { data } = await owner.call("POST maintenances/", days("2027-01-07", "2027-01-09"));
  // Three days with three slots each make 9, and 9 slots of 6 seats at 500 come to 27000.
  expect(data).toMatchObject({ slots_affected: 9, revenue_loss: 9 * 6 * 500 });

  // Moves to the second day of the window. Its start has passed but is unchanged, so the end can
  // be brought forward to today. Today is then its last day, and the delete is refused.
  vi.setSystemTime("2027-01-08T10:00:00+05:30");
  expect(await refusal("PUT maintenances/1", days("2027-01-07", "2027-01-08"))).toBe("accepted");
  expect(await refusal("DELETE maintenances/1")).toMatch(/has ended/);
});
