/*
 * Drives the staff screen of the settings for browser tests. Inviting and changing share one
 * dialog, found by a name that ends in "Staff", so a page object works on one person at a time.
 */
import { expect, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { choose, rowOf } from "./controls.ts";

export class StaffListPage {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  get dialog() {
    return this.#page.getByRole("dialog", { name: /Staff$/ });
  }

  open(): Promise<void> {
    return openScreen(this.#page, "/setting/user");
  }

  /** Fills in and sends the invitation. */
  async invite(name: string, phone: string, role: "admin" | "staff"): Promise<void> {
    // A dialog that is open already is used as it stands, so an invitation can follow one that
    // left it open.
    if (await this.dialog.isHidden()) await this.#page.getByRole("button", { name: "Invite New Staff" }).click();
    await this.dialog.getByLabel("Name").fill(name);
    await this.dialog.getByLabel("Mobile Number").fill(phone);
    await choose(this.dialog, "Role", role);
    await this.dialog.getByRole("button", { name: "Add" }).click();
  }

  async change(name: string, field: "Role" | "Status", choice: string): Promise<void> {
    await rowOf(this.#page, name).getByRole("button", { name: "Edit" }).click();
    await choose(this.dialog, field, choice);
    await this.dialog.getByRole("button", { name: "update" }).click();
    // Waits, since a dialog that is still closing could take the next change.
    await expect(this.dialog).toBeHidden();
  }
}
