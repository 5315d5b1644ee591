/*
 * Starts the terminal five times with one open browser and takes the median until the dashboard is
 * filled.
 */
import { trueNow } from "../../e2e/support/clock.ts";
import type { Row } from "../support/figures.ts";
import { settledAt } from "../support/probe.ts";
import { FILLED_DASHBOARD, withProgram } from "../support/program.ts";
import { percentile, samples } from "../support/timing.ts";

/** From the start of the process. The browser is already running. */
export const start: Row = (report) =>
  withProgram(async (terminal) => {
    const times = await samples(5, async () => {
      await terminal.stop();
      const launched = trueNow();
      await terminal.start();
      const shown = trueNow();
      // One moment is read here and the other comes from the page; the later one ends the
      // measurement.
      return Math.max(shown, await settledAt(terminal.page, FILLED_DASHBOARD)) - launched;
    });
    report({ name: "Start to a filled dashboard, median", value: percentile(times, 50), goal: 1000 });
  });
