/*
 * Works the attendance dialog. `open` brings it up, `choose` picks a member and then one of that
 * member's memberships, and `button` gives the locator with which the caller checks in, checks out
 * or closes.
 */
import type { Locator, Page } from "@playwright/test";
import { button, pickIn } from "./controls.ts";

/** The dialog "Manual Attendance". */
export class CheckInDialog {
  readonly root: Locator;
  readonly member: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.root = page.getByRole("dialog", { name: "Manual Attendance" });
    this.member = this.root.getByPlaceholder("Search Member...");
  }

  button(name: "Check In" | "Check Out" | "Close"): Locator {
    return button(this.root, name);
  }

  /** From the dashboard. */
  open(): Promise<void> {
    return this.#page.getByRole("button", { name: "Manual Attendance" }).click();
  }

  /** Without a membership's number, takes the member's first. */
  async choose(search: string, membership?: string): Promise<void> {
    await pickIn(this.member, search);
    // An undefined `hasText` filters nothing, so `first` takes the first chip. A given number
    // matches as a substring: "12" would also fit a chip with "112".
    const chips = this.root.getByRole("radiogroup").locator("label");
    await chips.filter({ hasText: membership }).first().click();
  }
}
