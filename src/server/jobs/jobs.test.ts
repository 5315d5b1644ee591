/*
 * Drives the job routes through a running test server and checks the answers, the stored jobs and
 * the records a terminal would pull. Each test opens its own workshop, a new business with two
 * customers, a supplier, two services and one stocked part, so no test depends on another.
 * Requests that should work mostly go through call or the job helpers, while statusOf and request
 * are used where a refusal is expected and its status matters.
 */
import { expect, test } from "vitest";
import type { LightJob, LightServiceInvoice, ServiceNote, ServicePhoto } from "#shared/records/index.ts";
import { addBlock, courtFields } from "#testing/bookings.ts";
import { jobRequests } from "#testing/jobs.ts";
import type { TestClient } from "#testing/server.ts";
import { pulled } from "#testing/server.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";

/**
 * The tests choose these ids and send them along when creating the records, so they can name a
 * record without reading an answer first.
 */
const [ASHA, DEV, SUPPLIER, REPAIR, CLEANING, BELT] = [11, 12, 13, 21, 22, 23];

async function openWorkshop() {
  const server = await startBusiness();
  const { owner } = server;
  // Only Asha has an address. Its state is what the first test expects as the invoice's place of
  // supply.
  const party_addresses = [{ id: 1, address: "4 Hill Road", state: 27 }];
  await owner.call("POST parties", { id: ASHA, name: "Asha", type: "customer", party_addresses });
  await owner.call("POST parties", { id: DEV, name: "Dev", type: "customer" });
  await owner.call("POST parties", { id: SUPPLIER, name: "Depot", type: "supplier" });
  // Posting an id again replaces the product, which is how a test changes a price later. The cost
  // stays at 7 throughout.
  const product = (id: number, type: string, sale_price: number) =>
    owner.call("POST catalog/products", {
      id,
      name: `Item ${id}`,
      type,
      sale_price,
      cost_price: 7,
      tax_code: "GST_18",
    });
  // With 18% tax this comes to 118.118, so 118.12 on the invoice. The odd price matters: a total
  // rounded to whole units would show at once.
  await product(REPAIR, "service", 100.1);
  await product(CLEANING, "service", 50);
  await product(BELT, "goods", 10);

  const jobs = jobRequests(owner);
  const order = (fields = {}) => jobs.create({ party_id: ASHA, product_id: REPAIR, ...fields });
  // Gives a refusal back as a number, so it can be compared instead of caught.
  const statusOf = async (address: string, body?: unknown) => (await owner.request(address, body)).status;
  // Reads the stock as a terminal would pull it, not from an answer of the job routes.
  const beltStock = async () => (await pulled({ owner }, "products")).find(({ id }) => id === BELT)?.inventories;
  return { server, owner, jobs, order, product, statusOf, beltStock };
}

/**
 * Name and declared type are the same whatever the content, so a difference in the outcome can
 * come only from the content.
 */
function upload(client: TestClient, jobId: number, content: string) {
  const form = new FormData();
  form.set("service_job_id", String(jobId));
  form.set("photo", new File([content], "fan.png", { type: "image/png" }));
  return client.request<{ data: ServicePhoto }>("POST service-jobs/photos", form);
}

test("ten completions at once make one invoice, at the present prices and without round-off", async () => {
  const { owner, jobs, order, product, beltStock } = await openWorkshop();
  const { id } = await order({ in_warranty: true });
  await jobs.use(id, BELT, 2);
  // The price doubles after the belts were used. An invoice at the old price would come to 141.72.
  await product(BELT, "goods", 20);
  // Using a part on a job doesn't move stock yet; the invoice does.
  expect(await beltStock()).toMatchObject([{ quantity: 0 }]);

  const answers = await Promise.all(Array.from({ length: 10 }, () => jobs.setStatus(id, "completed")));
  const invoice = await jobs.generate(id);
  // The ten answers shrink to one id in the set, and asking for the invoice outright gives that id
  // too.
  expect(new Set(answers.map(({ voucher_id }) => voucher_id))).toEqual(new Set([invoice.id]));
  expect(await jobs.setStatus(id, "delivered")).toMatchObject({ voucher_id: invoice.id });
  // One repair at 100.1 and two belts at 20 make 140.1. The tax of 18% is 25.218, stored as 25.22,
  // and the total of 165.318 is stored as 165.32, with nothing rounded off.
  expect(await pulled({ owner }, "vouchers")).toMatchObject([
    { id: invoice.id, is_service: 1, grand_total: 165.32, roundoff: 0, place_of_supply: 27, igst_total: 25.22 },
  ]);
  // The two belts left the stock once. An invoice for each of the ten requests would have left
  // -20.
  expect(await beltStock()).toMatchObject([{ quantity: -2 }]);
  const { services_notes } = await owner.call<{ services_notes: ServiceNote[] }>(`GET service-jobs/notes/${id}`);
  // Nine of the ten completions found the job completed already, and so added no note.
  expect(services_notes.map(({ note }) => note)).toEqual([
    "Status changed from Pending to Completed",
    "Status changed from Completed to Delivered",
  ]);

  const list = async (query: string) =>
    (await owner.call<{ vouchers: LightServiceInvoice[] }>(`GET service-jobs/all-invoices?${query}`)).vouchers;
  expect(await list("")).toMatchObject([{ service_job_id: id, status: "unpaid", party: { name: "Asha" } }]);
  expect(await list("light=1&costs=1")).toMatchObject([{ items: [{ quantity: 1 }, { quantity: 2, cost_price: 7 }] }]);
  expect(await list("ids_only=1")).toEqual([{ id: invoice.id }]);
  // The invoice was made just now, so a period that is long over must not contain it.
  expect(await list("light=1&start_date=2020-01-01&end_date=2020-12-31")).toEqual([]);
});

// Each row gives a status, whether the job has an invoice, and the actions that must answer 200.
// The actions a row leaves out must answer 409.
test.each([
  ["pending", false, "edit party add status delete"],
  ["in_progress", false, "edit party add change invoice status delete"],
  ["in_progress", true, "edit invoice status"],
  ["completed", true, "edit invoice status"],
  ["completed", false, "edit party invoice status"],
  ["delivered", true, "invoice"],
])("a job that is %s (invoiced: %s) allows: %s", async (status, isInvoiced, allowed) => {
  const { owner, jobs, order, statusOf } = await openWorkshop();
  const part = { product_id: BELT, quantity: 3, type: "part" };
  const attempts: Record<string, (id: number) => Promise<number>> = {
    // Sends the customer and service the job has already, so this counts as a plain edit. The next
    // attempt really changes the customer, which an invoiced job refuses.
    edit: (id) => statusOf(`PUT service-jobs/${id}`, { party_id: ASHA, product_id: REPAIR, in_warranty: true }),
    party: (id) => statusOf(`PUT service-jobs/${id}`, { party_id: DEV }),
    add: (id) => statusOf("POST service-jobs/consumables", { service_job_id: id, ...part }),
    // lastPart is declared further down, which works because this function runs only after the
    // loop has set it.
    change: () => statusOf(`PUT service-jobs/consumables/${lastPart}`, part),
    invoice: (id) => statusOf(`POST service-jobs/generate-invoice/${id}`),
    status: (id) => statusOf("POST service-jobs/status", { id, status: "pending" }),
    delete: (id) => statusOf(`DELETE service-jobs/${id}`),
  };
  let lastPart = 0;
  for (const [name, attempt] of Object.entries(attempts)) {
    // Each attempt gets a new job, since one that succeeds would change the state the next is
    // meant to meet.
    const { id } = await order();
    lastPart = (await jobs.use(id, BELT, 1)).id;
    const { voucher_id } = await jobs.setStatus(id, status);
    // Completing or delivering makes an invoice by itself, and generate then just answers it. To
    // get a completed job without one, the invoice has to be deleted again.
    if (isInvoiced) await jobs.generate(id);
    else if (voucher_id) await owner.call(`DELETE service-jobs/invoice/${voucher_id}`);
    // The name is part of the comparison so that a failure shows which action went wrong.
    expect([name, await attempt(id)]).toEqual([name, allowed.split(" ").includes(name) ? 200 : 409]);
  }
});

test("an edit changes only the form's fields, and unknown or unfit references are refused", async () => {
  const { server, owner, jobs, order, statusOf } = await openWorkshop();
  // Owns another business, so this user exists but can't be assigned to a job here.
  const stranger = (await server.createBusiness({}, "9111111111")).owner;
  // A product that came into being with a booking slot. It must be refused both as the service of
  // a job and as a part used on one.
  const slotProduct = Number((await addBlock(owner, courtFields, 1)).block_slots[0]?.product.id);
  // Half past midnight, so that a shift between time zones could move the order to the day before.
  const job = await order({ assigned_to: owner.user.id, ordered_date: "2026-01-06 00:30:00" });
  const edit = (fields: object) => statusOf(`PUT service-jobs/${job.id}`, fields);

  // Only product_id is a field of the form. The other three must be dropped without the request
  // being refused.
  await edit({ status: "delivered", reference_number: "X", voucher_id: 5, product_id: CLEANING });
  const edited = { ...job, product_id: CLEANING, product: { name: `Item ${CLEANING}` } };
  const faults = [
    ...[99, 1, SUPPLIER].map((party_id) => ({ party_id })),
    ...[99, BELT, slotProduct].map((product_id) => ({ product_id })),
    { assigned_to: stranger.user.id },
    { ordered_date: "2026-02-30 10:00:00" },
    { custom_attributes: "{" },
  ];
  for (const fault of faults) {
    // The fault is spread last and replaces the good value, so it is the one thing wrong with the
    // new job. The same fault is then tried as an edit.
    const create = await statusOf("POST service-jobs", { party_id: ASHA, product_id: REPAIR, ...fault });
    expect([fault, create, await edit(fault)]).toEqual([fault, 422, 422]);
  }
  // Tested on creation alone, because an edit doesn't compare the order date with today.
  await expect(order({ ordered_date: "2099-01-01 10:00:00" })).rejects.toThrow("422");
  await expect(jobs.use(job.id, BELT, 0)).rejects.toThrow("422");
  for (const unfit of [CLEANING, slotProduct]) await expect(jobs.use(job.id, unfit, 1)).rejects.toThrow("422");

  const ordered = async (day: string) =>
    (await owner.call<{ services: LightJob[] }>(`GET service-jobs?start_date=${day}&end_date=${day}`)).services;
  // The job is found on the 6th and not on the 5th. Comparing the whole record also shows that
  // none of the refused edits left a change behind.
  expect([await ordered("2026-01-05"), await ordered("2026-01-06")]).toEqual([[], [edited]]);
});

test("another business reaches nothing by these ids", async () => {
  const { server, jobs, order } = await openWorkshop();
  const { id } = await order();
  // Completing the job gives it an invoice and a note, so the stranger's requests below have
  // something real to aim at.
  const job = await jobs.setStatus(id, "completed");
  const stranger = (await server.createBusiness({}, "9111111111")).owner;
  const answers = [
    await stranger.request("POST service-jobs", { party_id: ASHA, product_id: REPAIR }),
    await stranger.request("POST service-jobs/status", { id, status: "delivered" }),
    await stranger.request("POST service-jobs/notes", { service_job_id: id, note: "Hello" }),
    await stranger.request("PUT service-jobs/notes/1", { note: "Hello" }),
    await stranger.request(`DELETE service-jobs/invoice/${job.voucher_id}`),
    await jobRequests(stranger).pay(job.voucher_id, 1),
    await upload(stranger, id, "GIF89a"),
  ];
  // The first is a 422 because the customer named in the body isn't found in the stranger's
  // business. The others name a record that must itself be found, hence 404.
  expect(answers.map(({ status }) => status)).toEqual([422, 404, 404, 404, 404, 404, 404]);
  // The owner's job reads the same as before, and no payment was stored.
  expect([await jobs.read(id), await pulled(server, "payments")]).toEqual([job, []]);
});

test("payments stop at the balance, a terminal's count too, and they keep the invoice", async () => {
  const { owner, jobs, order, statusOf } = await openWorkshop();
  const { id, voucher_id } = await jobs.setStatus((await order()).id, "completed");
  // Stands for a payment entered at a terminal, which covers 100 of the 118.12 and leaves 18.12 to
  // pay.
  const allocation = { id: 32, voucher_id, payment_id: 31, amount: 100 };
  await owner.call("POST payment", {
    id: 31,
    type: "payment_in",
    party_id: ASHA,
    amount: 100,
    voucher_payment: [allocation],
  });

  // 18.13 is just 0.01 above the balance. Zero and negative amounts are refused as well.
  for (const amount of [18.13, 0, -1]) expect((await jobs.pay(voucher_id, amount)).status).toBe(422);
  // The fields after mode are not the page's to decide. The payment stored below must still have
  // the invoice's customer, the incoming type and the real user.
  const forged = { voucher_id, amount: 18.12, mode: "upi", id: 5, party_id: DEV, type: "payment_out", created_by: 9 };
  for (const payment_date of ["2001-01-01", "2099-01-01"]) {
    expect(await statusOf("POST service-jobs/payment", { ...forged, payment_date })).toBe(422);
  }
  // The same body without a date is accepted, so the two refusals above were due to the date
  // alone.
  await owner.call("POST service-jobs/payment", forged);
  expect(await pulled({ owner }, "payments")).toMatchObject([
    { id: 31 },
    { type: "payment_in", party_id: ASHA, amount: 18.12, created_by: owner.user.id },
  ]);
  // 100 from the terminal and 18.12 from the job page make up the full total.
  expect((await jobs.read(id))?.voucher).toEqual({ grand_total: 118.12, paid_amount: 118.12 });
  expect(await statusOf(`DELETE service-jobs/invoice/${voucher_id}`)).toBe(409);

  // An ordinary sales invoice belongs to no job, so the job routes must act as if it weren't
  // there.
  await owner.call("POST voucher", { id: 41, type: "sales_invoice", party_id: ASHA, grand_total: 5 });
  expect([(await jobs.pay(41, 1)).status, await statusOf("DELETE service-jobs/invoice/41")]).toEqual([404, 404]);
});

test("a deleted invoice returns its stock, and comes back only while it is still true of its job", async () => {
  const { owner, jobs, order, statusOf, beltStock } = await openWorkshop();
  const { id } = await order();
  await jobs.use(id, BELT, 2);
  // In this status an invoice can be made and, once it is deleted, the parts and the customer can
  // still be changed.
  await jobs.setStatus(id, "in_progress");
  // Answers the address that would restore the invoice, so a test can change the job first and try
  // it afterwards.
  async function deleteInvoice(): Promise<string> {
    const invoice = await jobs.generate(id);
    await owner.call(`DELETE service-jobs/invoice/${invoice.id}`);
    return `POST restore/vouchers/${invoice.id}`;
  }

  const restoreFirst = await deleteInvoice();
  // Deleting puts the two belts back and frees the job for another invoice. Restoring then takes
  // the belts out again and links the same job.
  expect([await beltStock(), await jobs.read(id)]).toMatchObject([[{ quantity: 0 }], { voucher_id: null }]);
  await owner.call(restoreFirst);
  expect([await beltStock(), await jobs.read(id)]).toMatchObject([[{ quantity: -2 }], { voucher: { paid_amount: 0 } }]);

  // Four ways in which a deleted invoice stops being true: the job has a newer one, used another
  // part, changed its customer, or is gone. Deleting the job has to come last, as the other steps
  // need it.
  const outdating = [
    () => jobs.generate(id),
    () => jobs.use(id, BELT, 1),
    () => owner.call(`PUT service-jobs/${id}`, { party_id: DEV }),
    () => owner.call(`DELETE service-jobs/${id}`),
  ];
  for (const change of outdating) {
    // Begins by asking for an invoice, which answers the one left by the step before or makes a
    // new one from the job as it now stands.
    const restore = await deleteInvoice();
    await change();
    expect(await statusOf(restore)).toBe(409);
  }
  // None of the refused restores took parts out of the stock.
  expect(await beltStock()).toMatchObject([{ quantity: 0 }]);
});

test("no push changes, deletes or brings back a job's invoice", async () => {
  const { owner, jobs, order } = await openWorkshop();
  const { id, voucher_id } = await jobs.setStatus((await order()).id, "completed");
  // A copy of the real invoice with a false total, dated far ahead so that it looks newer than the
  // server's own.
  const forged = { ...(await pulled({ owner }, "vouchers"))[0], grand_total: 1, updated_at: "2030-01-01T00:00:00Z" };
  await owner.call("POST voucher", forged);
  // Uses request because the answer itself isn't the point; the next line checks that the invoice
  // is still there.
  await owner.request(`DELETE voucher/${voucher_id}`);
  expect((await jobs.read(id))?.voucher).toEqual({ grand_total: 118.12, paid_amount: 0 });

  await owner.call(`DELETE service-jobs/invoice/${voucher_id}`);
  // The page then deletes its own copy, which is no fault.
  expect(JSON.stringify(await owner.call(`DELETE voucher/${voucher_id}`))).toContain('"status":"synced"');
  const replacement = await jobs.generate(id);
  // Pushes the deleted invoice once more, now that the job has a new one. Only the new one may be
  // pulled afterwards.
  await owner.call("POST voucher", { ...forged, grand_total: 2 });
  expect(await pulled({ owner }, "vouchers")).toMatchObject([{ id: replacement.id }]);
});

test("the recycle bin keeps what a job needs for its invoice", async () => {
  const { owner, jobs, order, statusOf } = await openWorkshop();
  const { id } = await order();
  await jobs.use(id, BELT, 1);
  // Deletes a record into the recycle bin, which has to work, and answers the status of deleting
  // it for good.
  async function purge(bin: string, kind: string, recordId: number) {
    await owner.call(`DELETE ${bin}${kind}/${recordId}`);
    return statusOf(`DELETE ${bin}permanent-delete/${kind}/${recordId}`);
  }
  // The open job still needs its customer and the belt for an invoice to come, so neither may be
  // deleted for good.
  expect([await purge("", "parties", ASHA), await purge("catalog/", "products", BELT)]).toEqual([409, 409]);

  await jobs.setStatus(id, "completed");
  // With the invoice made, the job no longer holds on to the service it was ordered for.
  expect(await purge("catalog/", "products", REPAIR)).toBe(200);
});

test("a photo is judged by its content, served with its type, and its file goes with it or its job", async () => {
  const { owner, order } = await openWorkshop();
  const { id } = await order();
  // The upload claims to be a PNG image but holds markup, and is refused for what it holds.
  expect((await upload(owner, id, "<script>alert(1)</script>")).status).toBe(422);
  // A GIF signature is enough to be accepted, although the name and the declared type say PNG.
  const [first, second] = [
    (await upload(owner, id, "GIF89a")).body.data,
    (await upload(owner, id, "GIF87a")).body.data,
  ];
  expect(await owner.call(`GET service-jobs/photos/${id}`)).toEqual({ services_photos: [first, second] });
  const typeOf = async (photo: ServicePhoto) => (await fetch(photo.file_path)).headers.get("Content-Type");

  await owner.call(`DELETE service-jobs/photos/${first.id}`);
  // The deleted photo's address now answers JSON instead of an image. The other is served as a
  // GIF, the type of its content, not the type it was sent with.
  expect([await typeOf(first), await typeOf(second)]).toEqual(["application/json", "image/gif"]);
  await owner.call(`DELETE service-jobs/${id}`);
  // Deleting the job must take the file of its remaining photo along.
  expect((await fetch(second.file_path)).status).toBe(404);
});

test("invoiced jobs that name sample data go with it, and open ones only with their customer", async () => {
  const { owner, jobs, order } = await openWorkshop();
  await owner.call("POST parties", { id: 51, name: "Sample", type: "customer", is_sample_data: 1 });
  for (const id of [52, 53]) {
    await owner.call("POST catalog/products", { id, name: "Sample", type: "goods", is_sample_data: 1 });
  }
  // One job with no sample data, one for a sample customer and one that uses a sample part. All
  // three are invoiced and paid in part below.
  const [real, ofParty, ofPart] = [await order(), await order({ party_id: 51 }), await order()];
  await jobs.use(ofPart.id, 52, 1);
  for (const { id } of [real, ofParty, ofPart]) await jobs.pay((await jobs.setStatus(id, "completed")).voucher_id, 1);
  const open = await order();
  // Two jobs without an invoice, both using sample part 53. They differ in the customer, who is a
  // sample only in the second.
  for (const { id } of [open, await order({ party_id: 51 })]) await jobs.use(id, 53, 1);

  await owner.call("DELETE sample-data/delete");
  // The open job of a real customer stays although its part is a sample. The invoiced jobs that
  // touch sample data are gone, and so is the open one of the sample customer.
  expect(await owner.call("GET service-jobs")).toMatchObject({ services: [{ id: open.id }, { id: real.id }] });
  // What remains is the one invoice and the one payment of the real job.
  expect([(await pulled({ owner }, "vouchers")).length, (await pulled({ owner }, "payments")).length]).toEqual([1, 1]);
  // Part 53 is sample data too, but the remaining open job still uses it.
  expect((await pulled({ owner }, "products")).map(({ id }) => id)).toContain(53);
});

test("a server put back from a backup links a returned invoice to its own job, and to no other", async () => {
  const { server, owner, jobs, order } = await openWorkshop();
  const terminal = await connectTerminal(server);
  const kept = await order();
  // The backup knows the first job, but neither its invoice nor the second job. The terminal
  // receives both invoices before the server is put back.
  const restore = server.backUp();
  const { voucher_id } = await jobs.setStatus(kept.id, "completed");
  const lost = await jobs.setStatus((await order()).id, "completed");
  await terminal.reconcile();

  await restore();
  // The server hands out the lost job's id a second time, so an id alone can't tell whose invoice
  // comes back.
  expect((await order()).id).toBe(lost.id);
  await terminal.reconcile();
  // The first job gets its invoice back. The new job that shares the lost one's id must not get
  // the other invoice.
  expect([await jobs.read(kept.id), await jobs.read(lost.id)]).toMatchObject([{ voucher_id }, { voucher_id: null }]);
  // The invoice whose job was lost still counts as a job invoice and can be paid.
  expect((await jobs.pay(lost.voucher_id, 1)).status).toBe(200);

  // Made up, in place of the one that is to come.
  const { id: jobId, created_at } = await order();
  // The mark joins the job's id and its creation time, and the time is what tells apart two jobs
  // that had the same id.
  const metadata = { service_job: `${jobId}@${created_at}` };
  await owner.call("POST voucher", { id: 1, type: "sales_invoice", is_service: 1, grand_total: 1, metadata });
  // Naming a job in a pushed voucher is not enough to become its invoice, even when the id and the
  // time are right.
  expect(await jobs.read(jobId)).toMatchObject({ voucher_id: null });
});
