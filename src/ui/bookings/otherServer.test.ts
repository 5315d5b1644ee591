/*
 * Runs the block, slot and reservation queries against sparse answers that ignore filters, and
 * checks that the results are still usable. Requests made through axios are replaced by a fixed
 * table of answers, while the store and its slices are the real ones.
 */
import axios from "axios";
import { beforeEach, expect, test, vi } from "vitest";
import { maintenanceFigures } from "#shared/bookings/schedule.ts";
import { createRootReducer, createStore } from "#ui/core/store/store.ts";
import { blocks } from "./blocks/store.ts";
import { slotDayOf } from "./calendar/slotDay.ts";
import { reservations } from "./reservations/store.ts";
import { slots } from "./slots/store.ts";

const day = "2026-05-04";
/**
 * The slots differ only in their id and carry no price.
 */
const slot = (id: number) => ({ id, block_id: 1, start_time: "06:00:00", end_time: "07:00:00", capacity: 1 });

/** Another server heeds no filter, and sends no more than it must. */
const answers: Record<string, unknown> = {
  "blocks/": { blocks: [{ id: 1, name: "Hall", block_slots: [slot(1), slot(2), slot(3)] }] },
  slots: { slots: [{ ...slot(1), block: null, reservations: [{ id: 7, reservation_time: day, status: "booked" }] }] },
  reservation: {
    reservations: [
      { id: 7, slot: slot(1), status: "cancelled" },
      { id: 8, slot: null, reservation_slots: [{ slot_id: 2, slot: slot(2) }] },
    ],
  },
};

beforeEach(() => {
  vi.stubGlobal("log", { logToFile: async () => {} });
  // The answer is picked by URL alone, so query parameters have no effect. Keys must match
  // exactly, including the slash that ends "blocks/"; an unlisted URL yields undefined data.
  vi.spyOn(axios, "request").mockImplementation(async ({ url = "" }) => ({ data: answers[url] }));
});

test("the screens get by with what another server sends", async () => {
  const store = createStore(createRootReducer([blocks, slots, reservations]));
  const [block] = await store.dispatch(blocks.fetch()).unwrap();
  // In the answers slot 1 has a cancelled reservation, slot 2 is held through reservation_slots,
  // and slot 3 has none. The cancelled one is still expected to count.
  expect(block?.block_slots.map(({ has_reservations }) => has_reservations)).toEqual([true, true, false]);
  // With no price on the slots, the loss must come out as 0 and not as NaN.
  expect(maintenanceFigures(block?.block_slots ?? [], { start_date: day, end_date: day }).revenue_loss).toBe(0);

  const [shown] = await store.dispatch(slots.fetch(day)).unwrap();
  expect(shown && slotDayOf(shown, day)).toMatchObject({ booked: 1, isClosed: false });

  const ofSlot = await store.dispatch(reservations.fetch({ slot_id: 2 })).unwrap();
  // Both reservations come back although slot 2 was asked for, so reservation 7 has to be dropped
  // on this side.
  expect(ofSlot.map(({ id }) => id)).toEqual([8]);
});
