/*
 * Saves invoices of up to 50 lines and times how long each takes to appear as a drawn page. The
 * first showing is reported apart from the later ones, because it also bears whatever is loaded
 * only once.
 */
import { viewPath } from "#ui/vouchers/families.ts";
import { apiOf, dataOf } from "../../e2e/support/business.ts";
import type { Row } from "../support/figures.ts";
import { paidInvoice } from "../support/invoices.ts";
import { openFresh, withProgram } from "../support/program.ts";
import { percentile, samples } from "../support/timing.ts";

/** From opening the invoice until its first page is drawn: the file is written, read back and shown. */
export const pdf: Row = (report) =>
  withProgram(async ({ page }) => {
    const api = apiOf(page);
    const products = (await dataOf(api.getProducts({ light: true }))).data.slice(0, 50);
    // Every turn saves a new invoice, so no turn shows a document that was drawn before. Only the
    // time of `openFresh` is returned, which leaves the saving out.
    const times = await samples(6, async (turn) => {
      const saleOrder = paidInvoice(turn, { id: 1, name: "Walk-in" }, products);
      const { id } = await dataOf(api.saveSalesOrder({ saleOrder }));
      return openFresh(page, viewPath("sales_invoice", id), "main canvas");
    });
    // `shift` takes the first time out of the list, so the median below is over the other five.
    // The two reports must stay in this order.
    report({ name: "Show a 50-line invoice as PDF, first time", value: Number(times.shift()), goal: 1000 });
    report({ name: "The same later, median", value: percentile(times, 50), goal: 1000 });
  });
