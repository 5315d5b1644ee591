/*
 * Takes a user from the first screen into a business: through the tour and sign-in of two
 * editions, past a mistyped number, a wrong code and a stopped server, and through the choice
 * among several businesses. SignInPage drives the steps up to the business, and AccountMenu then
 * shows which one is open. Businesses needed beforehand are made on the server before the user
 * signs in. The server is stopped and started between steps, so the order of the steps matters.
 */
import { editions } from "#shared/editions.ts";
import { serverAwayMessage } from "#shared/errors.ts";
import { OWNER_PHONE } from "#testing/server.ts";
import { AccountMenu, SignInPage } from "./pages/signIn.ts";
import { apiOf, createBusiness, dataOf } from "./support/business.ts";
import { expect, test } from "./support/fixtures.ts";

const firstSteps = [
  { flavor: "zentrova", first: "Bill smarter, sell faster", second: "Organise products, maximise sales" },
  { flavor: "vestramolin", first: "Manage every member with ease", second: "Convert leads into loyal members" },
] as const;

for (const { flavor, first, second } of firstSteps) {
  test.describe(flavor, () => {
    test.use({ flavor });

    test("a new user gets from the tour into a business, and stays in without the server", async ({
      page,
      server,
      terminal,
    }) => {
      const signIn = new SignInPage(page, server);
      const account = new AccountMenu(page);

      await expect(page.getByRole("heading", { name: first })).toBeVisible();
      await page.getByRole("button", { name: "Next" }).click();
      await expect(page.getByRole("heading", { name: second })).toBeVisible();
      await signIn.skipTour();

      await expect(page.getByText(`Sign in to your ${editions[flavor].title} account`)).toBeVisible();
      await signIn.signIn(OWNER_PHONE);
      await page.getByLabel("Name", { exact: true }).fill("Meena Raman");
      await signIn.createBusiness("Kaveri Stores");
      await page.getByRole("button", { name: "Yes, install sample data" }).click();
      await expect(account.toggle).toContainText("Kaveri Stores");
      // The name in the menu does not prove that the sample data is in, so the products are asked
      // for again until some arrive.
      await expect.poll(async () => (await dataOf(apiOf(page).getProducts())).data.length).toBeGreaterThan(0);

      // The server goes before the terminal restarts, so the name in the menu has to come from
      // what the terminal kept. The menu is awaited first, or the check for no dialog could pass
      // on a page still loading.
      await server.stop();
      await terminal.restart();
      await account.toggle.click();
      await expect(page.getByRole("menu").getByText("Meena Raman")).toBeVisible();
      await expect(page.getByRole("dialog")).toHaveCount(0);
    });
  });
}

test("the sign-in turns down a short number, a wrong code and a server that is away", async ({ page, server }) => {
  const signIn = new SignInPage(page, server);
  await createBusiness(server, { flavor: "vestramolin" });
  await signIn.skipTour();

  // Typed key by key, with the line break as Enter. The space and the x are dropped, which leaves
  // nine digits, one too few.
  await signIn.phone.pressSequentially("98765 x4321\n");
  await expect(signIn.phone).toHaveValue("987654321");
  await expect(page.getByText("⚠ Please enter the phone number")).toBeVisible();

  const code = await signIn.requestCode(OWNER_PHONE);
  // If the real code happens to be 000000, 111111 is sent, so the code is wrong in every run.
  await signIn.enterCode(code === "000000" ? "111111" : "000000");
  await expect(page.getByText("OTP verification failed. Please try again later.")).toBeVisible();
  await expect(signIn.phone).toHaveValue(OWNER_PHONE);

  await server.stop();
  await page.getByRole("button", { name: "Get OTP" }).click();
  await expect(page.getByText(serverAwayMessage)).toBeVisible();
  await server.start();

  // The user's only business belongs to the other edition.
  await signIn.enterCode(`${await signIn.requestCode(OWNER_PHONE)} is your OTP. Valid for 10 minutes.`);
  // Getting this far shows that the code was taken out of the whole pasted sentence, in spite of
  // the 10 further on.
  await page.getByRole("button", { name: "Create Business" }).click();
  await expect(page.getByText("Postal code is required")).toBeVisible();

  await server.stop();
  await signIn.createBusiness("Kaveri Traders");
  await expect(page.getByText("Could not create business details.")).toBeVisible();
  await expect(page.getByLabel("Business Name")).toHaveValue("Kaveri Traders");
});

test("a user with several businesses picks one from the keyboard", async ({ page, server, flavor }) => {
  for (const business_name of ["Anand Mart", "Bharat Traders", "Chola Textiles"]) {
    await createBusiness(server, { flavor, business_name });
  }
  const signIn = new SignInPage(page, server);
  await signIn.skipTour();
  await signIn.signIn(OWNER_PHONE);

  await expect(page.getByRole("radio", { name: "Anand Mart" })).toBeChecked();
  // The list stops at its end: Anand, Bharat, Chola, still Chola, then up to Bharat. If it wrapped
  // round, the same keys would end on Chola.
  for (const key of ["ArrowDown", "ArrowDown", "ArrowDown", "ArrowUp"]) await page.keyboard.press(key);
  await expect(page.getByRole("radio", { name: "Bharat Traders" })).toBeChecked();
  await page.keyboard.press("Enter");
  await expect(new AccountMenu(page).toggle).toContainText("Bharat Traders");
});
