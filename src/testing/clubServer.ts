import { vi } from "vitest";
import { writeSettings } from "#server/settings/settings.ts";
import { dataOf } from "./backend.ts";
import { openClub } from "./club.ts";
import { connectTerminal, startBusiness } from "./terminal.ts";

/** Sets the clock to a morning of 2026. */
export const goTo = (day: string) => vi.setSystemTime(`2026-${day}T02:00:00+05:30`);

/** A club with one desk, opened on 10 January. */
export async function openClubWithServer(settings = {}, planTerms = {}) {
  goTo("01-10");
  const server = await startBusiness();
  server.withBooks(server.tenantId, ({ db }) => writeSettings(db, settings));
  const desk = await connectTerminal(server);
  const club = await openClub(desk, planTerms);
  /** The membership as the terminal holds it after the server's run on a day. */
  async function on(day: string, id: number) {
    await desk.reconcile();
    goTo(day);
    server.runBilling(server.tenantId);
    await desk.reconcile();
    const [membership] = dataOf(await desk.api.getSubscriptionData({ id })).data;
    if (!membership) throw new Error("The membership is gone");
    return { ...membership, bills: membership.subscription_voucher };
  }
  const payOff = async (bill?: { id: number; grand_total: number }) =>
    dataOf(await desk.api.createPaymentSubscription({ voucher_id: Number(bill?.id), amount: bill?.grand_total }));
  return { server, owner: server.owner, desk, club, on, payOff };
}
