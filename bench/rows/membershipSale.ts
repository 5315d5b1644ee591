/*
 * Times the opening of the membership sale and then the typing in its two pickers, first the
 * party's and then the member's. Each picker gives one figure, the 95th percentile over all
 * keystrokes of its searches.
 */
import { MembershipForm } from "../../e2e/pages/membershipForm.ts";
import type { Row } from "../support/figures.ts";
import { openFresh, withProgram } from "../support/program.ts";
import { partySearches, searchFor } from "./pickers.ts";

/**
 * The texts mix names, a phone number and single letters, so that both narrow and very wide
 * searches are among the keystrokes.
 */
const memberSearches = ["lakshmi", "kumar 7", "9090912345", "mbr 99", "a e i o u"];

export const membershipSale: Row = (report) =>
  withProgram(async ({ page }) => {
    const form = new MembershipForm(page);
    const opening = await openFresh(page, "/subscription/createSubscription", "main input");
    report({ name: "Open the membership sale", value: opening, goal: 1000 });

    const party = await searchFor(form.field("Party"), partySearches);
    report({ name: "A keystroke in the sale's party picker, p95", value: party, goal: 50 });
    // Comes between the two searches, so that the member is looked up apart from the party.
    await page.getByRole("checkbox", { name: "Same As Party" }).uncheck();
    const member = await searchFor(form.field("Member"), memberSearches);
    report({ name: "A keystroke in the sale's member picker, p95", value: member, goal: 50 });
  }, "club");
