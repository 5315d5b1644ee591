import { readFileSync } from "node:fs";
import type { Page } from "@playwright/test";

export class ImportPanel {
  readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  button(name: string) {
    return this.page.getByRole("button", { name, exact: true });
  }

  /** The desktop notice of a result. */
  notice(title: string) {
    return this.page.getByRole("button", { name: new RegExp(`^${title}`) });
  }

  async download(button: string): Promise<string> {
    const [download] = await Promise.all([this.page.waitForEvent("download"), this.button(button).click()]);
    return readFileSync(await download.path(), "utf8");
  }

  async choose(content: string | Buffer): Promise<void> {
    const file = { name: "list.csv", mimeType: "text/csv", buffer: Buffer.from(content) };
    await this.page.locator("input[type=file]").setInputFiles(file);
  }

  async check(content: string | Buffer): Promise<void> {
    await this.choose(content);
    await this.button("Import").click();
  }

  async proceed(): Promise<void> {
    await this.button("Proceed to Import").click();
    await this.button("OK").click();
  }
}
