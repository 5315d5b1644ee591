/*
 * Drives the service job list and the dialogs above it. `rows` leads to a job, `form` creates or
 * edits one, and the other methods work inside `details`, which must already be open.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { choose, figure, pickByKeys, press, rowsOf } from "./controls.ts";

/** The list of service jobs with its two dialogs. */
export class JobsPage {
  readonly page: Page;
  readonly rows: Locator;
  readonly form: Locator;
  readonly details: Locator;

  constructor(page: Page) {
    this.page = page;
    this.rows = rowsOf(page, "Service Jobs");
    this.form = page.getByRole("dialog", { name: /^(Create New|Edit) Service Job$/ });
    this.details = page.getByRole("dialog", { name: /^Service Job Details/ });
  }

  open(): Promise<void> {
    return openScreen(this.page, "/serviceManagement/servicejob");
  }

  figure(label: string): Locator {
    return figure(this.details, label);
  }

  openTab(name: string): Promise<void> {
    return this.details.getByRole("tab", { name }).click();
  }

  async chooseStatus(name: string): Promise<void> {
    // The status figure holds the button that opens the menu, but the menu's items lie outside the
    // dialog, so they are sought on the whole page.
    await this.figure("Status").getByRole("button").click();
    await this.page.getByRole("menuitem", { name }).click();
  }

  async addConsumable(product: string, type: "Part" | "Labour", quantity: number): Promise<void> {
    await press(this.details, "+ Add Consumable");
    const form = this.details.getByRole("form", { name: "Add New Consumable" });
    // Product and quantity go to whatever has the focus: the form must focus its product search
    // first, and move on to the quantity after Enter. Clicking anything in between would send the
    // digits elsewhere.
    await pickByKeys(this.page, product);
    await this.page.keyboard.type(String(quantity));
    await choose(form, "Type", type);
    await press(form, "Add");
    await expect(form).toBeHidden();
  }
}
