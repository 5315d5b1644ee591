import { expect, type Locator, type Page } from "@playwright/test";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { createPath, editPath, familyOf } from "#ui/vouchers/families.ts";
import { openScreen } from "../support/business.ts";
import { pickByKeys, rowsOf } from "./controls.ts";
import { partyField } from "./parties.ts";

interface Line {
  /** A product's name or code. A name that the catalogue lacks becomes a new item. */
  item: string;
  quantity?: number;
  price?: number;
  /** As the select names it: "GST @ 18%". */
  tax?: string;
}

/** The form on which all nine kinds of voucher are entered and edited. */
export class VoucherForm {
  readonly page: Page;
  readonly number: Locator;
  readonly party: Locator;
  readonly rows: Locator;
  /** The amount taken with this save. */
  readonly amount: Locator;
  readonly markAsPaid: Locator;
  readonly total: Locator;
  readonly balance: Locator;

  constructor(page: Page) {
    this.page = page;
    this.number = page.getByRole("textbox", { name: "VOUCHER NO." });
    this.party = partyField(page);
    this.rows = rowsOf(page, "Items");
    this.amount = page.getByRole("main").getByRole("textbox", { name: "Amount", exact: true });
    this.markAsPaid = page.getByRole("checkbox", { name: "Mark as Paid" });
    this.total = page.getByRole("status", { name: "TOTAL" });
    this.balance = page.getByRole("status", { name: "BALANCE" });
  }

  async open(type: VoucherType): Promise<void> {
    await openScreen(this.page, createPath(type));
    await this.ready(familyOf(type).titles.create);
  }

  async openEdit({ type, id }: { type: VoucherType; id: number }): Promise<void> {
    await openScreen(this.page, editPath(type, id));
    await this.ready(familyOf(type).titles.edit);
  }

  /** Waits for the form of this title to have its number. */
  async ready(title: string): Promise<void> {
    await expect(this.page.getByRole("heading", { name: title, exact: true })).toBeVisible();
    await expect(this.number).toHaveValue(/\d/);
  }

  /** A field of a row, counted from 0: "Item", "Qty", "Price", "Discount Rate", "Tax". */
  cell(row: number, label: string): Locator {
    return this.rows.nth(row).getByLabel(label, { exact: true });
  }

  async chooseParty(name: string): Promise<void> {
    await this.party.focus();
    await pickByKeys(this.page, name);
    await expect(this.party).toHaveValue(name);
  }

  /** Fills the first empty row. */
  async addLine({ item, quantity, price, tax }: Line): Promise<void> {
    const items = this.rows.getByLabel("Item", { exact: true });
    const row = await items.evaluateAll((fields: HTMLInputElement[]) => fields.findIndex(({ value }) => !value));
    await this.cell(row, "Item").focus();
    await pickByKeys(this.page, item);
    await expect(this.cell(row, "Qty")).toBeFocused();
    if (quantity !== undefined) await this.cell(row, "Qty").fill(String(quantity));
    if (price !== undefined) await this.cell(row, "Price").fill(String(price));
    if (tax) await this.cell(row, "Tax").selectOption({ label: tax });
  }

  /** A save is refused while the party's prices or the items are still being read. */
  async pressSave(): Promise<void> {
    await expect(this.page.locator("[data-refused='Please wait…']")).toHaveCount(0);
    await this.page.keyboard.press("Alt+Enter");
  }

  /** Saves without the preview, waits for the form to close, and answers the voucher's number. */
  async save(): Promise<string> {
    const number = await this.number.inputValue();
    await this.pressSave();
    await expect(this.number).toBeHidden();
    return number;
  }

  /** Enters and saves a whole voucher, and answers its number. */
  async enter(
    type: VoucherType,
    { party, lines, paid }: { party: string; lines: Line[]; paid?: number | "all" },
  ): Promise<string> {
    await this.open(type);
    await this.chooseParty(party);
    for (const line of lines) await this.addLine(line);
    if (paid === "all") await this.markAsPaid.check();
    else if (paid) await this.amount.fill(String(paid));
    return this.save();
  }
}
