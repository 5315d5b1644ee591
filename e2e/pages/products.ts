/*
 * Edits products and opens the dialogs of stored records. `ProductForm` works on a create or edit
 * dialog that is already open, and its changes last until `save` sends them off and sees the
 * dialog close. `RecordDetails` is bound to one name, by which it finds both the list's cell and
 * the dialog.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { choosePicture, press, rowsOf } from "./controls.ts";

/** The dialog that creates or edits a product. */
export class ProductForm {
  readonly #page: Page;
  readonly dialog: Locator;

  constructor(page: Page) {
    this.#page = page;
    this.dialog = page.getByRole("dialog", { name: /^(Create|Edit) Product$/ });
  }

  field(label: string): Locator {
    const named = { name: label, exact: true };
    // A label may belong to a plain text box or to a combobox; `or` accepts either, so callers
    // need not know which.
    return this.dialog.getByRole("textbox", named).or(this.dialog.getByRole("combobox", named));
  }

  openTab(name: string): Promise<void> {
    return this.dialog.getByRole("tab", { name }).click();
  }

  async createCategory(name: string): Promise<void> {
    await this.field("Product Category").click();
    await this.#page.getByRole("option", { name: "Create Category" }).click();
    await this.#page.getByLabel("Category Name").fill(name);
    await this.#page.keyboard.press("Enter");
    // Waits until the new category has landed in the product's field, so that a following step
    // does not overtake it.
    await expect(this.field("Product Category")).toHaveValue(name);
  }

  /**
   * The sign of `quantity` picks the mode and its absolute value is typed: -3 chooses subtraction
   * and enters 3. Zero counts as an addition.
   */
  async adjustStock(quantity: number, remark: string): Promise<void> {
    await this.openTab("Stock Details");
    await this.dialog.getByRole("button", { name: "+ Adjust" }).click();
    const adjustment = this.#page.getByRole("dialog", { name: "Stock Adjustment" });
    for (const [select, option] of [
      ["Mode/Quantity", quantity < 0 ? "Subtration (-)" : "Addition (+)"],
      ["Remark", remark],
    ]) {
      await adjustment.getByRole("combobox", { name: select }).click();
      await this.#page.getByRole("option", { name: option }).click();
    }
    await adjustment.getByPlaceholder("Enter Quantity").fill(String(Math.abs(quantity)));
    // The sum shown must have taken in the quantity before Enter submits it. For -3 it waits for "
    // 3 = ", whose leading space keeps 13 from matching.
    await expect(adjustment.getByRole("status")).toContainText(` ${Math.abs(quantity)} = `);
    await this.#page.keyboard.press("Enter");
    await expect(adjustment).toBeHidden();
  }

  async choosePicture(png: Buffer): Promise<void> {
    await this.openTab("Product Image");
    // Only answers the file chooser; a crop dialog, if one follows, is left to the caller.
    await choosePicture(this.dialog.getByRole("button", { name: "Upload image" }), png);
  }

  async save(): Promise<void> {
    await this.dialog.getByRole("button", { name: "Save" }).click();
    await expect(this.dialog).toBeHidden();
  }
}

/** The dialog of one product or combo of a list. */
export class RecordDetails {
  readonly #page: Page;
  readonly #name: string;
  readonly dialog: Locator;

  constructor(page: Page, name: string) {
    this.#page = page;
    this.#name = name;
    this.dialog = page.getByRole("dialog", { name });
  }

  open(): Promise<void> {
    // The exact name keeps "Tea" from opening "Green Tea", though the dialog's own locator matches
    // by substring.
    return this.#page.getByRole("cell", { name: this.#name, exact: true }).click();
  }

  /** Opens a tab and gives the rows of its table. */
  async rowsIn(tab: string): Promise<Locator> {
    await this.dialog.getByRole("tab", { name: tab }).click();
    return rowsOf(this.dialog, tab);
  }

  async delete(): Promise<void> {
    await press(this.dialog, "Delete");
    // The question is sought on the page, since it is not part of the details dialog.
    await this.#page.getByRole("button", { name: "Yes, Delete" }).click();
    await expect(this.dialog).toBeHidden();
  }
}
