/*
 * Measures the large club in two ways. The first row calls the backend's operations directly and
 * times reads and then sales, in that order, so the reads see the club before sales are added. The
 * second starts the server inside this process on a copy of the data, which lets it move the clock
 * and have memberships fall due.
 */
import { join } from "node:path";
import { mock } from "node:test";
import dayjs from "dayjs";
import { inBackground } from "#server/frame/route.ts";
import { startServer } from "#server/index.ts";
import { runBilling } from "#server/memberships/renewals.ts";
import type { SubscriptionProductGraph } from "#shared/records/index.ts";
import { saleOf } from "#testing/membershipSale.ts";
import { withInstallation } from "../business/installation.ts";
import { withBackend } from "../support/backend.ts";
import type { Row } from "../support/figures.ts";
import { elapsed, medianTime, percentile, samples } from "../support/timing.ts";

const WARM_UP = 20;
const SALES = 200;

/** As many days as make a little over 1,000 of the memberships fall due. */
const DAYS_AHEAD = 4;

/** The club's operations, up to their JSON. */
export const club: Row = (report) =>
  withBackend("club", async ({ backend, sqlite, call }) => {
    const thisMonth = { startDate: dayjs().format("YYYY-MM-01"), endDate: dayjs().format("YYYY-MM-DD") };
    const reads = {
      "A page of memberships, with a month's summary": () =>
        call("getSubscriptionData", { ...thisMonth, page: { limit: 30, offset: 0 } }),
      "The active members report": () => call("getActiveMembersSummary", {}),
      "The upcoming bills report": () => call("getUpcomingBillsReport", {}),
      "The package summary": () => call("getPackageSummary", { light: true }),
      "The plan summary": () => call("getPlanSummary", { light: true }),
    };
    for (const [name, read] of Object.entries(reads)) report({ name, value: await medianTime(3, read), goal: 1000 });

    const products: SubscriptionProductGraph[] = JSON.parse(await call("getSubscriptionProducts", undefined)).data;
    // Relies on the order of the answer: the first product serves as the gym and the second as its
    // plan.
    const [gym, plan] = products;
    if (!gym || !plan) throw new Error("The club has no plan");
    // The bare `member_id` condition drops memberships where it is null or 0.
    const buyers = sqlite
      .prepare<[], Record<"party_id" | "member_id", number>>(
        "select party_id, member_id from subscription where member_id",
      )
      .all();
    // The plan itself, together with every add-on and every product that has a setup fee.
    const sold = products.filter((product) => product === plan || product.addon || product.setup_fee);
    const times = await samples(WARM_UP + SALES, async (turn) => {
      // Steps of 37 spread the buyers over the club: turn 100 takes row 3,700. The 220 turns stay
      // below row 8,140, so none comes round to an earlier row.
      const { party_id = 0, member_id = 0 } = buyers[turn * 37] ?? {};
      const subscription = saleOf({ gym, plan, party: { id: party_id }, ravi: { id: member_id } }, { products: sold });
      const time = await elapsed(() => call("createSubscription", { subscription }));
      // Waits outside the timed part, so that the sync work a sale sets off neither counts towards
      // it nor slows the next one.
      await backend.sync.whenIdle();
      return time;
    });
    // The first 20 sales only warm the code up and are dropped.
    report({ name: "Sell a membership, p95", value: percentile(times.slice(WARM_UP), 95), goal: 20 });
  });

/** The server's billing run, in this process and under a clock that is set ahead. */
export const renewals: Row = (report) =>
  withInstallation("club", async (folder) => {
    const { services, close } = await startServer({ dataDir: join(folder, "server") });
    try {
      const { id } = services.storage.accounts.one<{ id: number }>("SELECT id FROM tenants");
      const bills = () =>
        services.storage.business(id).one<{ bills: number }>("SELECT count(*) AS bills FROM membership_bills").bills;
      const run = () => inBackground(services, id, runBilling);
      // Timed under the real clock, before the days are skipped that make bills fall due.
      report({ name: "A billing run with nothing to do", value: await medianTime(9, run), goal: 20 });

      const before = bills();
      // Replaces `Date` alone, so timers still fire as usual while the run works.
      mock.timers.enable({ apis: ["Date"], now: dayjs().add(DAYS_AHEAD, "day").valueOf() });
      const time = await elapsed(run);
      // Scaled to 1,000 bills, since the number that falls due varies: 1,100 bills in 4,400 ms are
      // reported as 4,000 ms.
      report({ name: `1,000 renewals, beside ${before} bills`, value: (time * 1000) / (bills() - before), goal: 5000 });
    } finally {
      // The real clock returns before the server closes, and also when the run fails, since the
      // mock holds for the whole process.
      mock.timers.reset();
      await close();
    }
  });
