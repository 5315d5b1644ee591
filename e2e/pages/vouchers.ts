/*
 * Finds vouchers in their lists and works the payments and the menu of a single one. A test opens
 * a list, clicks the row that bears a number, and goes on in the view of that voucher. Both
 * classes keep locators, which Playwright looks up anew at each use, so they can be built before
 * their screen is open.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { type ListType, listPath } from "#ui/vouchers/families.ts";
import { openScreen } from "../support/business.ts";
import { button, chooseFromMenu, figure, rowsOf } from "./controls.ts";

/** The list of any family of vouchers. */
export class VoucherList {
  readonly page: Page;
  readonly rows: Locator;

  constructor(page: Page) {
    this.page = page;
    this.rows = rowsOf(page, "Transactions");
  }

  open(list: ListType): Promise<void> {
    return openScreen(this.page, listPath(list));
  }

  row(number: string): Locator {
    // The number must match in full, or SI-1 would find SI-10 as well.
    return this.rows.filter({ has: this.page.getByText(number, { exact: true }) });
  }

  figure(label: string): Locator {
    return figure(this.page, label);
  }

  filter(header: string): Locator {
    return this.page.getByLabel(`Filter: ${header}`);
  }
}

/** One voucher as its document, with its buttons and its payments. */
export class VoucherView {
  readonly page: Page;
  /** The title and the payment status. */
  readonly header: Locator;
  /** Holds the text of the first page. */
  readonly sheet: Locator;
  readonly payments: Locator;

  constructor(page: Page) {
    this.page = page;
    this.header = page.getByRole("main").locator("header");
    this.sheet = page.getByRole("region", { name: "Page 1" });
    this.payments = page.getByRole("dialog", { name: /^Payments For/ });
  }

  button(name: string): Locator {
    return button(this.page.getByRole("main"), name);
  }

  /** Records a payment in the open dialog. */
  async addPayment(amount: number | "all"): Promise<void> {
    await this.payments.getByRole("button", { name: "Add Payment" }).click();
    const field = this.payments.getByRole("textbox", { name: "Amount" });
    if (amount === "all") await this.payments.getByRole("checkbox", { name: "Mark as received" }).check();
    else await field.fill(String(amount));
    // Enter submits from the field or from the checkbox, whichever was touched last.
    await this.page.keyboard.press("Enter");
    // Waits for the entry to be over, since figures that are read sooner could still be the old
    // ones.
    await expect(field).toBeHidden();
  }

  async payOff(): Promise<void> {
    await this.button("Payments").click();
    await this.addPayment("all");
    // The balance must reach zero before Escape shuts the dialog that shows it.
    await expect(this.payments.getByRole("group", { name: "Balance Amount" })).toContainText("₹ 0.00");
    await this.page.keyboard.press("Escape");
  }

  async delete(): Promise<void> {
    await chooseFromMenu(this.page.getByRole("main"), "More", "Delete");
    await this.page.getByRole("button", { name: "Yes, Delete" }).click();
  }
}
