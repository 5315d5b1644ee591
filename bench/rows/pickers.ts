/*
 * Measures how quickly the pickers for parties and products answer each key, on the invoice, the
 * payment and the counter. `searchFor` does the typing and timing for one field, and the benches
 * of the front desk and the membership sale use it too.
 */
import type { Locator } from "@playwright/test";
import { createPath } from "#ui/vouchers/families.ts";
import { CounterPage } from "../../e2e/pages/counter.ts";
import { partyField } from "../../e2e/pages/parties.ts";
import { VoucherForm } from "../../e2e/pages/voucherForm.ts";
import type { Row } from "../support/figures.ts";
import { timeKeys } from "../support/probe.ts";
import { openFresh, withProgram } from "../support/program.ts";
import { percentile } from "../support/timing.ts";

/**
 * The pause between two keys, in milliseconds, so that the keys come at a typist's pace and not
 * all at once.
 */
const KEY_GAP_MS = 120;

const productSearches = ["ponni basmati", "oil 19", "8900000012345", "tea", "kettle 77", "surya led bulb"];
export const partySearches = ["lakshmi", "traders 19", "9090912345", "kumar 7", "sri", "a e i o u", "stores 1234"];

/**
 * Gives one figure for all the texts together: the times of every key go into one list, so a long
 * text weighs more than a short one. The field must be on screen already, and it is left empty.
 */
export async function searchFor(field: Locator, texts: string[]): Promise<number> {
  await field.click();
  const times = await timeKeys(field.page(), async () => {
    for (const text of texts) {
      // With the old text selected, the first key of the next one replaces it, so no separate
      // clearing is timed.
      await field.selectText();
      await field.pressSequentially(text, { delay: KEY_GAP_MS });
    }
  });
  // Done after the timing has ended, so the clearing is not among the measured keys.
  await field.clear();
  return percentile(times, 95);
}

export const pickers: Row = (report) =>
  withProgram(async ({ page }) => {
    const measure = async (name: string, field: Locator, texts: string[]) =>
      report({ name: `A keystroke in ${name}, p95`, value: await searchFor(field, texts), goal: 50 });

    // The form can be made before its page is opened, as its fields are looked up only when they
    // are used.
    const form = new VoucherForm(page);
    await openFresh(page, createPath("sales_invoice"), "main table");
    await measure("the invoice's party picker", form.party, partySearches);
    // Row 0 is the first line of the invoice.
    await measure("the invoice's item picker", form.cell(0, "Item"), productSearches);

    await openFresh(page, "/voucher/payment_in/create", "main input");
    await measure("the payment's party picker", partyField(page), partySearches);

    await openFresh(page, "/voucher/sales_invoice/pos", "main table");
    await measure("the counter's product search", new CounterPage(page).search, productSearches);
  });
