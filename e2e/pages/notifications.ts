/*
 * Finds a notification in its three places: the badge on the account menu's button, the list on
 * its own screen, and the toast, which is itself a button inside an alert.
 */
import type { Page } from "@playwright/test";
import { AccountMenu } from "./signIn.ts";

/** The My Notifications screen, and the signs of a notification elsewhere. */
export class NotificationsPage {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  get badge() {
    return new AccountMenu(this.#page).toggle.getByRole("img", { name: /unread notifications$/ });
  }

  get rows() {
    return this.#page.getByRole("main").getByRole("listitem");
  }

  toast(text: string) {
    return this.#page.getByRole("alert").getByRole("button", { name: text });
  }

  open(): Promise<void> {
    return new AccountMenu(this.#page).choose("My Notifications");
  }
}
