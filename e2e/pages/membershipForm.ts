import { expect, type Locator, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { pickByKeys, rowsOf } from "./controls.ts";

/** The form on which a membership is sold and edited. */
export class MembershipForm {
  readonly page: Page;
  readonly number: Locator;
  readonly rows: Locator;
  readonly balance: Locator;
  readonly saveButton: Locator;

  constructor(page: Page) {
    this.page = page;
    this.number = this.field("Subscription Number");
    this.rows = rowsOf(page, "Items");
    this.balance = page.getByRole("status", { name: "Balance:" });
    this.saveButton = page.getByRole("main").getByRole("button", { name: "Save" });
  }

  /** The form of a new membership, or that of a stored one. */
  async open(id?: number): Promise<void> {
    await openScreen(this.page, id ? `/subscription/editSubscription/${id}` : "/subscription/createSubscription");
    await expect(this.number).toHaveValue(/\d/);
  }

  field(label: string): Locator {
    return this.page.getByRole("main").getByLabel(label, { exact: true });
  }

  /** A field of a row, counted from 0. */
  cell(row: number, label: string): Locator {
    return this.rows.nth(row).getByLabel(label, { exact: true });
  }

  /** From the package's field, which has the focus: the package, today as the start, and the plan. */
  async pickPlan(packageName: string, plan: string): Promise<void> {
    await expect(this.field("Select Package")).toBeFocused();
    await pickByKeys(this.page, packageName);
    await expect(this.field("Start Date")).toBeFocused();
    await this.page.keyboard.press("Enter");
    await expect(this.cell(0, "Item")).toBeFocused();
    await pickByKeys(this.page, plan);
  }
}
