/*
 * Times the first pull of a whole business and of a quarter of it, to see whether the time grows
 * with the number of vouchers alone, and separately a reconciliation that finds nothing to do.
 */
import { sizes } from "../business/generate.ts";
import { timeFirstPull } from "../business/installation.ts";
import { withBackend } from "../support/backend.ts";
import type { Row } from "../support/figures.ts";
import { medianTime } from "../support/timing.ts";

/** What still counts as linear. */
const MOST_GROWTH = 1.25;

export const pull: Row = async (report) => {
  const quarter = await timeFirstPull("quarter");
  const large = await timeFirstPull("large");
  // Four times the vouchers in five times the time gives 1.25, which still meets the goal.
  const growth = large / sizes.large.vouchers / (quarter / sizes.quarter.vouchers);
  report({ name: "First pull, with the dashboard on show", value: large / 1000, unit: "s", goal: 30 });
  report({ name: "First pull of a quarter of the business", value: quarter / 1000, unit: "s" });
  report({ name: "Time per record, the whole against the quarter", value: growth, unit: "times", goal: MOST_GROWTH });
};

export const reconcile: Row = (report) =>
  withBackend("large", async ({ backend }) => {
    const value = await medianTime(15, () => backend.sync.reconcile("foreground"));
    report({ name: "A reconciliation with nothing to do", value, goal: 200 });
  });
