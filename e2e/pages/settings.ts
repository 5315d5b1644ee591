/*
 * Opens a settings page by its entry, changes pictures on it and saves. `save` checks both ends:
 * the toast that the user sees and the request that carries the values.
 */
import { expect, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { acceptCrop, choosePicture } from "./controls.ts";

/** Any page of the settings. */
export class SettingsPage {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  async open(entry: string): Promise<void> {
    await openScreen(this.#page, "/setting/business");
    await this.#page.getByRole("navigation", { name: "Settings" }).getByText(entry, { exact: true }).click();
    await expect(this.#page.getByRole("heading", { level: 1, name: entry })).toBeVisible();
  }

  async choosePicture(label: string, png: Buffer): Promise<void> {
    await choosePicture(this.#page.getByRole("button", { name: label }), png);
    await acceptCrop(this.#page);
  }

  /** Saves, waits for the page's toast, and answers the settings that went to the server. */
  async save(toast: string): Promise<Record<string, unknown>> {
    // Listening starts before the click and is awaited only later; begun after the click, it could
    // miss a request that had already gone out.
    const request = this.#page.waitForRequest(
      (sent) => sent.method() === "PUT" && sent.url().endsWith("update-business-setting"),
    );
    await this.#page.getByRole("main").getByRole("button", { name: "Save" }).click();
    await expect(this.#page.getByText(toast)).toBeVisible();
    const pairs: { key: string; value: unknown }[] = (await request).postDataJSON().businessData;
    // Turns the list of pairs into one object, so [{ key: "a", value: 1 }] becomes { a: 1 }. Of a
    // repeated key, the last value stays.
    return Object.fromEntries(pairs.map(({ key, value }) => [key, value]));
  }
}
