/*
 * Follows repair jobs from creation to invoice, through the screens of one or two terminals and
 * the server. The first test is one long story in which the stages build on each other: edits,
 * notes, photos and parts, then completion, which bills the job, then delivery and payment. The
 * second makes its job by requests to the server and looks at the invoice from outside: listed
 * early, deleted, billed again. Both start from the same stocked workshop and compare payments and
 * stock through booksOf, which reads one terminal's vouchers and products.
 */
import type { Page } from "@playwright/test";
import { addDays, formatDate, today } from "#shared/time/dates.ts";
import { productForm } from "#testing/books.ts";
import { jobRequests } from "#testing/jobs.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { button, choose, pickByKeys, pickIn, press } from "./pages/controls.ts";
import { JobsPage } from "./pages/jobs.ts";
import { PaymentPages } from "./pages/parties.ts";
import { ReportPage } from "./pages/reports.ts";
import { VoucherList, VoucherView } from "./pages/vouchers.ts";
import { allPushed, apiOf, atOnce, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { addCustomer } from "./support/records.ts";

/** A customer, a repair at 500, a belt at 100 of which ten are in stock, and labour at 200; all with 18 % GST. */
async function stockWorkshop(page: Page) {
  const api = apiOf(page);
  async function product(name: string, type: "goods" | "service", sale_price: number) {
    // Stock is taken out of the form so that goods alone get it back; a service is created without
    // it.
    const { stock, ...form } = productForm(name, 10);
    const products = { ...form, type, sale_price, unit: "PCS", tax_code: "GST_18", is_tax_included: 0 as const };
    return (await dataOf(api.createProduct({ products: type === "goods" ? { ...products, stock } : products }))).id;
  }
  const party = await addCustomer(api, "Anil Kumar", "9840011111");
  const ids = {
    party_id: party.id,
    product_id: await product("Mixer repair", "service", 500),
    belt: await product("Drive belt", "goods", 100),
  };
  await product("Rewinding", "service", 200);
  // The ids are used next on the server and on a second terminal, so the records have to get there
  // first.
  await allPushed(page);
  return ids;
}

async function booksOf(page: Page, productId: number) {
  const api = apiOf(page);
  const { data: vouchers } = await dataOf(api.getSalesOrder({}));
  const { data: products } = await dataOf(api.getProducts({}));
  // One inner list stands for one voucher, so [[180]] means a single invoice with a single
  // payment. The amounts are sorted as numbers, since a plain sort compares text and would put
  // 1000 before 180. The stock is undefined while the product is unknown, which lets a poll go on
  // instead of throwing.
  return {
    payments: vouchers.map((voucher) => voucher.payments.map(({ amount }) => amount).sort((a, b) => a - b)),
    stock: products.find(({ id }) => id === productId)?.inventories[0]?.quantity,
  };
}

test("a job goes from pending to delivered, and its one invoice is paid on the server and on the terminal", async ({
  page,
  server,
  business,
  openTerminal,
}) => {
  const [jobs, list, view] = [new JobsPage(page), new VoucherList(page), new VoucherView(page)];
  const { form, details } = jobs;
  const serial = { name: "Serial", type: "text", resource: "service_job", is_active: 1 };
  await business.owner.call("POST custom-attribute/create", serial);
  const { belt } = await stockWorkshop(page);
  await page.reload();
  const other = (await openTerminal()).page;
  await enterBusiness(other, server);

  await jobs.open();
  await press(page, "Create Service Job");
  await press(form, "Save");
  await expect(form.getByText(/^(Party|Product) is required$/)).toHaveCount(2);
  // Two days back, so that the report's Today period leaves the job out further down.
  const ordered = addDays(today(), -2);
  await form.getByLabel("Ordered Date").fill(ordered);
  await pickIn(form.getByLabel("Select Party"), "Anil Kumar");
  // What is typed after a click on the wrong name replaces it.
  await pickIn(form.getByLabel("Select Product"), "Rewinding");
  await form.getByLabel("Select Product").click();
  await pickByKeys(page, "Mixer repair");
  await pickIn(form.getByLabel("Select Staff"), "Meena Raman");
  await form.getByLabel("Serial").fill("MX-204");
  await press(form, "Save");
  await expect(jobs.rows).toContainText([`Anil KumarMixer repairJOB/0001Pending${formatDate(ordered, "DD/MM/YYYY")}`]);

  const listed = await jobs.rows.innerText();
  const desks = [jobs, new JobsPage(other)] as const;
  await desks[1].open();
  // Both forms are open before either is saved, so each holds the old value of what the other
  // changes. The first saves the warranty, the second the serial number. Had the second sent its
  // whole form, it would have set the warranty back; the details must show both Yes and MX-205.
  for (const desk of desks) {
    await desk.rows.click();
    await press(desk.details, "Edit");
  }
  await desks[1].form.getByLabel("Serial").fill("MX-205");
  await form.getByRole("switch").check();
  for (const desk of desks) {
    await press(desk.form, "Save");
    await expect(desk.form).toBeHidden();
  }
  await jobs.rows.click();
  await expect(details.getByRole("tabpanel")).toContainText(
    /9840011111.*Meena RamanWarrantyYes.*Not delivered yet.*MX-205/,
  );
  expect(await jobs.rows.innerText()).toBe(listed);
  await press(details, "Generate Invoice");
  await expect(page.getByText("Cannot generate invoice for pending jobs")).toBeVisible();

  await jobs.openTab("Notes");
  await details.getByLabel("Enter your note").fill("Motor hums");
  // One request fails and the second press of Send goes through without typing again, so the text
  // has to stay in the field. The list of one pattern also proves that the failed attempt left no
  // second note.
  await page.route("**/service-jobs/notes", (route) => route.abort(), { times: 1 });
  await press(details, "Send");
  await expect(page.getByText("Error adding note")).toBeVisible();
  await press(details, "Send");
  await expect(details.getByRole("article")).toHaveText([/Motor hums/]);
  await jobs.chooseStatus("In Progress");
  await expect(details.getByRole("article")).toHaveText([/from Pending to In Progress/, /Motor hums/]);

  await jobs.openTab("Photos");
  const choosePhoto = (buffer: Buffer) =>
    details.locator("input[type=file]").setInputFiles({ name: "mixer.png", mimeType: "image/png", buffer });
  // Name and type claim a PNG, but the bytes are text, so the refusal has to come from the
  // content.
  await choosePhoto(Buffer.from("<script>alert(1)</script>"));
  await expect(page.getByText("Only image files")).toBeVisible();
  await choosePhoto(await page.screenshot());
  // Leaving the tab before the upload shows that the chosen photo is kept meanwhile.
  await jobs.openTab("Notes");
  await jobs.openTab("Photos");
  await press(details, "Upload");
  await expect(details.getByRole("img", { name: "Photo 1" })).toHaveJSProperty("naturalWidth", 1280);

  await jobs.openTab("Consumables");
  await jobs.addConsumable("Drive belt", "Part", 2);
  await desks[1].rows.click();
  await desks[1].openTab("Consumables");
  await desks[1].addConsumable("Rewinding", "Labour", 1);
  await jobs.openTab("Notes");
  await jobs.openTab("Consumables");
  const consumables = details.getByRole("table", { name: "Consumables" });
  await expect(consumables.locator("tbody tr")).toHaveText([/Part2/, /Labour1/]);
  await button(consumables, "Edit").first().click();
  await consumables.getByLabel("Qty").fill("0");
  await press(consumables, "Save");
  await expect(consumables).toContainText("Quantity must be at least 1");
  await consumables.getByLabel("Qty").fill("1+2");
  await press(consumables, "Save");
  await expect(consumables).toContainText("Please enter a valid no");
  await consumables.getByLabel("Qty").fill("3");
  // The first row is still being edited, so this presses the button of the other row, and the page
  // asks before dropping the typed 3.
  await press(consumables, "Edit");
  await press(page, "Continue editing");
  await press(consumables, "Save");
  await expect(consumables.locator("tbody tr")).toHaveText(["Drive beltPart3", "RewindingLabour1"]);

  await jobs.chooseStatus("Completed");
  await expect(page.getByRole("dialog", { name: "Generate Invoice", exact: true })).toContainText(
    /This job is under warranty.*take fitted parts out by a stock adjustment/,
  );
  await press(page, "Yes");
  // Repair 500, three belts at 100 and labour 200 make 1,000, and 18 % GST brings it to 1,180.
  await expect(jobs.figure("Invoice Amount")).toContainText("₹ 1,180Unpaid");
  await expect(consumables.getByRole("button")).toHaveCount(0);
  await jobs.chooseStatus("Delivered");
  await press(page, "Confirm Delivery");
  await expect(jobs.figure("Status")).toHaveText("StatusDelivered");
  await expect(button(details, "Edit")).toBeDisabled();

  await press(details, "View Invoice");
  await expect(view.sheet).toContainText(/Mixer repair.*Drive belt.*Rewinding/s);
  await expect(view.button("Edit")).toHaveCount(0);
  await view.button("Payments").click();
  await view.addPayment(180);
  await expect(view.payments.getByRole("group", { name: "Balance Amount" })).toContainText("₹ 1,000.00");
  await page.keyboard.press("Escape");
  // Read on the other terminal: the three belts have left the ten in stock, and the 180 leaves
  // 1,000 of the invoice open.
  await expect.poll(() => booksOf(other, belt), atOnce).toEqual({ payments: [[180]], stock: 7 });

  const payments = new PaymentPages(page);
  await payments.start("payment_in", "Anil Kumar", "1000");
  await payments.invoice("").check();
  await press(page, "Save");
  await expect(payments.rows).toHaveCount(2);
  // Still one inner list: the payment entered from the party's side joined the same invoice, and
  // the stock did not move again.
  await expect.poll(() => booksOf(other, belt), atOnce).toEqual({ payments: [[180, 1000]], stock: 7 });

  await jobs.open();
  await jobs.rows.click();
  await expect(jobs.figure("Invoice Amount")).toContainText("₹ 1,180Paid");
  const paidOff = [/₹ 1,180.00₹ 1,180.00Paid/];
  await openScreen(page, "/serviceManagement/serviceinvoice");
  await expect(page.locator("tbody tr")).toHaveText(paidOff);
  await list.open("sales_invoice");
  await expect(list.rows).toHaveText(paidOff);

  const report = new ReportPage(page);
  await openScreen(page, "/reports/jobOrderReport");
  await choose(page, "Period", "Today");
  await expect(page.getByText("No Job Order Report found.")).toBeVisible();
  await choose(page, "Period", "All Time");
  await expect(report.rows).toHaveText([/JOB\/0001Delivered.*₹ 1,180.00Paid/]);
  // An array in a template literal becomes comma-separated text, so the three dates fill three
  // columns of the file.
  const days = [ordered, addDays(today(), 7), today()].map((day) => formatDate(day, "DD/MM/YYYY"));
  expect((await report.download()).text).toContain(`Anil Kumar,Mixer repair,JOB/0001,delivered,${days},1180,Paid`);
});

test("an invoice that has not arrived yet is listed, and deleting it returns the stock and frees the job", async ({
  page,
  business,
}) => {
  const [jobs, list, view] = [new JobsPage(page), new VoucherList(page), new VoucherView(page)];
  const { belt, ...job } = await stockWorkshop(page);
  const requests = jobRequests(business.owner);
  const { id } = await requests.create(job);
  await requests.use(id, belt, 2);
  await requests.setStatus(id, "delivered");
  await expect.poll(() => booksOf(page, belt)).toEqual({ payments: [[]], stock: 8 });

  // The pull takes a moment that no test can catch, so the server's list is given one invoice more.
  await page.route("**/service-jobs/all-invoices?*", async (route) => {
    // The copy carries an id that the terminal does not have, as an invoice would before its pull.
    const response = await route.fetch();
    const { vouchers } = await response.json();
    await route.fulfill({ response, json: { vouchers: [...vouchers, { ...vouchers[0], id: "77" }] } });
  });
  await list.open("sales_invoice");
  await expect(list.rows).toHaveCount(2);
  // Repair 500 and two belts at 100 make 826 with GST, counted twice.
  await expect(list.figure("Total")).toContainText("₹ 1,652");
  await openScreen(page, "/serviceManagement/serviceinvoice");
  await page.locator("tbody tr").nth(1).click();
  await expect(page.getByText("Invoice not found.")).toBeVisible();
  // Left in place, the route would go on adding its entry, and the list could not become empty
  // after the deletion.
  await page.unrouteAll();

  await page.locator("tbody tr").first().click();
  await view.delete();
  await expect(page.getByText("Create your First Transaction")).toBeVisible();
  await expect.poll(() => booksOf(page, belt)).toEqual({ payments: [], stock: 10 });

  const party = { id: job.party_id, name: "Anil Kumar" };
  const items = [orderLine({ product_name: "Mixer repair", product_id: job.product_id, type: "service" })];
  // An invoice written by hand for the same party and product, which the dialog must name before
  // the job is billed a second time.
  await dataOf(apiOf(page).saveSalesOrder({ saleOrder: saleOrder({ voucher_number: "HAND/1", party, items }) }));
  await jobs.open();
  await jobs.rows.click();
  await press(jobs.details, "Generate Invoice");
  await expect(page.getByRole("dialog", { name: "Generate Invoice", exact: true })).toContainText("came in: HAND/1");
  await press(page, "Yes");
  await expect(button(jobs.details, "View Invoice")).toBeVisible();
  // Two unpaid vouchers now, and 8 in stock, since the handwritten one has no belt line.
  await expect.poll(() => booksOf(page, belt)).toEqual({ payments: [[], []], stock: 8 });
});
