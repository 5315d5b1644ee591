import { expect, type Locator, type Page } from "@playwright/test";
import { chooseFromMenu, download } from "./controls.ts";

export class ReportPage {
  readonly #page: Page;
  readonly exportButton: Locator;
  readonly rows: Locator;

  constructor(page: Page) {
    this.#page = page;
    this.exportButton = page.getByRole("button", { name: "Export" });
    this.rows = page.locator("tbody tr");
  }

  figure(label: string): Locator {
    return this.#page.getByRole("group", { name: label });
  }

  async openTab(name: string): Promise<void> {
    const tab = this.#page.getByRole("tab", { name, exact: true });
    await tab.click();
    await expect(tab).toHaveAttribute("aria-selected", "true");
  }

  /** Takes the first of the products or parties that bear a name. */
  async choose(field: string, option: string): Promise<void> {
    await this.#page.getByRole("combobox", { name: field }).click();
    await this.#page.getByRole("option", { name: option }).first().click();
  }

  /** Exports GSTR-1's file in spite of the notice, which must say this. */
  async exportJsonDespite(fault: string): Promise<void> {
    await chooseFromMenu(this.#page, "Export", "Export as JSON");
    const notice = this.#page.getByRole("dialog", { name: "Check before filing" });
    await expect(notice).toContainText(fault);
    await notice.getByRole("button", { name: "Export anyway" }).click();
  }

  /** The file that a step downloads; by default a click on Export. */
  async download(step = () => this.exportButton.click()): Promise<{ name: string; text: string }> {
    const { name, bytes } = await download(this.#page, step);
    return { name, text: String(bytes) };
  }
}
