import { expect, test, vi } from "vitest";
import { saleOf, sell } from "#testing/club.ts";
import { goTo, openClubWithServer } from "#testing/clubServer.ts";

const MINUTE = 60_000;

/** A member who has paid and been renewed until March, and the server's runs on other days. */
async function openPaidClub() {
  const club = await openClubWithServer();
  const { server, desk } = club;
  const { id } = await sell(desk, saleOf(club.club, { paid_amount: 1180 }));
  await desk.reconcile();
  const bills = () =>
    server.withBooks(server.tenantId, ({ db }) =>
      db.all<{ day: string }>("SELECT cycle_start AS day FROM membership_bills WHERE membership_id = ?", id),
    ).length;
  /** Runs each minute from a moment on, with a restart of the server in the middle. */
  async function runFrom(moment: string, minutes: number) {
    for (let minute = 0; minute <= minutes; minute++) {
      vi.setSystemTime(Date.parse(moment) + minute * MINUTE);
      if (minute === 20) await server.stop().then(server.resume);
      else server.billAllBusinesses();
    }
  }
  return { ...club, bills, runFrom };
}

test("a clock that is a year ahead for half an hour bills nobody, and bills on as soon as it is right", async () => {
  const { server, bills, runFrom } = await openPaidClub();
  goTo("02-10");
  server.billAllBusinesses();
  expect(bills()).toBe(2);
  await runFrom("2027-02-10T10:00+05:30", 30);
  expect(bills()).toBe(2);
  goTo("03-10");
  server.billAllBusinesses();
  expect(bills()).toBe(3);
});

test("after a closure of two months every missed renewal comes, once the server has run for an hour", async () => {
  const { bills, runFrom } = await openPaidClub();
  // The desk is open for half an hour a day.
  await runFrom("2026-03-15T10:00+05:30", 30);
  await runFrom("2026-03-16T10:00+05:30", 28);
  expect(bills()).toBe(1);
  await runFrom("2026-03-17T10:00+05:30", 5);
  expect(bills()).toBe(3);
});
