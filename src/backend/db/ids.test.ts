/*
 * Checks that record ids and document numbers stay unique when clocks jump, databases reopen and
 * records arrive from elsewhere. Each test starts at the same faked moment, and most run against a
 * test backend whose terminal is 7 unless `appConfig` says otherwise. Expected ids come from a
 * fresh `createIds()` given an explicit time, so they depend on no stored state. Restarts are
 * played by closing a backend and opening another on the same `dataDir`.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { createEmptyBackend, createTestBackend, dataOf } from "#testing/backend.ts";
import { openContext } from "../handlers/frame/operation.ts";
import { alignDocSequences, getNextDocNumber } from "./documentNumbers.ts";
import { createIds } from "./ids.ts";

const NOW = Date.parse("2026-03-05T10:30:00.000Z");
const HOUR = 3_600_000;

beforeEach(() => {
  // Timers stay real, so awaited database work does not stand still until a test advances them.
  // Vitest runs the returned function after each test.
  vi.useFakeTimers({ now: NOW, toFake: ["Date", "performance"] });
  return () => vi.useRealTimers();
});

describe("record ids", () => {
  test("hold the time, the terminal and a counter that spills into the next millisecond", () => {
    const ids = createIds();
    const first = 4806842891370536;
    const steps = Array.from({ length: 10 }, () => ids.nextV2ResourceId(5) - first);
    // Eight ids fit in one millisecond. The ninth is 8192 above the first, which is 1024 terminals
    // times 8 counter values, so a busy terminal never runs into its neighbour's ids.
    expect(steps).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8192, 8193]);
  });

  test.each([
    [1024, NOW, "terminalId must be"],
    [-1, NOW, "terminalId must be"],
    [2.5, NOW, "terminalId must be"],
    [null, NOW, "terminalId must be"],
    [0, Date.parse("2024-12-31"), "before the v2 resource-ID epoch"],
    [0, Date.parse("2042-06-03T21:56:53.888Z"), "range is exhausted"],
  ])("are refused for terminal %s at %s", (terminal, time, message) => {
    expect(() => createIds().nextV2ResourceId(terminal, time)).toThrow(message);
  });

  test("follow the server's clock once it is known", () => {
    const ids = createIds();
    ids.observeV2ResourceServerTime(NOW - HOUR);
    vi.advanceTimersByTime(250);
    expect(ids.nextV2ResourceId(5)).toBe(createIds().nextV2ResourceId(5, NOW - HOUR + 250));
  });

  test("come back from a future that only this computer's clock knew", async () => {
    const { backend, db } = await createTestBackend();
    vi.setSystemTime(NOW + 2 * 365 * 24 * HOUR);
    const ahead = await backend.ids.getNextId(db);
    backend.ids.observeV2ResourceServerTime(NOW);
    const next = await backend.ids.getNextId(db);
    // The id must equal a fresh one for `NOW`, so the id from two years ahead no longer holds the
    // sequence up once the server's time is known.
    expect([next, ahead > next]).toEqual([createIds().nextV2ResourceId(7, NOW), true]);
  });

  test("never repeat or go back across a restart with the clock set back", async () => {
    const before = await createTestBackend();
    const ids = await Promise.all(Array.from({ length: 20 }, () => before.backend.ids.getNextId(before.db)));
    ids.push(...(await before.backend.ids.getNextIds(before.db, 20)));
    await before.close();

    vi.setSystemTime(NOW - HOUR);
    const { write } = await openContext(createEmptyBackend({ dataDir: before.dataDir }).backend);
    ids.push(...(await write(async (tx) => [await tx.nextId(), await tx.nextId()])));

    // Fails on a repeat, which the set drops, and on a step back, which the sort moves. The
    // comparator is needed because a plain sort compares numbers as text.
    expect(ids).toEqual([...new Set(ids)].sort((a, b) => a - b));
  });

  test("continue above the pulled records, even a higher terminal's from the future", async () => {
    const { backend, db } = await createTestBackend();
    expect(await backend.ids.alignV2ResourceWatermark(db)).toBeNull();

    const pulled = createIds().nextV2ResourceId(900, NOW + HOUR);
    await db("voucher_item").insert({ id: pulled });
    expect(await backend.ids.alignV2ResourceWatermark(db)).toBe(pulled);

    // As in two databases of one terminal, or after a copy was put back.
    const runs = [createIds(), createIds()];
    const next = [];
    for (const run of runs) {
      // Both generators start from the same stored id, yet their four ids must differ. They must
      // also stay within 12 minutes of the pulled id's time, so that avoiding a clash does not use
      // up much of the future.
      await db("app_config").update({ last_v2_resource_id: pulled });
      next.push(await run.getNextId(db), await run.getNextId(db));
    }
    expect(Math.min(...next)).toBeGreaterThan(pulled);
    expect(Math.max(...next)).toBeLessThan(createIds().nextV2ResourceId(0, NOW + 1.2 * HOUR));
    expect(new Set(next).size).toBe(4);
  });

  test("are not handed out before the first pull has finished", async () => {
    const { backend, db } = await createTestBackend({ appConfig: { initial_sync_completed: 0 } });
    await expect(backend.ids.getNextId(db)).rejects.toThrow("Initial synchronization is incomplete");
  });
});

describe("document numbers", () => {
  test("run on without repeats and carry the local day", async () => {
    const { api } = await createTestBackend();
    const reserve = async () => dataOf(await api.getDocNumber({ resource: "sales_invoice" }));
    expect(await Promise.all([reserve(), reserve()])).toEqual(["SI/72603051", "SI/72603052"]);

    vi.setSystemTime("2026-03-05T19:00:00Z");
    // At 19:00 UTC the expected local day is already the 6th. The day changes from 260305 to
    // 260306, but the sequence runs on to 3.
    expect(await reserve()).toBe("SI/72603063");
  });

  test("stay short past the 99,999th and never repeat, after a restart or in a new database", async () => {
    const appConfig = { terminal_code: "A1" };
    const old = await createTestBackend({ appConfig });
    await old.db("document_sequence").update({ sequence: 99_997 });
    const reserve = ({ backend, db }: typeof old) => backend.ids.getNextDocNumber(db, "sales_invoice");
    const issued = [await reserve(old), await reserve(old), await reserve(old), await reserve(old)];
    const pull = (db: typeof old.db) =>
      alignDocSequences(
        db,
        issued.map((number) => ({ type: "sales_invoice", number })),
      );
    await old.close();

    const { db, write } = await openContext(createEmptyBackend({ dataDir: old.dataDir }).backend);
    await pull(db);
    issued.push(await write((tx) => getNextDocNumber(tx.db, "sales_invoice")));

    const afresh = await createTestBackend({ appConfig });
    // The new counter is raised to 99,999, the largest number issued. The next steps read as 1, 2
    // and 3, which these vouchers already hold, so the loop goes on to 4.
    await afresh.db("voucher").insert(issued.map((voucher_number, index) => ({ id: index + 1, voucher_number })));
    await pull(afresh.db);
    issued.push(await reserve(afresh));

    expect(issued).toEqual([99998, 99999, 1, 2, 3, 4].map((sequence) => `SI/A1260305${sequence}`));
  });

  test("are not used up by a terminal without a code", async () => {
    const { api, db } = await createTestBackend({ appConfig: { terminal_code: null } });
    expect(await api.getDocNumber({ resource: "quote" })).toMatchObject({
      success: false,
      message: "Unable to get DocNumber",
    });
    // The counter is raised before the terminal code is read, so it stays at 0 only if the failure
    // rolls the increment back.
    expect(await db("document_sequence").whereNot("sequence", 0)).toEqual([]);
  });

  // In the first row 3 and 9 are found, so a counter at 2 rises to 9 and hands out 10, while one
  // at 20 is not lowered. The third row shows that other text around the number does not matter.
  // The last row holds another terminal's code, a month 13, an overlong sequence and numbers
  // without one, none of which moves the counter.
  test.each([
    { numbers: ["SI/72603053", "SI/700009"], counter: 2, next: 10 },
    { numbers: ["SI/72603053", "SI/700009"], counter: 20, next: 21 },
    { numbers: ["S7I/726030514", "726030512-A"], counter: 0, next: 15 },
    { numbers: ["SI/826030599", "SI/726130599", "SI/72603059999999", "SI/7", ""], counter: 0, next: 1 },
  ])("continue at $next after $numbers with the counter at $counter", async ({ numbers, counter, next }) => {
    const { backend, db } = await createTestBackend();
    await db("document_sequence").update({ sequence: counter });

    await alignDocSequences(
      db,
      numbers.map((number) => ({ type: "sales_invoice", number })),
    );
    expect(await backend.ids.getNextDocNumber(db, "sales_invoice")).toBe(`SI/7260305${next}`);
  });
});
