/*
 * Lets two terminals edit the same record at once and checks that neither loses the other's
 * change. The test first stores the records, partly through the terminal's api and partly on the
 * server as the owner. A table then describes the edit forms, and one loop runs each entry: both
 * desks open the form, each types in a different field, and they save one after the other. Entries
 * run in the order written and share records, so earlier ones must leave intact what later ones
 * look up. The last step deletes a payment under an open form.
 */
import type { Locator, Page } from "@playwright/test";
import { addDays, today } from "#shared/time/dates.ts";
import { addBlock, studioFields } from "#testing/bookings.ts";
import { productForm } from "#testing/books.ts";
import { saleOrder } from "#testing/vouchers.ts";
import { editPath } from "#ui/vouchers/families.ts";
import { choose, fill, press, rowOf } from "./pages/controls.ts";
import { type Api, allPushed, apiOf, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { addCustomer, addMembership } from "./support/records.ts";
import { inviteStaff } from "./support/staff.ts";

test.use({ flavor: "vestramolin" });

interface EditForm {
  path: string;
  /** Clicks from the screen to the form. */
  way?(page: Page): Promise<unknown>;
  /** What each of the two desks types, by the fields' labels. */
  typed: [Record<string, string>, Record<string, string>];
  /**
   * The label of the button that stores the form; "Save" when left out.
   */
  save?: string;
  /** The record as a terminal has it, or as the server has it when it lives there. */
  read(api: Api): Promise<unknown>;
}

async function change(form: Locator, fields: Record<string, string>): Promise<void> {
  for (const [label, value] of Object.entries(fields)) {
    // `count` answers at once and does not wait, so the form must be on the screen already; a list
    // that is not yet drawn would be taken for a text field.
    const isChoice = await form.getByRole("combobox", { name: label, exact: true }).count();
    await (isChoice ? choose(form, label, value) : fill(form, { [label]: value }));
  }
  // Closes the calendar of a date field.
  await form.getByRole("heading").first().click();
}

/** The topmost dialog, else the screen. It is looked for anew at each use, since one may be closing. */
const formOf = (page: Page) => page.getByRole("main").or(page.getByRole("dialog")).last();

test("whatever two desks change in one record at the same time is all kept", async ({
  page,
  api,
  business,
  server,
  openTerminal,
}) => {
  const { owner } = business;
  // Makes a `way` that edits the first row containing a text, so that text must still be there
  // when the entry's turn comes.
  const rowEdit = (text: string) => (desk: Page) => press(rowOf(desk, text).first(), "Edit");
  const fromTab = (tab: string, text: string) => async (desk: Page) => {
    await desk.getByRole("tab", { name: tab, exact: true }).click();
    await rowEdit(text)(desk);
  };

  const party = await addCustomer(api, "Anil Kumar", "9840011111");
  const soap = await dataOf(api.createProduct({ products: productForm("Soap", 10) }));
  const bill = await dataOf(api.saveSalesOrder({ saleOrder: saleOrder({ party }) }));
  const club = await addMembership(page, party.id);
  await dataOf(api.editSubscriptionProduct({ id: club.plan.id, subProduct: { code: "PLAN", unit: "UNT" } }));
  const lead = await dataOf(api.createEnquiry({ name: "Rohit", mobile: "9000000011", status: 1, lead_status: "new" }));
  // Used twice: the product entry picks this category, and the later category entry renames it to
  // Groceries. In the other order the name to pick would be gone.
  await dataOf(api.createCategory({ category: { name: "Grocery", type: "product" } }));
  const author = { created_by: 1, updated_by: 1 };
  const payment = { type: "payment_in", party_id: party.id, amount: "500", mode: "cash", balance: 0 } as const;
  await dataOf(api.createPaymentParty({ ...payment, ...author, selectedVoucher: [] }));
  const plan = await dataOf(
    api.createTrainingPlan({
      title: "Lean",
      type: "diet",
      trainer_id: 1,
      is_dynamic: true,
      plan_days: [{ day_title: "Monday", training_plan_items: [{ name: "Oats", description: "One bowl" }] }],
    }),
  );
  const measures = { height_cm: 150, weight_kg: 50, workout_duration_minutes: 30, calories_burned: 200 };
  // Measured today, because the progress entry reads back only the range from today to today.
  await dataOf(api.createMemberProgress({ ...measures, member_id: club.member.id, measured_at: today(), notes: "" }));
  // What follows goes straight to the server and refers to records made on the terminal, such as
  // Soap in the combo and the price list, so they must have arrived there.
  await allPushed(page);

  const block = await addBlock(owner, studioFields, 1);
  // These are 7 and 13 days from today, so `sunday` comes six days after `monday`. The
  // maintenance, at first one day long, can therefore be given `sunday` as its end without ending
  // before it starts.
  const [monday, sunday] = [addDays(today(), 7), addDays(today(), 13)];
  await owner.call("POST maintenances/", { block_id: block.id, start_date: monday, end_date: monday, notes: "Paint" });
  await owner.call(`POST blocks/${block.id}/price-rules`, { rule_type: "weekends", price: 700, label: "Rush" });
  const combo_items = [{ component_product_id: soap.id, quantity: 2 }];
  const pack = { name: "Pack", code: "PK", sale_price: 90, is_tax_included: 1, tax_code: "GST_5", combo_items };
  const { data: combo } = await owner.call<{ data: { id: number } }>("POST catalog/combos", pack);
  const offer = { name: "Pongal", code: "PG", type: "product", discount_rate: 10, is_time_based: 0 };
  const { data: list } = await owner.call<{ data: { id: number } }>("POST products/price-list", {
    ...offer,
    items: [{ product_id: soap.id }],
  });
  await owner.call("POST holiday/", { name: "Diwali", date: monday });
  await owner.call("POST taxes", { code: "GST_7", label: "Seven", rate: 7 });
  // Both fields offer Scarlet and Harbour. The custom fields entry picks a value in each, and must
  // run before the attribute entry, which renames Shade and replaces its options.
  for (const name of ["Shade", "Route"]) {
    const attribute = { name, type: "select", options: "Scarlet,Harbour", resource: "party", is_active: 1 };
    await owner.call("POST custom-attribute/create", attribute);
  }
  const spent_at = new Date().toISOString();
  await owner.call("POST expenses", { purpose: "Rent", amount: 450, spent_at, payment_mode: "cash" });
  await inviteStaff(business);

  // Each value in `typed` is also the pattern that is looked for in the record's JSON, so it has
  // to differ from what is stored before and be stored as typed, apart from upper and lower case.
  // For the party, the first desk types the PAN and the second the email, and both must be found
  // at the end.
  const forms: Record<string, EditForm> = {
    party: {
      path: `/parties/customer/edit/${party.id}`,
      typed: [{ "PAN Number": "ABCDE1234F" }, { Email: "anil@shop.in" }],
      read: (desk) => desk.getPartyById(party.id),
    },
    "custom fields": {
      path: `/parties/customer/edit/${party.id}`,
      way: (desk) => desk.getByRole("tab", { name: "Attributes" }).click(),
      typed: [{ Shade: "Scarlet" }, { Route: "Harbour" }],
      read: (desk) => desk.getPartyById(party.id),
    },
    product: {
      path: "/catalog/products",
      way: async (desk) => {
        await rowOf(desk, "Soap").click();
        await press(desk.getByRole("dialog"), "Edit");
      },
      typed: [{ "Product Name": "Neem Soap" }, { "Product Category": "Grocery" }],
      read: (desk) => desk.getProductById(soap.id),
    },
    voucher: {
      path: editPath("sales_invoice", bill.id),
      // Both fields are opened on both desks, though each desk fills in just one. The second desk
      // never types in NOTES, and its save must not wipe "Ring twice".
      way: (desk) => press(desk, "+ Add Notes", "+ Add Reference"),
      typed: [{ NOTES: "Ring twice" }, { REFERENCE: "PO 77" }],
      read: (desk) => desk.getSalesOrder({ id: bill.id }),
    },
    member: {
      path: `/member/editMember/${club.member.id}`,
      typed: [{ "Member Name": "Uma Devi" }, { Weight: "61.5" }],
      read: (desk) => desk.getMember({ id: club.member.id }),
    },
    progress: {
      path: "/member/index",
      // The member is found by mobile number, which the entry before leaves alone while it changes
      // the name.
      way: async (desk) => {
        await rowOf(desk, "9000000002").click();
        await desk.getByRole("tab", { name: "Member Progress" }).click();
        await press(desk.getByRole("article"), "Edit");
      },
      typed: [{ Notes: "Good form" }, { "Calories Burned": "321" }],
      read: (desk) =>
        desk.getMemberProgress({
          member_id: club.member.id,
          dateRange: { start_date: today(), end_date: today() },
        }),
    },
    lead: {
      path: "/enquiry/index",
      // Both desks can look up the old number, because 9000000012 is typed only after both forms
      // are open.
      way: async (desk) => {
        await rowOf(desk, "9000000011").click();
        await press(desk.getByRole("dialog").getByRole("banner"), "Edit");
      },
      typed: [{ Name: "Rohit Verma" }, { Mobile: "9000000012" }],
      read: (desk) => desk.getEnquiry({ id: lead.id }),
    },
    package: {
      path: `/subscription/packages/${club.owner.id}`,
      way: (desk) => press(desk, "Edit Package"),
      typed: [{ Name: "Power Yoga" }, { Code: "PYOGA" }],
      read: (desk) => desk.getSubscriptionProductById({ id: club.owner.id }),
    },
    plan: {
      path: `/subscription/packages/edit_plan/${club.plan.id}`,
      typed: [{ Name: "Monthly plan" }, { Code: "MPLAN" }],
      read: (desk) => desk.getSubscriptionProductById({ id: club.plan.id }),
    },
    membership: {
      path: `/subscription/editSubscription/${club.membership.id}`,
      typed: [{ Notes: "Pays late" }, { "Start Date": addDays(today(), 1) }],
      read: (desk) => desk.getSubscriptionData({ id: club.membership.id }),
    },
    "training plan": {
      path: `/subscription/editTrainingPlan/${plan.id}`,
      typed: [{ Title: "Lean and strong" }, { "Plan Type": "Workout" }],
      read: (desk) => desk.getTrainingPlan(),
    },
    block: {
      path: "/block/index",
      way: (desk) => press(desk, "Edit Block"),
      typed: [{ Name: "Spin Hall" }, { "Seat Price": "512.5" }],
      // Blocks are read from the server whichever desk is asked, so here the wait between the two
      // saves shows that the server has the first one.
      read: () => owner.call("GET blocks/"),
    },
    "price rule": {
      path: "/block/index",
      way: fromTab("Price Rules", "700"),
      typed: [{ Price: "725.5" }, { "Label (optional)": "Rush hour" }],
      read: () => owner.call("GET blocks/"),
    },
    maintenance: {
      path: "/block/index",
      way: fromTab("Maintenance", "Paint"),
      typed: [{ "End Date": sunday }, { Notes: "Paint and polish" }],
      read: () => owner.call("GET blocks/"),
    },
    combo: {
      path: `/catalog/combos/edit/${combo.id}`,
      typed: [{ Name: "Twin pack" }, { "Sale Price": "92.5" }],
      read: () => owner.call("GET catalog/combos"),
    },
    "price list": {
      path: `/catalog/priceList/edit/${list.id}`,
      typed: [{ Name: "Pongal week" }, { "Discount Rate": "12.5" }],
      read: () => owner.call("GET products/price-lists"),
    },
    expense: {
      path: "/expenses",
      way: async (desk) => {
        await rowOf(desk, "Rent").click();
        await press(desk.getByRole("dialog"), "Edit");
      },
      typed: [{ Purpose: "Rent of March" }, { Reference: "CHQ 12" }],
      save: "Save expense",
      read: () => owner.call("GET expenses"),
    },
    holiday: {
      path: "/setting/holiday",
      way: rowEdit("Diwali"),
      typed: [{ "Name:": "Deepavali" }, { Date: sunday }],
      read: () => owner.call("GET holiday/"),
    },
    tax: {
      path: "/setting/tax",
      // Takes the last Edit button on the screen, so it relies on GST_7, the tax stored above,
      // being listed last.
      way: (desk) => desk.getByRole("button", { name: "Edit" }).last().click(),
      typed: [{ Label: "Seven percent" }, { "CESS Rate": "1.25" }],
      save: "Update",
      read: () => owner.call("GET taxes"),
    },
    payment: {
      path: "/voucher/payment_in",
      // The last step uses this way in again, so the payment must keep its party, and the party
      // its name.
      way: async (desk) => {
        await rowOf(desk, "Anil Kumar").click();
        await press(desk.getByRole("dialog"), "Edit");
      },
      typed: [{ "Payment Amount": "650.5" }, { "Reference Number": "UTR 7" }],
      read: (desk) => desk.getPayment({}),
    },
    category: {
      path: "/setting/category",
      way: rowEdit("Grocery"),
      typed: [{ "Category Name": "Groceries" }, { "Category Type": "Party" }],
      save: "Submit",
      read: (desk) => desk.getCategory(undefined),
    },
    attribute: {
      path: "/setting/custom-attributes",
      way: rowEdit("Shade"),
      typed: [{ Name: "Tint" }, { Options: "Red,Blue" }],
      read: () => owner.call("GET custom-attribute/list"),
    },
    staff: {
      path: "/setting/user",
      way: rowEdit("Asha"),
      typed: [{ Name: "Asha Nair" }, { Role: "admin" }],
      save: "Update",
      read: () => owner.call("GET tenant-users/all"),
    },
    "membership settings": {
      path: "/setting/membership-card",
      typed: [{ "Due Days": "17" }, { "Grace Period": "23" }],
      read: () => owner.call("GET setting"),
    },
  };

  const second = (await openTerminal()).page;
  await enterBusiness(second, server);
  const desks = [page, second] as const;

  for (const [name, { path, way, typed, save = "Save", read }] of Object.entries(forms)) {
    await test.step(name, async () => {
      // Polls, since a change takes time to arrive. Several values would have to appear in the
      // order given; with one, as throughout the table, the pattern is that value alone, and
      // "Workout" also matches "workout".
      const holds = (desk: Page, fields: Record<string, string>) =>
        expect
          .poll(async () => JSON.stringify(await read(apiOf(desk))), { message: `${name}: ${JSON.stringify(fields)}` })
          .toMatch(new RegExp(Object.values(fields).join(".*"), "i"));

      // Both forms are open before either desk types, so both start from the same stored record.
      // Opening the second after the first save would show it the new values and leave nothing to
      // merge.
      for (const desk of desks) {
        await openScreen(desk, path);
        await way?.(desk);
      }
      for (const [index, desk] of desks.entries()) await change(formOf(desk), typed[index] ?? {});
      await press(formOf(page), save);
      // The other desk has received the change, and its open form keeps what was typed.
      await holds(second, typed[0]);
      // This form was opened before the other desk saved, so a plain overwrite would put back the
      // old value of that desk's field.
      await press(formOf(second), save);
      // Both sets are looked for: the second must have been stored, and the first must have
      // survived the second save.
      for (const fields of typed) await holds(page, fields);
    });
  }

  await test.step("a payment that is deleted meanwhile", async () => {
    await openScreen(second, "/voucher/payment_in");
    await forms.payment?.way?.(second);
    await fill(second.getByRole("main"), { "Payment Amount": "700" });
    // By now this is the only payment, and the one that the second desk has open.
    const [stored] = await dataOf(api.getPayment({}));
    await dataOf(api.deletePayment(Number(stored?.id)));
    // The second desk must have lost the payment before it saves, or the save could outrun the
    // deletion.
    await expect.poll(() => dataOf(apiOf(second).getPayment({}))).toEqual([]);
    await press(second.getByRole("main"), "Save");
    await expect(second.getByText("This record has been deleted meanwhile.")).toBeVisible();
  });
});
