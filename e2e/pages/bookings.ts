/*
 * Drives the booking screens for the tests: setting up blocks, finding a day in the calendar and
 * filling in a reservation. The classes hold locators, which are looked up anew at each use, so an
 * object outlives a redraw. Several methods wait for a visible result before they return, so that
 * the next call does not act on the previous state.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { button, choose, fill, pickIn, press } from "./controls.ts";
import { partyField } from "./parties.ts";

/** The set-up of blocks. Each step works on the selected one. */
export class BlocksPage {
  readonly page: Page;
  readonly dialog: Locator;
  readonly rows: Locator;

  constructor(page: Page) {
    this.page = page;
    this.dialog = page.getByRole("dialog");
    this.rows = page.getByRole("tabpanel").locator("tbody tr");
  }

  async select(name: string): Promise<void> {
    await this.page.getByRole("navigation", { name: "Blocks" }).getByRole("button", { name }).click();
    // The heading shows that the block has changed; without this wait, the next step could still
    // work on the one selected before.
    await expect(this.page.getByRole("heading", { name })).toBeVisible();
  }

  /** Opens a dialog by its button, on a tab if one is named. */
  async open(name: string, tab?: string): Promise<void> {
    if (tab) await this.page.getByRole("tab", { name: tab, exact: true }).click();
    await press(this.page.getByRole("main"), name);
  }

  async fill(fields: Record<string, string>): Promise<void> {
    await fill(this.dialog, fields);
    // The click takes the focus out of the last field, so whatever happens on leaving it comes
    // before the next step.
    await this.dialog.getByRole("heading").click();
  }

  /** Types a time such as "0630A". */
  async typeTime(label: string, keys: string): Promise<void> {
    await this.dialog.getByLabel(`${label}: Hour`).click();
    // One run of keys fills the whole time: "0630A" starts in the hour and relies on the focus
    // moving on by itself. The delay leaves time for that.
    await this.page.keyboard.type(keys, { delay: 30 });
    await this.dialog.getByRole("heading").click();
  }

  async submit(name = "Save"): Promise<void> {
    // Meant for entries that are accepted: if the dialog stays open with a message, the wait below
    // fails.
    await press(this.dialog, name);
    await expect(this.dialog).toBeHidden();
  }
}

export class ReservationCalendar {
  readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  /** For a day of the coming weeks. */
  async open(day: string): Promise<void> {
    await openScreen(this.page, "/reservation/index");
    await this.page.getByRole("button", { name: /^[A-Z][a-z]+ \d{4}$/ }).click();
    const months = this.page.getByRole("region", { name: /^[A-Z][a-z]+ \d{4}$/ });
    await expect(months).toBeVisible();
    const mark = months.locator(`[data-day="${day}"]`);
    // `count()` does not wait, so the calendar has to be visible first. It turns one page at most,
    // so the day must lie in the month shown or the next.
    if ((await mark.count()) === 0) await press(months, "Next month");
    await mark.click();
  }

  cell(name: string): Locator {
    return this.page.getByRole("region", { name });
  }
}

export class ReservationForm {
  readonly page: Page;
  readonly party: Locator;
  readonly summary: Locator;
  readonly saveButton: Locator;

  constructor(page: Page) {
    this.page = page;
    this.party = partyField(page);
    this.summary = page.getByRole("region", { name: "Summary" });
    this.saveButton = button(page.getByRole("main"), "Save");
  }

  async pickParty(name: string): Promise<void> {
    await pickIn(this.party, name);
    await expect(this.page.getByText(/^PHONE :/)).toBeVisible();
  }

  async pickPlace(day: string, block: string, ...startTimes: string[]): Promise<void> {
    await this.page.getByLabel("RESERVATION DATE").fill(day);
    // Leaves the date field before the block is chosen.
    await this.page.getByRole("heading", { name: "Create Reservation" }).click();
    await choose(this.page, "BLOCK", block);
    for (const time of startTimes) await this.slot(time).click();
  }

  slot(startTime: string): Locator {
    // The dash ties the match to the start: "07:30 AM" finds the slot that begins then, not one
    // that ends then.
    return this.page.getByRole("button", { name: `${startTime} - ` });
  }

  async pickSeats(...seats: string[]): Promise<void> {
    await this.page.getByRole("button", { name: "Select Seats" }).click();
    await press(this.page.getByRole("dialog"), ...seats, "Done");
  }

  markPaid(): Promise<void> {
    return this.summary.getByLabel("Mark as Paid").check();
  }

  /**
   * The caller passes the invoice number it expects, so a skipped number fails here.
   */
  async save(number: number): Promise<void> {
    await this.saveButton.click();
    await expect(this.page.getByRole("heading", { name: `Reservation Invoice : ${number}` })).toBeVisible();
  }
}
