import { expect, type Page } from "@playwright/test";
import type { LocalServer } from "../support/localServer.ts";
import { button } from "./controls.ts";

export const signInHeading = (page: Page) => page.getByRole("heading", { name: "Welcome back!" });

/** The tour and the screens that lead into a business. */
export class SignInPage {
  readonly #page: Page;
  readonly #server: Pick<LocalServer, "oneTimePassword">;

  constructor(page: Page, server: Pick<LocalServer, "oneTimePassword">) {
    this.#page = page;
    this.#server = server;
  }

  get phone() {
    return this.#page.getByLabel("Mobile Number");
  }

  async skipTour(): Promise<void> {
    await this.#page.getByRole("button", { name: "Skip" }).click();
    await this.#page.getByRole("button", { name: "Get Started" }).click();
  }

  /** Resolves with the code that the server sent. */
  async requestCode(phone: string): Promise<string> {
    await this.phone.fill(phone);
    await this.phone.press("Enter");
    return this.#server.oneTimePassword();
  }

  async enterCode(code: string): Promise<void> {
    const field = this.#page.getByLabel("6-Digit OTP");
    await field.fill(code);
    await field.press("Enter");
  }

  async signIn(phone: string): Promise<void> {
    await this.enterCode(await this.requestCode(phone));
  }

  /** Fills in and sends the form of a business in Chennai. */
  async createBusiness(name: string): Promise<void> {
    await this.#page.getByLabel("Business Name").fill(name);
    await this.#page.getByLabel("Business Address").fill("12 Bazaar Street, Mylapore");
    await this.#page.getByLabel("Postal Code").fill("600004");
    await expect(this.#page.getByRole("combobox", { name: "State" })).toHaveValue("Tamil Nadu");
    await this.#page.getByRole("button", { name: "Create Business" }).click();
  }
}

/** The menu at the foot of the sidebar. */
export class AccountMenu {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  /** It bears the name of the open business. */
  get toggle() {
    return this.#page.getByRole("complementary").getByRole("button", { name: /Switch$|unread notifications$/ });
  }

  async choose(entry: string): Promise<void> {
    await this.toggle.click();
    await this.#page.getByRole("menuitem", { name: entry }).click();
  }

  /** Answers the question after "Logout". It is turned down while a synchronisation runs, and then tried again. */
  async confirmLogout(): Promise<void> {
    const confirm = button(this.#page.getByRole("dialog"), "Logout");
    await expect(confirm).toBeVisible();
    await expect(async () => {
      if (await confirm.isVisible()) await confirm.click({ timeout: 1000 });
      await expect(signInHeading(this.#page)).toBeVisible({ timeout: 1000 });
    }).toPass({ timeout: 30_000 });
  }
}
