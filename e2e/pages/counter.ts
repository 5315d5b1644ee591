import { expect, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { scan } from "../support/scanner.ts";
import { figure, pickByKeys, press } from "./controls.ts";

/** What the keyboard and the touch point of sale share. */
abstract class Counter {
  protected readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  /** One of the large figures of the payment panel. */
  figure(name: "TOTAL" | "BALANCE" | "CHANGE") {
    return figure(this.page, name);
  }

  toast(text: string) {
    return this.page.getByRole("alert").filter({ hasText: text });
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.page.keyboard.press(key);
  }

  scan(...codes: string[]): Promise<void> {
    return scan(this.page, ...codes);
  }

  async chooseCustomer(name: string): Promise<void> {
    await this.press("F2");
    await pickByKeys(this.page, name);
    await expect(this.page.getByRole("main").getByText(name, { exact: true }).last()).toBeVisible();
  }

  async giveOrderDiscount(value: number, kind: "%" | "₹"): Promise<void> {
    await this.page.getByRole("switch", { name: "Enable order discount" }).check();
    await this.page.getByRole("combobox", { name: "Current bill order discount type" }).selectOption({ label: kind });
    await this.orderDiscount.fill(String(value));
  }

  get orderDiscount() {
    return this.page.getByRole("textbox", { name: "Current bill order discount" });
  }
}

/** The keyboard point of sale. */
export class CounterPage extends Counter {
  get search() {
    return this.page.getByRole("combobox", { name: "Scan barcode or search product (F3)" });
  }

  get tabs() {
    return this.page.getByRole("tablist", { name: "Bills" }).getByRole("tab");
  }

  /** The lines of the active bill. */
  get lines() {
    const rows = this.page.getByRole("table", { name: "Current Bill" }).getByRole("row");
    return rows.filter({ has: this.page.getByRole("textbox", { name: "Quantity" }) });
  }

  get printDialog() {
    return this.page.getByRole("dialog", { name: /^Thermal Print/ });
  }

  field(product: string, name: "Quantity" | "Price" | "Disc %") {
    return this.lines.filter({ hasText: product }).getByRole("textbox", { name });
  }

  /** `draft` answers the question about an unfinished sale, where one is expected. */
  async open({ draft }: { draft?: "Resume" | "Discard" } = {}): Promise<void> {
    await openScreen(this.page, "/voucher/sales_invoice/pos");
    if (draft) await this.page.getByRole("dialog").getByRole("button", { name: draft }).click();
    await expect(this.search).toHaveAttribute("aria-busy", "false");
    await expect(this.page.getByText(/^Bill #[^-]/)).toBeVisible();
  }

  /** Goes back, and waits until that has led away: it would also leave a screen that is opened meanwhile. */
  async leave(...answers: string[]): Promise<void> {
    await press(this.page, "Back", ...answers);
    await expect(this.search).toBeHidden();
  }

  /** Saves with Ctrl+S, and answers the receipt's text once its dialog is closed again. */
  async save(): Promise<string> {
    await this.press("Control+s");
    const receipt = await this.printDialog.locator("#thermal-preview-visual-root").innerText();
    await this.press("Escape");
    await expect(this.printDialog).toBeHidden();
    return receipt;
  }

  /** A whole sale, paid in full. */
  async sell(codes: string[], mode: "cash" | "card" | "upi" = "cash"): Promise<string> {
    await this.scan(...codes);
    await this.press({ cash: "F5", card: "F6", upi: "F7" }[mode]);
    return this.save();
  }
}

export class TouchCounterPage extends Counter {
  async open(): Promise<void> {
    await openScreen(this.page, "/touch-pos");
    await expect(this.page.getByRole("heading", { name: "Current Bill" })).toBeVisible();
  }
}
