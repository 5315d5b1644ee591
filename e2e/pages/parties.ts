/*
 * Covers parties and the payments made with them. `PartyDialog` fills in and saves a party,
 * `PartyListPage` opens a stored one from its list, and `PaymentPages` starts a payment or opens a
 * recorded one. Methods that open details return the dialog's locator for the caller to go on
 * with.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { openScreen } from "../support/business.ts";
import { pickIn, press } from "./controls.ts";

/** The field "Party" of a form, and not its open list, which bears the same name. */
export const partyField = (page: Page) => page.getByRole("combobox", { name: /^party$/i });

/**
 * Takes the first option that contains the name, so a name that is part of another party's may
 * pick that one.
 */
export const pickParty = (page: Page, name: string) => pickIn(partyField(page), name);

export class PartyDialog {
  readonly root: Locator;
  readonly addressDialog: Locator;

  constructor(page: Page) {
    this.root = page.getByRole("dialog", { name: /^(Create|Edit) Party$/ });
    this.addressDialog = page.getByRole("dialog", { name: "Address Details" });
  }

  address(position: number): Locator {
    // The colon ends the number: "Address 1:" does not match the group of address 10.
    return this.root.getByRole("group", { name: `Address ${position}:` });
  }

  /** Adds an address, whose city must follow from its PIN code. */
  async addAddress({
    address,
    pincode,
    city,
    isDefault,
  }: {
    address: string;
    pincode: string;
    city: string;
    isDefault?: boolean;
  }) {
    const dialog = this.addressDialog;
    await this.root.getByRole("tab", { name: "Address Details" }).click();
    await press(this.root, "+ Add");
    await dialog.getByPlaceholder("Enter billing address").fill(address);
    // A missing `isDefault` counts as false, and the box is then cleared if the dialog had ticked
    // it.
    await dialog.getByLabel("Mark as Default").setChecked(isDefault === true);
    await dialog.getByLabel("Pincode").fill(pincode);
    // Enter in the PIN code field submits the address; no button is pressed for it.
    await dialog.getByLabel("Pincode").press("Enter");
    // Looks in the party dialog, not the address dialog, so it passes once the new address is
    // listed there with its city.
    await expect(this.root.getByRole("group", { name: /^Address/ }).filter({ hasText: address })).toContainText(city);
  }

  async save(): Promise<void> {
    await press(this.root, "Save");
    await expect(this.root).toBeHidden();
  }
}

export class PartyListPage {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  row(name: string): Locator {
    return this.#page.getByRole("table", { name: "Parties" }).getByRole("row", { name });
  }

  /** Opens a party from its list, on one tab of its details. */
  async openDetails(type: "customer" | "supplier", name: string, tab = "Details"): Promise<Locator> {
    await openScreen(this.#page, `/parties/${type}`);
    // The click needs exactly one matching row. The name matches as a substring, so two parties
    // such as "Ravi" and "Ravi Stores" would make it fail for "Ravi".
    await this.row(name).click();
    const details = this.#page.getByRole("dialog", { name });
    await details.getByRole("tab", { name: tab, exact: true }).click();
    return details;
  }
}

export class PaymentPages {
  readonly #page: Page;
  readonly amount: Locator;
  readonly unallocated: Locator;

  constructor(page: Page) {
    this.#page = page;
    this.amount = page.getByLabel("Payment Amount");
    this.unallocated = page.getByRole("status").filter({ hasText: "Balance Amount" });
  }

  invoice(number: string): Locator {
    return this.#page.getByRole("checkbox", { name: `SETTLE INVOICE ${number}` });
  }

  /**
   * Stops with the amount filled in and nothing saved, so that the caller can look at
   * `unallocated` or tick invoices first. The party is chosen before the amount.
   */
  async start(type: "payment_in" | "payment_out", party: string, amount: string): Promise<void> {
    await openScreen(this.#page, `/voucher/${type}/create`);
    await pickParty(this.#page, party);
    await this.amount.fill(amount);
  }

  /** The rows of the payment list. */
  get rows(): Locator {
    // One pattern serves both directions, as the table is named after the kind of payment on show.
    return this.#page.getByRole("table", { name: /^Payment (In|Out)$/ }).locator("tbody tr");
  }

  async openDetails(type: "payment_in" | "payment_out", rowText: string): Promise<Locator> {
    await openScreen(this.#page, `/voucher/${type}`);
    await this.rows.filter({ hasText: rowText }).click();
    return this.#page.getByRole("dialog", { name: /^Payment - #/ });
  }
}
