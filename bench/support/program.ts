import type { Page } from "@playwright/test";
import type { Terminal } from "../../e2e/support/terminal.ts";
import { flavorOf, type Size } from "../business/generate.ts";
import { withInstallation } from "../business/installation.ts";
import { settledAt, timeOpening } from "./probe.ts";
import { withWindow } from "./window.ts";

export const FILLED_DASHBOARD = "main .recharts-bar-rectangle";
export const REPORT_LINK = "a[href^='#/reports/']";
export const FILLED_LIST = "main table tbody tr";

/** The whole program on the large business, with its own server, standing on its dashboard. */
export function withProgram<Result>(
  work: (terminal: Terminal) => Promise<Result>,
  size: Size = "large",
  prepare?: (folder: string) => void,
): Promise<Result> {
  return withInstallation(size, (folder) =>
    withWindow({ folder, flavor: flavorOf(size) }, async (terminal) => {
      prepare?.(folder);
      await terminal.start();
      await settledAt(terminal.page, FILLED_DASHBOARD);
      return work(terminal);
    }),
  );
}

/** Goes by way of a screen without a table, so that no row of the last list is taken for one of the next. */
export async function openFresh(page: Page, path: string, selector: string): Promise<number> {
  await timeOpening(page, "/reports", `main ${REPORT_LINK}`);
  return timeOpening(page, path, selector);
}
