import type { Locator, Page } from "@playwright/test";
import type { Flavor } from "#shared/editions.ts";
import { press } from "./pages/controls.ts";
import { expect, openScreen, screenDrawn, test } from "./support/business.ts";

/** One form of each kind: its screen and, for a dialog, the button that opens it. */
const forms: Record<Flavor, [path: string, button?: string][]> = {
  zentrova: [
    ["/parties/customer", "Create Customer"],
    ["/catalog/products", "Create Product"],
    ["/setting/category", "Create Category"],
    ["/catalog/combos/create"],
    ["/catalog/priceList/create"],
    ["/voucher/payment_in/create"],
    ["/voucher/purchase_invoice/create"],
    ["/serviceManagement/servicejob", "Create Service Job"],
    ["/setting/bank-account"],
  ],
  vestramolin: [
    ["/member/index", "Create Member"],
    ["/subscription/createSubscription"],
    ["/reservation/create"],
    ["/enquiry/index", "Create Lead"],
    ["/expenses", "Add Expense"],
    ["/setting/user", "Invite New Staff"],
  ],
};

const FIELDS = "input:enabled:not([type=checkbox], [type=radio], [type=file], [type=hidden], [tabindex='-1'])";

/** The fields of the form on top that take a value from the keyboard, but for those of several lines. */
const fieldsOf = (page: Page): Locator =>
  page
    .locator("main, [role=dialog]")
    .last()
    .locator(`${FIELDS}:is(:not([readonly]), [role=combobox])`)
    .filter({ visible: true });

/** Each with its label and, where several share one, its place among them. */
const readFields = (page: Page) =>
  fieldsOf(page).evaluateAll((fields) => {
    const labels = fields.map((one) => one.ariaLabel ?? (one as HTMLInputElement).labels?.[0]?.textContent ?? "");
    return (fields as HTMLInputElement[]).map((field, place) => ({
      label: labels[place] ?? "",
      name: `${labels[place]} ${labels.slice(0, place).filter((label) => label === labels[place]).length + 1}`,
      value: field.value,
      isFocused: field === document.activeElement,
      isRefused: field.ariaInvalid === "true",
      isLast: place === fields.length - 1,
    }));
  });

/** It follows from the due date. */
const derived = ["DUE IN 1"];
/** The way through a membership ends at its plan, whose quantity is fixed. */
const ends = ["Item 1"];

let entries = 100;

/** Types something that the field with the keyboard takes, and answers what it must show then. */
async function typeInto(page: Page): Promise<string> {
  const field = page.locator(":focus");
  const kind = await field.evaluate((one: HTMLInputElement) => {
    if (one.role === "combobox") return "list";
    if (one.matches(".mantine-DateInput-input")) return "date";
    return one.role ?? one.inputMode;
  });
  entries += 1;
  const texts: Record<string, string> = {
    date: "16/12/2026",
    // A percentage, too.
    decimal: `${entries % 90}.5`,
    numeric: `9840000${entries}`,
    spinbutton: "02",
  };
  let text = texts[kind] ?? `Wa${entries}`;
  if (kind === "list") {
    const option = page.getByRole("option").filter({ hasNotText: "+" }).last();
    await field.press("ArrowDown");
    text = (await option.innerText()).split("\n")[0] ?? "";
    await field.press("Escape");
  }
  await page.keyboard.type(text);
  return text;
}

/** Goes through a form by typing alone, and answers what went elsewhere than it was meant to. */
async function typeThrough(
  page: Page,
  [path, button]: [path: string, button?: string],
  key: string,
): Promise<string[]> {
  const faults: string[] = [];
  const visited = new Set<string>();
  /** What the open form shows of what was typed. */
  const entered = new Map<string, string>();
  const refusals = new Set<string>();
  const isOpen = async () => {
    // A save that has begun is waited for, and the screen to which it leads, as is a party that is being read.
    await expect(page.locator("button[data-loading], [data-refused='Please wait…']")).toHaveCount(0);
    await screenDrawn(page);
    if (button) return (await page.getByRole("dialog").count()) > 0;
    return path === (await page.evaluate(() => document.documentElement.dataset.screen));
  };

  async function open(): Promise<void> {
    entered.clear();
    refusals.clear();
    await openScreen(page, path);
    if (button) await press(page, button);
    await expect.poll(isOpen).toBe(true);
    await expect(fieldsOf(page)).not.toHaveCount(0);
  }

  await open();
  for (let steps = 0; steps < 100; steps += 1) {
    if (!(await isOpen())) await open();
    let fields = await readFields(page);
    let field = fields.find((one) => one.isFocused && (one.isRefused || !visited.has(one.label)));
    if (!field) {
      field = fields.find(({ label }) => !visited.has(label));
      if (!field) return faults;
      // As a click does.
      await fieldsOf(page).nth(fields.indexOf(field)).focus();
      await page.keyboard.press("ControlOrMeta+a");
    }
    const { name, label } = field;
    if (entered.has(name) && !field.isRefused) faults.push(`${name} is entered twice`);
    visited.add(label);
    const text = await typeInto(page);
    // A list shows its choice with the next frame.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
    const shown = (await readFields(page)).find((one) => one.name === name)?.value;
    if (shown?.toLowerCase() !== text.toLowerCase()) faults.push(`${name} shows ${shown} for ${text}`);
    // A mail address or a tax number, for example.
    if (field.isRefused && refusals.has(name)) await page.keyboard.press("ControlOrMeta+a+Backspace");
    refusals.add(name);
    await page.keyboard.press(key);
    if (!(await isOpen())) continue;

    fields = await readFields(page);
    for (const [other, value] of entered) {
      const now = fields.find((one) => one.name === other);
      if (now && now.value !== value && other !== name && !derived.includes(other))
        faults.push(`${other} went from ${value} to ${now.value} at ${name}`);
    }
    for (const one of fields) if (entered.has(one.name) || one.name === name) entered.set(one.name, one.value);
    const next = fields.find((one) => one.isFocused);
    if (next?.name === name && !next.isRefused && !next.isLast && !ends.includes(name))
      faults.push(`${key} stays in ${name}`);
  }
  return [...faults, "no end"];
}

for (const flavor of ["zentrova", "vestramolin"] as const) {
  for (const key of ["Enter", "Tab"]) {
    test.describe(flavor, () => {
      test.use({ flavor, sampleData: true });

      test(`behind ${key}, what is typed next goes to a field of its own, or a red text stops the save`, async ({
        page,
      }) => {
        for (const form of forms[flavor]) {
          expect.soft(await typeThrough(page, form, key), form[0]).toEqual([]);
          // Leaves the form without a question, and its draft unread.
          await page.evaluate(() => history.replaceState(null, "", "#/"));
          await page.reload();
        }
      });
    });
  }
}
