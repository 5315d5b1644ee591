/*
 * Puts lists through the import screen and reads the files it offers. `check` writes the content
 * to disk, hands it to the file input and presses Import; `proceed` comes after it and confirms.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import type { Terminal } from "../support/terminal.ts";
import { button, downloadedBy, press } from "./controls.ts";

export class ImportPanel {
  readonly page: Page;
  readonly #folder: string;

  constructor({ page, dataDir }: Terminal) {
    this.page = page;
    this.#folder = dataDir;
  }

  /** The desktop notice of a result. */
  notice(title: string) {
    // The title becomes part of a pattern, so signs such as "(" or "." in it need escaping by the
    // caller.
    return this.page.getByRole("button", { name: new RegExp(`^${title}`) });
  }

  async download(name: string): Promise<string> {
    return String(await downloadedBy(button(this.page, name)));
  }

  async choose(content: string | Buffer, name = "list.csv"): Promise<void> {
    // A file on disk reaches the page at once, however large it is.
    const file = join(this.#folder, name);
    // A second call with the same name overwrites the earlier file in the terminal's folder.
    writeFileSync(file, content);
    await this.page.locator("input[type=file]").setInputFiles(file);
  }

  async check(content: string | Buffer): Promise<void> {
    await this.choose(content);
    await press(this.page, "Import");
  }

  async proceed(): Promise<void> {
    await press(this.page, "Proceed to Import", "OK");
  }
}
