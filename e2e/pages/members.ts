import { expect, type Locator, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { press } from "./controls.ts";

const paths = { Members: "/member/index", Memberships: "/subscription/index", Invoices: "/subscription/invoices" };

/** The club's three lists, and the dialogs that their rows open. */
export class ClubLists {
  readonly page: Page;
  /** The topmost one. */
  readonly dialog: Locator;

  constructor(page: Page) {
    this.page = page;
    this.dialog = page.getByRole("dialog").last();
  }

  rows(table: string, text = ""): Locator {
    return this.page.getByRole("table", { name: table, exact: true }).locator("tbody tr").filter({ hasText: text });
  }

  /** Opens a list, and answers its rows that hold a text. */
  async open(list: keyof typeof paths, text?: string): Promise<Locator> {
    await openScreen(this.page, paths[list]);
    return this.rows(list, text);
  }

  async openRecord(list: "Members" | "Memberships", text: string, tab?: string): Promise<void> {
    await (await this.open(list, text)).click();
    if (tab) await this.openTab(tab);
  }

  openTab(name: string): Promise<void> {
    return this.dialog.getByRole("tab", { name, exact: true }).click();
  }

  /** Presses buttons one after the other, each in the dialog that is then on top. */
  press(...names: string[]): Promise<void> {
    return press(this.dialog, ...names);
  }

  async close(): Promise<void> {
    await this.press("Close");
    await expect(this.dialog).toBeHidden();
  }
}
