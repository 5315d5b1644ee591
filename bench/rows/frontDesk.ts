/*
 * Times the work of a club's front desk in a running program and hands each figure to `report`,
 * nearly all with a goal. It first waits until the added leads are there and the page is quiet, so
 * that syncing does not disturb the first figures. Some figures are taken at the screen, by
 * opening pages, turning the calendar and typing. Others come from the `times` map, which a
 * request listener fills in the background, so that listener has to be in place before the
 * requests it should catch.
 */
import dayjs from "dayjs";
import { CheckInDialog } from "../../e2e/pages/checkIn.ts";
import { apiOf, dataOf } from "../../e2e/support/business.ts";
import { addFrontDesk, LEADS } from "../business/frontDesk.ts";
import type { Row } from "../support/figures.ts";
import { settledAt, timeAfterInput } from "../support/probe.ts";
import { FILLED_DASHBOARD, FILLED_LIST, openFresh, withProgram } from "../support/program.ts";
import { medianTime, percentile, until } from "../support/timing.ts";
import { searchFor } from "./pickers.ts";

const CHECK_INS = 30;
/**
 * Buttons inside a day cell, so the calendar counts as filled once it shows entries and not just
 * its empty grid.
 */
const FILLED_CALENDAR = "main [data-day] button";

/** On the large club with 20,000 leads and 300,000 visits more. */
export const frontDesk: Row = (report) =>
  withProgram(
    async ({ page }) => {
      const api = apiOf(page);
      await until(async () => (await dataOf(api.getEnquiryRows())).values.length === LEADS);
      // The pull that brought the leads must be over, or it would make the list read again.
      await page.getByText("Syncing").waitFor({ state: "hidden" });
      // Starts the page afresh with the leads already in place, so what the pull left in its
      // memory does not help the first list.
      await page.reload();
      await settledAt(page, FILLED_DASHBOARD);
      // Without a goal the figure is reported but measured against nothing, as for the dashboard
      // below.
      const open = async (name: string, path: string, filled: string, goal?: number) =>
        report({ name, value: await openFresh(page, path, filled), goal });
      const turnBack = () => page.getByRole("button", { name: "Previous month" }).click();

      await open("Open the lead list", "/enquiry/index", FILLED_LIST, 1000);
      await open("Open the follow-ups calendar", "/enquiry/followupcalendar", FILLED_CALENDAR, 500);
      report({ name: "Turn it by a month", value: await timeAfterInput(page, FILLED_CALENDAR, turnBack), goal: 500 });

      /** How long the server took over each request to an address, as the page saw it. */
      const times = new Map<string, number[]>();
      // The query string is left out of the key, so two months of the same report gather under one
      // address.
      page.on("requestfinished", (request) => {
        const address = `${request.method()} ${new URL(request.url()).pathname}`;
        // `responseEnd` counts milliseconds from the start of the request, so drawing the answer
        // is not part of it.
        times.set(address, [...(times.get(address) ?? []), request.timing().responseEnd]);
      });
      // This is the 95th percentile and not the maximum, so a single outlier among many requests
      // need not decide the figure.
      const slowest = (address: string) => percentile(times.get(address) ?? [], 95);
      const reads = "GET /subscriptions/get-attendance-reports";

      await openFresh(page, "/member/attendance", "main [data-day]");
      await turnBack();
      // Opening the page asks for one month and turning back for another. Both must be in the map
      // before the figure is read, because the listener runs on its own time.
      await until(() => times.get(`${reads}-by-month`)?.length === 2);
      report({ name: "A month's attendance", value: slowest(`${reads}-by-month`), goal: 300 });

      // The wait starts before the page opens and is awaited only in the check-ins block. Started
      // after the opening, it could miss the request.
      const checkIns = page.waitForRequest(
        (request) => request.method() === "GET" && request.url().includes("-by-date"),
      );
      await open("Open the club's dashboard", "/dashboard/subscription", FILLED_DASHBOARD);
      // Both ends are whole days of the current month: in February 2025 they are 2025-02-01 and
      // 2025-02-28.
      const month = { startDate: dayjs().format("YYYY-MM-01"), endDate: dayjs().endOf("month").format("YYYY-MM-DD") };
      const blocks = {
        summary: () => api.dashboardSubscriptionSummaryChart(month),
        today: () => api.getTodayDasboardSubscriptionDetails(undefined),
        "renewals due": () => api.getMetrics({ scope: "subscription" }),
        chart: () => api.dashboardSaleSummaryChart(month),
        // The page's own request once more, when it has no other block to wait for.
        async "check-ins"() {
          // The promise keeps its request once resolved, so each repeat sends the same one again.
          // `fetch` does not throw on an error status, and without the check below a quick refusal
          // would pass for a fast answer.
          const answer = await page.request.fetch(await checkIns);
          if (!answer.ok()) throw new Error(`The check-ins answered ${answer.status()}`);
        },
      };
      // The blocks are read one after another, so none competes with the next for the server.
      for (const [name, read] of Object.entries(blocks)) {
        report({ name: `Its block: ${name}`, value: await medianTime(3, read), goal: 300 });
      }

      const dialog = new CheckInDialog(page);
      await dialog.open();
      const keystroke = await searchFor(dialog.member, ["lakshmi", "kumar 7", "demo01234", "9090912345"]);
      report({ name: "A keystroke in the check-in picker, p95", value: keystroke, goal: 50 });

      // Every twentieth membership is active and has one member.
      for (let turn = 0; turn < CHECK_INS; turn++) {
        // The dialog is still open from the keystroke measure, so the first turn uses it as it is.
        if (turn > 0) await dialog.open();
        // The steps of 20 give DEMO9001, DEMO9021 and so on up to DEMO9581, a different member
        // each turn.
        await dialog.choose(`DEMO${9001 + 20 * turn}`);
        await dialog.button("Check In").click();
        await dialog.root.waitFor({ state: "hidden" });
      }
      // Read from the listener's map, so it covers the request alone and not the choosing or the
      // closing of the dialog.
      report({ name: "A check-in, p95", value: slowest("POST /subscriptions/attendance"), goal: 50 });
    },
    "club",
    addFrontDesk,
  );
