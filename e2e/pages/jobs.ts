import { expect, type Locator, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { button } from "./controls.ts";

/** The list of service jobs with its two dialogs. */
export class JobsPage {
  readonly page: Page;
  readonly rows: Locator;
  readonly form: Locator;
  readonly details: Locator;

  constructor(page: Page) {
    this.page = page;
    this.rows = page.getByRole("table", { name: "Service Jobs" }).locator("tbody tr");
    this.form = page.getByRole("dialog", { name: /^(Create New|Edit) Service Job$/ });
    this.details = page.getByRole("dialog", { name: /^Service Job Details/ });
  }

  open(): Promise<void> {
    return openScreen(this.page, "/serviceManagement/servicejob");
  }

  async pick(field: Locator, name: string): Promise<void> {
    await field.fill(name);
    await this.page.getByRole("option", { name }).click();
  }

  figure(label: string): Locator {
    return this.details.getByRole("group", { name: label, exact: true });
  }

  openTab(name: string): Promise<void> {
    return this.details.getByRole("tab", { name }).click();
  }

  async chooseStatus(name: string): Promise<void> {
    await this.figure("Status").getByRole("button").click();
    await this.page.getByRole("menuitem", { name }).click();
  }

  async addConsumable(product: string, type: "Part" | "Labour", quantity: number): Promise<void> {
    await button(this.details, "+ Add Consumable").click();
    const form = this.details.getByRole("form", { name: "Add New Consumable" });
    await this.pick(form.getByLabel("Product"), product);
    await form.getByRole("combobox", { name: "Type" }).click();
    await this.page.getByRole("option", { name: type, exact: true }).click();
    await form.getByLabel("Qty").fill(String(quantity));
    await button(form, "Add").click();
    await expect(form).toBeHidden();
  }
}
