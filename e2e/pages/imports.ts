import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import type { Terminal } from "../support/terminal.ts";

export class ImportPanel {
  readonly page: Page;
  readonly #folder: string;

  constructor({ page, dataDir }: Terminal) {
    this.page = page;
    this.#folder = dataDir;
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
    // A file on disk reaches the page at once, however large it is.
    const file = join(this.#folder, "list.csv");
    writeFileSync(file, content);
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
