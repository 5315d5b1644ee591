/*
 * Builds a business with a long attendance history and times two screens that read it. The users
 * come in through the server's own calls, while the past is written straight into its databases.
 * All of it is in place before the terminal starts, and the two screens are then timed one after
 * the other in the same window.
 */
import { join } from "node:path";
import { Database } from "#server/frame/database.ts";
import type { StaffUser } from "#shared/records/staff.ts";
import { addDays, today, toLocalTime } from "#shared/time/dates.ts";
import { choose } from "../../e2e/pages/controls.ts";
import { type Business, createBusiness, enterBusiness } from "../../e2e/support/business.ts";
import { changeAccounts, type LocalServer } from "../../e2e/support/localServer.ts";
import { withEmptyServer } from "../business/installation.ts";
import type { Row } from "../support/figures.ts";
import { timeAfterInput } from "../support/probe.ts";
import { FILLED_LIST, openFresh } from "../support/program.ts";
import { withWindow } from "../support/window.ts";

const USERS = 100;
const DAYS = 3 * 365;
const HOUR_MS = 3_600_000;
const SESSION_CARD = "main article";

/** Everybody joined three years ago, has come every day since, and has had a day of leave each month. */
async function employStaff(server: LocalServer, { owner, tenantId }: Business): Promise<void> {
  // Counting starts at 1 because the owner is the hundredth user.
  for (let number = 1; number < USERS; number++) {
    await owner.call("POST tenants/invite-user", {
      name: `Clerk ${number}`,
      phone: 9_000_000_000 + number,
      role_id: 3,
    });
  }
  const users = await owner.call<StaffUser[]>("GET tenant-users/all");
  changeAccounts(server, (accounts) => accounts.run("UPDATE memberships SET joined_at = ?", addDays(today(), -DAYS)));
  const db = new Database(join(server.dataDir, "server", "businesses", `${tenantId}.db`));
  // One transaction holds all the rows, about 110,000 for 100 users over 1096 days, so that they
  // are committed once and not one by one.
  db.transaction(() => {
    for (let back = DAYS; back >= 0; back--) {
      const day = addDays(today(), -back);
      const nine = Number(toLocalTime(day)) + 9 * HOUR_MS;
      for (const { zentrova_id: id } of users) {
        // The id shifts the day of leave, so that not everybody is away at once: the user with id
        // 7 is on leave when `back` is 23, 53, 83 and so on, and has a session of nine to five on
        // the other days.
        db.run(
          (back + id) % 30 === 0
            ? `INSERT INTO leave_requests (staff_id, leave_from, leave_to, leave_days, duration_code, notes, is_approval, created_at)
               VALUES (:id, :day, :day, 1, '1', '', 'approve', :day)`
            : "INSERT INTO staff_sessions (staff_id, day, in_at, out_at) VALUES (:id, :day, :nine, :five)",
          { id, day, nine, five: nine + 8 * HOUR_MS },
        );
      }
    }
  });
  db.close();
}

/** A business of its own: a hundred users with three years of daily sessions. */
export const staff: Row = (report) =>
  withEmptyServer(async (server) => {
    await employStaff(server, await createBusiness(server, { flavor: "zentrova" }));
    await withWindow({ folder: server.dataDir, apiUrl: server.url }, async (terminal) => {
      const { page } = terminal;
      await terminal.start();
      await enterBusiness(page, server);

      await openFresh(page, "/setting/user/attendance", SESSION_CARD);
      // The month before is wholly past, so the day that is picked has its sessions even on the
      // first of a month.
      await page.getByRole("button", { name: "Previous month" }).click();
      const pickDay = () => page.locator("[data-day]").first().click();
      const day = await timeAfterInput(page, SESSION_CARD, pickDay);
      report({ name: "A day of the attendance calendar", value: day, goal: 300 });

      await openFresh(page, "/reports/staffAttendanceSummary", FILLED_LIST);
      const year = await timeAfterInput(page, FILLED_LIST, () => choose(page, "Period", "Last Year"));
      report({ name: "The staff attendance summary of a year", value: year, goal: 1000 });
    });
  });
