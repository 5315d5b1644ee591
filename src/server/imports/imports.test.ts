/*
 * Runs whole imports against a test server and checks what they leave in the books. Small helpers
 * turn rows of text into a CSV file, send it as one kind of import and give back the batch's
 * outcome, whose failures are keyed by row number from 1. The stored records are then pulled and
 * compared, often after the same file has been sent a second time. The helpers share one server
 * variable, which is filled anew before each test. Some tests also connect a terminal, which must
 * reconcile before either side sees what the other has written.
 */
import dayjs from "dayjs";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { permissions } from "#shared/permissions.ts";
import { localDay, today } from "#shared/time/dates.ts";
import { recordsIn } from "#shared/values/json.ts";
import { dataOf } from "#testing/backend.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { expectBooksToAgree } from "#testing/identities.ts";
import { type BatchState, batchEnded, batchState, csvOf, importOnServer, uploadForm } from "#testing/imports.ts";
import type { TestServer } from "#testing/server.ts";
import { pulled } from "#testing/server.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { writePayment } from "../documents/payments.ts";
import { payloadOf, readPayloadsAgain } from "./sentAgain.ts";

/**
 * The helpers below read this variable at each call. A test that starts another business must
 * therefore assign it here; a local variable would leave the helpers talking to the old one.
 */
let server: TestServer;
beforeEach(async () => {
  server = await startBusiness();
});

/**
 * The expected lists lean on the order of this answer: a record that was changed last comes last.
 * So an untouched record moves to the front when the others are written again, and at(-1) finds
 * the latest change.
 */
const stored = (path: string) => pulled(server, `${path}?limit=1000`);
/**
 * Promise.all keeps the order of the paths, so two of these snapshots can be compared as they are.
 * A type that is not named here is not covered by the comparison of a second run.
 */
const everything = () =>
  Promise.all(
    [
      "products",
      "parties",
      "categories",
      "vouchers",
      "payments",
      "subscriptions",
      "members",
      "enquiries",
      "enquiry-notes",
    ].map(stored),
  );
const like = (text: string) => expect.stringContaining(text);

/**
 * One row of text stands for one line of the file, its cells in the order name, code, cost price,
 * sale price and tax rate. Blank cells at the end may be left out.
 */
const products = (...rows: string[]) => importOnServer(server.owner, "product", csvOf("product", rows));
/**
 * The heading is sent in capitals and with a blank after it, so each import of parties also shows
 * that headings are matched regardless of both. Only the first match is replaced, which is the one
 * in the heading line.
 */
const parties = (rows: string[], metadata = {}) =>
  importOnServer(server.owner, "party", csvOf("party", rows).replace("gstin", "GSTIN "), metadata);
/**
 * Three columns of notes follow the usual ones, and their headings are out of order on purpose.
 * Notes are expected in the order of the numbers, with none first, then 2, then 10; sorted as
 * text, 10 would come before 2.
 */
const leads = (...rows: string[]) =>
  importOnServer(server.owner, "lead", csvOf("lead", rows, "Notes10", "notes ", "notes2"));
const vouchers = (rows: string[], voucher_type = "sales_invoice") =>
  importOnServer(server.owner, "voucher", csvOf("voucher", rows), { voucher_type });

/** A second run must end the same way, and leave even the stamps as they were. */
async function twice<Outcome extends { failures: object }>(run: () => Promise<Outcome>): Promise<Outcome> {
  // Only the failures of the two runs are compared, since each run is a batch of its own. The
  // snapshot is taken between them, so the first run may change whatever it likes and the second
  // nothing.
  const first = await run();
  const before = await everything();
  expect((await run()).failures).toEqual(first.failures);
  expect(await everything()).toEqual(before);
  return first;
}

test("products are matched by code or name, keep what the file leaves blank, and fail one by one", async () => {
  await products("Cola,C1,10,20,28", "Rice,,40,50,5", "Soap,S1,8,12,18");
  const [cola, rice] = await stored("products");
  // These edits by hand give the products what the file cannot say. Cola gets a tax code with a
  // cess, and the rate of 28 in the next file must not turn it back into the plain one. Rice is
  // set to prices without tax, which the next file must leave alone.
  await server.owner.call("POST catalog/products", { ...cola, tax_code: "GST_28_CESS_12", hsn: 2202 });
  await server.owner.call("POST catalog/products", { ...rice, is_tax_included: 0 });
  await server.owner.call("POST catalog/products", { id: 77, name: "Monthly", code: "PLAN", sub_type: "plan" });

  // Row 1 finds Cola by its code in spite of blanks and case, and renames it. Row 2 has no code
  // and finds Rice by name. Row 4 repeats the code of row 3, and row 9 the product of row 8. The
  // codes N.A. and #N/A count as blank, so Ghee and Jam do not clash over theirs.
  const { status, failures } = await twice(() =>
    products(
      "Cola 2L, c1 ,11,22,28",
      "RICE,,41,51,",
      "Salt,N1,5,6,0",
      "Again,n1,1,1,0",
      "Pen,8.90123E+12,1,2,5",
      "Plan,plan,1,2,5",
      "Odd,O1,x,2,5",
      "Soap,S1,8,12,18",
      "soap,,1,1,0",
      "Tea,N.A.,1,2,0",
      "Ghee,#N/A,1,2,0",
      "Jam,#N/A,1,2,",
    ),
  );
  // Failed rows do not fail the batch as long as others went in. A file whose only row is refused
  // ends as failed, as a later test with vouchers shows.
  expect(status).toBe("completed");
  expect(failures).toEqual({
    4: "code: Row 3 of this file has this too. Give each its own.",
    5: like("code: The spreadsheet has shortened"),
    6: like("code: This code belongs to"),
    7: "cost price: Cost Price should only contain numeric values!",
    9: like("name: Row 8 of this file"),
  });
  // No product has the code R1 yet, so the row falls back to the name and gives Rice its code. The
  // voucher after it names Jam with that same code; both products exist, and the row is refused
  // rather than booked on either.
  await products("Rice,R1,41,51,");
  const { failures: mistaken } = await vouchers(["2026-05-01,1,Asha,9000000001,R1,Jam,1,10"]);
  expect(mistaken).toEqual({ 1: like("code: R1 is the code of Rice already") });
  // toMatchObject lets a record have further fields but a list no further entries, so this also
  // proves that no refused row made a product. Soap comes first because its row said nothing new
  // and it was not written again.
  expect(await stored("products")).toMatchObject([
    { name: "Soap", sale_price: 12, is_tax_included: 1, is_tax_included_for_purchase: 1 },
    { code: "PLAN" },
    { name: "Cola 2L", code: "C1", sale_price: 22, tax_code: "GST_28_CESS_12", hsn: 2202 },
    { name: "Salt", tax_code: "GST_NONE", created_by: server.owner.user.id },
    { name: "Tea", code: "", is_tax_included: 0, is_tax_included_for_purchase: 0 },
    { name: "Ghee", code: "" },
    { name: "Jam", code: "", is_tax_included: 0, is_tax_included_for_purchase: 0 },
    { name: "Rice", code: "R1", cost_price: 41, tax_code: "GST_5", is_tax_included: 0 },
  ]);
});

test("a list from another keyboard finds the same records", async () => {
  // The two files differ in ways the eye does not see: a letter as one character or two, a zero
  // width joiner, Devanagari or Latin digits, one blank or two. Prices and codes become Latin
  // digits, so ८९ is stored as 89. The second file leaves that code blank, and it stays.
  await products("साड़ी १ मी,,10,20,5", "प्\u200dयाज,८९,1,2,0");
  await products("सा\u095cी  1 मी,,१०,३०,5", "प्याज,,1,3,0");
  // Normalizing splits U+095C into a letter and a dot below, since Unicode never joins this pair
  // again. The name is stored in that form, but keeps the digits and the double blank of the
  // latest file.
  expect(await stored("products")).toMatchObject([
    { name: "सा\u095cी  1 मी".normalize(), cost_price: 10, sale_price: 30 },
    { name: "प्याज", code: "89", sale_price: 3 },
  ]);
  // The second category has a joiner inside the word. Both rows must end up in one category, or a
  // list typed on two keyboards would split it.
  await parties(["मीरा,९८४००००००१,,किराना,", "Asha,9840000002,,किरा\u200dना,"]);
  expect(await stored("parties")).toMatchObject([{ phone_number: "9840000001" }, { phone_number: "9840000002" }]);
  expect(await stored("categories")).toHaveLength(1);
});

test("a barcode that a spreadsheet shows as a number, and a phone number as people write it, find the same records", async () => {
  await products("Soap,8901234567890,10,20,5");
  await products("Soap,8901234567890.00,10,30,5");
  await parties(["Asha,9840000001"]);
  // Rows 1 and 2 both come down to 9840000001, once the country code, the leading zero and the
  // decimals are gone. Row 1 renames the party and row 2 is refused as its double, so the name
  // stays Asha R. Row 3 has nine digits and brings no party.
  await parties(["Asha R,+91 98400 00001", "Asha Rao,09840000001.0", "Bala,98400 0000"]);
  expect(await stored("products")).toMatchObject([{ code: "8901234567890", sale_price: 30 }]);
  expect(await stored("parties")).toMatchObject([{ name: "Asha R", phone_number: "9840000001" }]);
});

test("no row changes the wrong one of two products with its code, or last month's bill, or comes in again without its leading zeros", async () => {
  const { owner } = server;
  // Two products with one code are made directly, not by a file. A row with D1 can then be settled
  // only by its name: Dal and Urad find theirs, while Lentils fits neither and is refused.
  for (const [id, name] of ["Dal", "Urad"].entries())
    await owner.call("POST catalog/products", { id: id + 1, name, code: "D1" });
  // Code and name together tell products apart, but not when simply strung together: "A 1" with
  // "Pen" and "A" with "1 Pen" would read the same. Both must be stored.
  await products("Pin,007,1,2,0", "Nut,7,1,2,0", "Pen,A 1,1,2,0", "1 Pen,A,1,2,0");
  // Pin comes with 7, which is the code of Nut, but a product named Pin has 007, so the row is
  // refused with a hint at the zeros. Bolt with 07 is new, because no product of that name has the
  // code with other zeros.
  const priceList = ["Dal,D1,1,30,0", "Urad,d1,1,40,0", "Lentils,D1,1,50,0", "Pin,7,1,3,0", "Bolt,07,1,3,0"];
  expect((await products(...priceList)).failures).toEqual({ 3: like("code: Several products"), 4: like("is 007 in") });
  expect((await stored("products")).map(({ name, sale_price }) => `${name} ${sale_price}`).toSorted()).toEqual([
    "1 Pen 2",
    "Bolt 3",
    "Dal 30",
    "Nut 2",
    "Pen 2",
    "Pin 2",
    "Urad 40",
  ]);

  const bill = (number: string, day: string) => `2026-05-${day},${number},Anil,9000000001,007,Pin,1,10`;
  // 0012 and 12 may both exist, since their bills differ in day. The next file has 12 on the day
  // of 0012, which looks like the same bill without its zeros and is refused. 012 on a third day
  // is like neither and comes in.
  await vouchers([bill("0012", "01"), bill("12", "02")]);
  const { failures } = await vouchers([bill("12", "01"), bill("012", "03")]);
  expect(failures).toEqual({ 1: like("voucher number: This is 0012 in") });
  const days = (await stored("vouchers")).map(({ voucher_date }) => localDay(String(voucher_date)));
  expect(days.toSorted()).toEqual(["2026-05-01", "2026-05-02", "2026-05-03"]);
  // A number that returns with a day weeks later is taken for a new month's bill and must not
  // overwrite the stored one. The same number four days later, further down, counts as a
  // correction.
  const nextMonth = await vouchers([bill("12", "27")]);
  expect(nextMonth.failures).toEqual({ 1: like("it is of 2026-05-02. Give the numbers of each month") });
  // Day and month change places, so 6 May becomes 5 June. While the stored bill is of 2 May this
  // is refused. Once the bill has been moved to 6 May, the same row is its own date turned round
  // and goes through. The last row does likewise with 3 May and 5 March, even across the start of
  // the financial year in April.
  const turnedRound = bill("12", "06").replace("05-06", "06-05");
  expect((await vouchers([turnedRound])).failures).toMatchObject({ 1: like("it is of 2026-05-02") });
  await vouchers([bill("12", "06")]);
  const turnedIntoLastYear = bill("012", "03").replace("05-03", "03-05");
  expect((await vouchers([turnedRound, turnedIntoLastYear])).failures).toEqual({});

  // A voucher worth nothing may move into another financial year, as from 1 May to 31 March. With
  // a price of 1 it may not.
  const openingStock = (day: string, price = 0) =>
    vouchers([`${day},OS-1,Opening,9000000008,007,Pin,40,${price}`], "purchase_invoice");
  for (const day of ["2026-05-01", "2026-03-31"]) expect((await openingStock(day)).failures).toEqual({});
  expect((await openingStock("2026-05-01", 1)).failures).toEqual({ 1: like("another financial year") });
  const pin = (await stored("products")).find(({ code }) => code === "007");
  // The opening stock counts once although it was sent twice, and each of the three bills sold one
  // piece. More than three sales here would mean that a changed date had made a second bill.
  expect(pin).toMatchObject({ inventories: [{ quantity: 40 - 3 }] });
});

test("parties bring their categories and convert the named leads; a failed one leaves nothing behind", async () => {
  await leads("Asha,9000000003", "Bala,9000000004");
  const rows = [
    "Anil,9000000001,a@x.in,Trade,29abcde1234f1z5",
    "Bad,9000000002,,Ghost,29ABC",
    "Asha,9000000003,,trade,URP",
    "Bala,9000000004,,,",
  ];
  // Only Asha's number is named for conversion, so Bala's row is refused because the number
  // belongs to a lead. Row 2 fails on its GSTIN, and its category Ghost must not be left over,
  // which the empty rest of the categories shows further down.
  const { failures } = await twice(() =>
    parties(rows, { party_type: "supplier", convert_lead_mobiles: ["9000000003"] }),
  );
  expect(failures).toEqual({ 2: "gstin: 29ABC is not a valid GSTIN.", 4: like("already exists in leads") });
  // The same number finds the supplier again, and the blank cells keep the email and GSTIN.
  // Without a party type the next file is about customers, so the number finds none there and a
  // second party is made.
  await parties(["Anil & Sons,9000000001,,,"], { party_type: "supplier" });
  await parties(["Anil Rao,9000000001,,,"]);

  const [trade, ...others] = await stored("categories");
  expect(others).toEqual([]);
  const [asha, anil, customer] = await stored("parties");
  expect(asha).not.toHaveProperty("place_of_supply");
  expect([asha, anil]).toMatchObject([
    { name: "Asha", category_id: trade?.id },
    { name: "Anil & Sons", type: "supplier", email: "a@x.in", gstin: "29ABCDE1234F1Z5", place_of_supply: 29 },
  ]);
  expect(customer).toMatchObject({ name: "Anil Rao", type: "customer" });
  // The same person is now both supplier and customer. A purchase must go to the supplier and a
  // sale to the customer, though name and number are alike in both rows.
  for (const type of ["purchase_invoice", "sales_invoice"])
    await vouchers(["2026-05-01,1,Anil,9000000001,,Tea,1,10"], type);
  expect((await stored("vouchers")).map(({ party_id }) => party_id)).toEqual([anil?.id, customer?.id]);
  expect(await stored("enquiries")).toMatchObject([{ lead_status: "new" }, { name: "Asha", lead_status: "converted" }]);
});

test("the dues of several people do not meet on one party for want of their numbers", async () => {
  // The place in the list serves as the voucher number, so the bills are 0, 1 and 2. With an
  // ordinary phone number a new name renames the party; with this one a new name is refused, or
  // Raja's dues would land on Cash. The last row differs only in case and a blank, and is still
  // Cash.
  const bills = ["Cash", "Raja", "cash "].map((name, number) => `2026-05-01,${number},${name},1234567890,,Tea,1,10`);
  expect((await vouchers(bills)).failures).toEqual({ 2: like("phone: 1234567890 stands for Cash already") });
  await parties(["Anil,9999999999"]);
  expect((await parties(["Raja,9999999999"])).failures).toEqual({ 1: like("stands for Anil already") });
});

test("staff, who may not convert a lead, import none as converted", async () => {
  // Even a user with each permission on the list may not convert a lead; the owner may. The
  // refusal concerns the change to converted, not the word in the cell.
  const staff = await server.addUser([...permissions]);
  const rows = ["Uma,9000000005,,converted", "Jo,9000000007,,interested"];
  const { failures } = await importOnServer(staff, "lead", csvOf("lead", rows));
  expect(failures).toEqual({ 1: "lead status: You do not have permission to do this." });
  expect((await leads(...rows)).failures).toEqual({});
  // It stays converted, so this changes nothing.
  expect((await importOnServer(staff, "lead", csvOf("lead", rows))).failures).toEqual({});
});

test("leads keep their status when the cell is blank, and no note is added twice", async () => {
  await parties(["Anil,9000000001"]);
  // The cells after the product code go under Notes10, notes and notes2 in this order. The status
  // is written with a capital and two blanks, and must still be read as not_interested.
  await leads("Uma,9000000005,N,Not  Interested,2026-04-01,,last,\u095c,second");
  // An earlier version, or a terminal that still has it, has stored the letter in one piece.
  server.withBooks(server.tenantId, ({ db }) => {
    // Puts the letter back into one character throughout the stored records. The next file brings
    // the same note, and must know it again in either form.
    db.run("UPDATE records SET data = replace(data, ?, ?)", "\u095c".normalize(), "\u095c");
  });
  // Uma's blank cells leave her status and follow-up day as they are. Her row has the word "new"
  // in two columns, yet one note comes of it, and the note she has already is not added.
  const { failures } = await twice(() =>
    leads(
      "Uma R,9000000005,,,,,\u095c,new,new",
      "Anil,9000000001",
      "Vel,9000000006,,,,NOPE",
      "Jo,9000000007,,,1026-04-01",
    ),
  );
  expect(failures).toEqual({
    2: like("Party with this phone"),
    3: like("product code: Product code does not exist"),
    4: "followup date: Enter a day of this century.",
  });
  expect(await stored("enquiries")).toMatchObject([
    { name: "Uma R", status: 0, lead_status: "not_interested", followup_date: "2026-04-01" },
  ]);
  expect((await stored("enquiry-notes")).map(({ notes }) => notes)).toEqual(["\u095c", "second", "last", "new"]);
});

test("an imported paid invoice stands in the books as the same one typed by hand", async () => {
  async function booksAfter(enter: (terminal: Awaited<ReturnType<typeof connectTerminal>>) => Promise<unknown>) {
    // Each way of entering gets a fresh business with the same product and party, so neither sees
    // the other's stock or dues.
    server = await startBusiness();
    await products("Chair,P1,100,200,18");
    await parties(["Anil,9000000001,,,33AAACK1234L1Z5"]);
    const terminal = await connectTerminal(server);
    await enter(terminal);
    // The figures are read from the terminal. What was imported lies on the server until the
    // terminal reconciles, so the reports would otherwise be empty.
    await terminal.reconcile();
    await expectBooksToAgree(terminal);
    const { api, db } = terminal;
    const day = { startDate: "2025-02-20", endDate: "2025-02-20" };
    const partyData = (await db("party").where("name", "Anil").first()).id;
    const figures = {
      ledger: dataOf(await api.getPartyLedgerReport({ ...day, partyData })).ledger,
      dayBook: dataOf(await api.getDayBookReport({ ...day, reportType: null })),
      gstReturn: (await api.getB2BSalesReport(day)).data,
      stock: await db("catalog_product_inventory").pluck("quantity"),
    };
    // Leaves out ids and running numbers, which differ between two businesses whatever was booked.
    // An id must be the whole key or follow an underscore or capital, so a key such as paid is
    // still compared. The replacer answers undefined for these, and JSON then drops the key.
    const isOwnToTerminal = /(^|_)id$|Id$|^(srNo|voucher_number|payment_number)$/;
    return JSON.parse(JSON.stringify(figures, (key, value) => (isOwnToTerminal.test(key) ? undefined : value)));
  }

  const imported = await booksAfter(() => vouchers(["2025-02-20,A-1,Anil,9000000001,p1,Chair,3,99.99,18,5,YES"]));
  const typed = await booksAfter(async ({ api, db }) => {
    // Noon stays on the same day when it is turned into UTC, as long as the zone is less than
    // twelve hours away. Midnight in India would fall on the day before.
    const at = dayjs("2025-02-20T12:00").toISOString();
    const [party, product] = [await db("party").where("name", "Anil").first(), await db("catalog_product").first()];
    const line = { product_id: product.id, product_name: "Chair", unit: "PCS", quantity: 3, item_price: 99.99 };
    const items = [orderLine({ ...line, tax_code: "GST_18", item_discount: 5 })];
    const order = saleOrder({
      voucher_number: "A-1",
      voucher_date: at,
      created_at: at,
      party,
      items,
      gstin: party.gstin,
      place_of_supply: 33,
      supply_type: "INTRAB2B",
    });
    dataOf(
      await api.saveSalesOrder({ saleOrder: { ...order, paid_amount: order.grand_total, payment: { mode: "cash" } } }),
    );
    // Sets the typed payment to the day of the bill, as the import does. The reports cover this
    // one day, and the day book must list two entries in both businesses.
    await db("payment").update({ payment_date: "2025-02-20" });
  });
  expect(imported).toEqual(typed);
  // Three at 99.99 make 299.97, and the discount brings the taxable value to 284.97. The chair had
  // no stock, so the sale takes it to -3 and is not refused.
  expect(imported).toMatchObject({ stock: [-3], dayBook: { length: 2 }, gstReturn: [{ taxable_value: 284.97 }] });
});

test("a voucher is stored whole or not at all, and a stored one changes only while nothing hangs on it", async () => {
  const row = (number: string, rest: string, day = "2025-05-01", party = "Anil,9000000001") =>
    `${day},${number},${party},${rest}`;
  // Rows with the same number make one voucher. Row 5 has an unknown tax, so row 4 is not stored
  // either, and neither the party Ghost nor its products remain. Row 7 names another party than
  // row 6, which undoes the whole of voucher 5.
  const first = await twice(() =>
    vouchers([
      row("1", "A,Apple,2,100,,,y"),
      row("2", "A,Apple,1,100,5,,"),
      row("3", "A,Apple,1,100,5,,"),
      row("4", "G,Ghost,1,100,5,,", undefined, "Ghost,9000000009"),
      row("4", "B,Bean,1,100,7,,", undefined, "Ghost,9000000009"),
      row("5", "A,Apple,1,100,5,,"),
      row("5", "A,Apple,1,100,5,,", undefined, "Bala,9000000002"),
      row("6", "A,Apple,0,100,5,,"),
      row("7", "A,Apple,1,100,5,,", "1025-05-01"),
      row("8", "A,Apple,9000000001,9000000001,5,,"),
    ]),
  );
  expect(first.failures).toEqual({
    5: "tax rate: The business has no tax of 7%.",
    7: like("party name: Party Name differs from row 6"),
    8: "quantity: The quantity must be more than 0.",
    9: "date: Enter a day of this century.",
    10: "item price: The amount is too large.",
  });
  expect([await stored("parties"), await stored("products")]).toMatchObject([[{ name: "Anil" }], [{ name: "Apple" }]]);
  // Only row 1 is marked as paid, so there is one payment: 2 at 100 without tax. It is dated by
  // the bill, not by the day of the import.
  const [payment] = await stored("payments");
  expect([payment?.type, payment?.amount, localDay(String(payment?.created_at))]).toEqual([
    "payment_in",
    200,
    "2025-05-01",
  ]);

  const second = (await stored("vouchers")).find(({ voucher_number }) => voucher_number === "2");
  // 100 and 5% tax make 105, and the van another 20. The charge and the note are things the file
  // has no column for, so the next import must carry them over.
  const charged = {
    notes: "By van",
    grand_total: 125,
    voucher_charges: [{ id: 5, charge_type: "Van", charge_value: 20 }],
  };
  await server.owner.call("POST voucher", { ...second, ...charged });
  // Bill 1 has a payment and may not change. Bill 2 has none yet: 4 at 100 with 5% tax make 420,
  // and the kept charge brings it to 440, which is then paid in full. Bill 3 would move from May
  // to March, across the start of the financial year.
  const changes = await twice(() =>
    vouchers([
      row("1", "A,Apple,3,100,,,y"),
      row("2", "A,Apple,4,100,5,,yes"),
      row("3", "A,Apple,1,100,5,,", "2025-03-31"),
    ]),
  );
  expect(changes.failures).toEqual({ 1: like("has a payment"), 3: like("another financial year") });
  expect((await stored("vouchers")).at(-1)).toMatchObject({
    id: second?.id,
    notes: "By van",
    grand_total: 440,
    paid_amount: 440,
  });
  // The number is taken by Anil's bill, so Bala's row may not change it. It is the only row, so
  // the whole batch counts as failed.
  expect(await vouchers([row("3", "A,Apple,1,100,5,,", undefined, "Bala,9000000002")])).toMatchObject({
    status: "failed",
    failures: { 1: like("another party's") },
  });

  // Number 1 is free again in each voucher type. The purchase makes its party a supplier and pays
  // money out, while the quote brings no payment even though its row says yes.
  await vouchers([row("1", "A,Apple,10,60,5,,yes", undefined, "Mill,9000000007")], "purchase_invoice");
  await vouchers([row("1", "A,Apple,10,60,5,,yes")], "quote");
  expect((await stored("payments")).map(({ type }) => type)).toEqual(["payment_in", "payment_in", "payment_out"]);
  expect((await stored("parties")).at(-1)).toMatchObject({ name: "Mill", type: "supplier" });
  // Two suppliers may use the same number, since each counts on its own. On the sales side, above,
  // the same number from another party is refused.
  const orders = ["Mill,9000000007", "Loom,9000000008"].map((party) => row("7", "A,Apple,1,60,5,,", undefined, party));
  expect((await vouchers(orders, "purchase_order")).success_count).toBe(2);
  // Ten were bought, and bills 1, 2 and 3 sold 2, 4 and 1, which leaves 3. The quote and the
  // purchase orders move no stock. Buying at 60 leaves the cost price at 100.
  expect(await stored("products")).toMatchObject([
    { sale_price: 100, cost_price: 100, tax_code: "GST_NONE", inventories: [{ quantity: 10 - 2 - 4 - 1 }] },
  ]);
  await expectBooksToAgree(await connectTerminal(server));
});

test("a file that is sent again brings its mended row, and undoes no correction by hand", async () => {
  const bill = (number: string, quantity: number) =>
    `2025-05-01,${number},Anil,9000000001,T1,\u095cTea,${quantity},100,5,,`;
  async function send({ isMended }: { isMended: boolean }) {
    // Meanwhile the spreadsheet has sorted the list, and shows its prices with other decimals.
    const firstBill = [bill("1", 1), "2025-05-01,1,Anil,9000000001,T1,णTea,1,10,5,,"];
    if (isMended) firstBill.reverse();
    // Each list has one row that is the same in both files apart from its looks, and one that
    // fails until it is mended: a cost of x, a phone number with a digit too many, a quantity of
    // 0, the status open. Bill 2 differs, since it goes in both times but with 1 and then 5.
    await products(`\u095cTea,T1,10,${isMended ? "20.5" : "20.50"},5`, `Salt,N1,${isMended ? 7 : "x"},6,0`);
    await parties(["Ani\u095c,9000000001,,,", `Bala,${isMended ? "" : "1"}9000000002,,,`]);
    await vouchers([...firstBill, bill("2", isMended ? 5 : 1), bill("3", isMended ? 1 : 0)]);
    await leads("Uma,9000000005,,new,,,\u095c", `Vel,9000000006,,${isMended ? "new" : "open"}`);
  }
  await send({ isMended: false });

  const [tea, anil, first, uma] = await Promise.all(
    ["products", "parties", "vouchers", "enquiries"].map(async (path) => (await stored(path))[0]),
  );
  // Both lines go from 1 to 3 pieces: 300 and 30 with 5% tax make 346.5. The second file still
  // says 1, and must not win over this.
  const voucher_items = recordsIn(first?.voucher_items).map((line) => ({ ...line, quantity: 3 }));
  const { owner } = server;
  await owner.call("POST catalog/products", { ...tea, sale_price: 25 });
  await owner.call("POST parties", { ...anil, gstin: "33AAACK1234L1Z5" });
  await owner.call("POST voucher", { ...first, voucher_items, grand_total: 346.5 });
  await owner.call("POST enquiry", { ...uma, lead_status: "interested" });

  // An earlier version has kept the letters as the file had them.
  server.withBooks(server.tenantId, ({ db }) => {
    for (const { id, payload } of db.all<{ id: number; payload: string }>("SELECT id, payload FROM import_items")) {
      // A payload may hold one row or a list of rows; wrapping it and flattening gives a list
      // either way. It is written back with the letter in one character, so the payloads need
      // reading again before the next file is compared with them.
      const rows = [JSON.parse(payload.replaceAll("\u095c".normalize(), "\u095c"))].flat();
      db.run("UPDATE import_items SET payload = ? WHERE id = ?", payloadOf(rows.map((cells) => ({ cells }))), id);
    }
    readPayloadsAgain(db);
  });
  await send({ isMended: true });
  // The pulled order follows the last change, which the two sends and the corrections have mixed
  // up. Sorted by id, the records stand in the order in which they were made.
  const inOrder = (path: string) =>
    stored(path).then((rows) => rows.toSorted((one, other) => Number(one.id) - Number(other.id)));
  // Tea's row says 20.5 where it said 20.50, which is nothing new, so the price set by hand stays
  // at 25. Salt comes in only now.
  expect(await inOrder("products")).toMatchObject([{ sale_price: 25 }, { name: "Salt", cost_price: 7 }]);
  expect(await inOrder("parties")).toMatchObject([{ gstin: "33AAACK1234L1Z5" }, { name: "Bala" }]);
  expect(await inOrder("enquiries")).toMatchObject([{ lead_status: "interested" }, { name: "Vel" }]);
  // Bill 2 takes its new quantity, but not the GSTIN that the party was given in between, so it
  // remains an INTRAB2C bill.
  expect(await inOrder("vouchers")).toMatchObject([
    { voucher_number: "1", grand_total: 346.5, voucher_items: [{ quantity: 3 }, { quantity: 3 }] },
    { voucher_number: "2", gstin: null, supply_type: "INTRAB2C", voucher_items: [{ quantity: 5 }] },
    { voucher_number: "3" },
  ]);
});

test("a paid bill that is deleted, mended in its file and sent again was paid once", async () => {
  const terminal = await connectTerminal(server);
  // The first round finds no bill to delete. Each later one deletes the bill on the terminal and
  // reconciles, so that the server knows of it before the file arrives. The second reconcile
  // brings the new bill back, or the next round would have nothing to delete.
  for (const price of [118, 118, 100]) {
    const bill = await terminal.db("voucher").first();
    if (bill) dataOf(await terminal.api.deleteSalesOrder(bill.id));
    await terminal.reconcile();
    await vouchers([`2025-05-01,1,Anil,9000000001,T1,Tea,2,${price},18,,yes`]);
    await terminal.reconcile();
  }
  // Twice 100 with 18% tax make 236. The rounds at 118 were marked as paid too, yet one payment is
  // left, with the amount of the last bill.
  expect(await stored("vouchers")).toMatchObject([{ grand_total: 236, paid_amount: 236 }]);
  expect(await stored("payments")).toMatchObject([
    { amount: 236, payment_date: "2025-05-01", payment_number: like("250501") },
  ]);
  expect(await terminal.db("payment").pluck("amount")).toEqual([236]);
  await expectBooksToAgree(terminal);
});

test("memberships come with a first bill, and an old one resumes in today's cycle", async () => {
  const terminal = await connectTerminal(server);
  const { uma } = await openClub(terminal);
  // The member is deleted before the import, but her id stays taken. Row 3 of the first file asks
  // for it and is refused.
  dataOf(await terminal.api.deleteMember(uma.id));
  await terminal.reconcile();
  const memberships = (...rows: string[]) =>
    importOnServer(server.owner, "membership", csvOf("membership", rows), {
      package: { code: "GYM" },
      plan: { code: "Monthly" },
    });
  // The first of a month keeps the sum simple: a monthly cycle from then on begins on the first,
  // so the current one begins on the first of this month.
  const start = dayjs().subtract(7, "month").date(1).format("YYYY-MM-DD");

  const first = await twice(() =>
    memberships(
      `1,${start},Anil,9000000011,,,,1000,18,10,Y`,
      `2,${today()},Anil,9000000011,Kavi,,07,500,,,`,
      `3,${start},Ghost,9000000012,,,M-Uma,500,,,`,
    ),
  );
  expect(first.failures).toEqual({ 3: like("member id: Another member") });
  const anil = (await stored("parties")).find(({ name }) => name === "Anil");
  await server.owner.call("POST parties", { ...anil, gstin: "29ABCDE1234F1Z5", place_of_supply: 29 });
  // Membership 1 has a payment and keeps its price. Number 2 is unpaid and takes a new start and
  // price, while 02 is refused as the same number. Member id 7 finds the member with 07. Syed
  // Ahmed Imran counts as Syed Imran, but Syed Saeed, on the same phone, is a member of his own.
  const second = await twice(() =>
    memberships(
      `1,${start},Anil,9000000011,,,,900,18,10,Y`,
      `2,${start},Anil,9000000011,Kavi,,07,600,,,yes`,
      `02,${start},Anil,9000000011,Kavi,,07,600,,,yes`,
      `4,${start},Anil,9000000011,Kavi,,7,600,,,`,
      `5,${start},Syed Imran,9000000013,,,,600,,,`,
      `6,${start},Syed Saeed,9000000013,,,,600,,,`,
      `7,${start},Syed Ahmed Imran,9000000013,,,,600,,,`,
    ),
  );
  expect(second.failures).toEqual({ 1: like("has a payment"), 3: like("This is 2 in") });

  server.runBilling(server.tenantId);
  const bill_queue = { cycle_start_date: dayjs().date(1).format("YYYY-MM-DD") };
  // 1000 less 10% with 18% tax makes 1062, and 600 with the same tax makes 708. Paid memberships
  // are active, the others wait as pending. The next cycle is this month's, so the seven months in
  // between are not billed.
  expect(await stored("subscriptions")).toMatchObject([
    { subscription_number: "1", status: "active", start_date: start, grand_total: 1062, bill_queue },
    { subscription_number: "2", status: "active", start_date: start, grand_total: 708, bill_queue },
    { subscription_number: "4", status: "pending" },
    { subscription_number: "5", status: "pending" },
    { subscription_number: "6", status: "pending" },
    { subscription_number: "7", status: "pending" },
  ]);
  await terminal.reconcile();
  // The first bills are dated at the start of the membership. They stay INTRAB2C although the
  // party was given a GSTIN between the two files.
  const paid = terminal.db("voucher").where("paid_amount", ">", 0).orderBy("id");
  expect(await paid.select("voucher_date", "paid_amount", "supply_type")).toEqual(
    [1062, 708].map((paid_amount) => ({ voucher_date: start, paid_amount, supply_type: "INTRAB2C" })),
  );
  expect((await stored("members")).slice(1)).toMatchObject([
    { member_name: "Anil", member_id: like("MBR/CS") },
    { member_name: "Kavi", mobile: "9000000011" },
    { member_name: "Syed Imran", mobile: "9000000013" },
    { member_name: "Syed Saeed", mobile: "9000000013" },
  ]);
  await expectBooksToAgree(terminal);
});

test("a member whom the desk has sold to meanwhile is not billed twice, and no rate is the plan's own", async () => {
  const terminal = await connectTerminal(server);
  const club = await openClub(terminal);
  await sell(terminal, saleOf(club, { subscription_number: "S-1" }));
  // The second sale is to a group, so it has no single member. Ravi is in both memberships, and
  // Uma only in the group.
  const family = { member_id: null, group_members: [club.uma.id, club.ravi.id] };
  await sell(terminal, saleOf(club, { subscription_number: "S-2", ...family }));
  await terminal.reconcile();
  // The list knows him by a number of its own, and writes his name otherwise than the desk.
  const rows = [
    "Ravi,,R-17,1000,",
    "Uma,9000000002,,1000,",
    "Asha,,,1000,",
    "Bala,,,1000,0",
    ",,,1000,",
    "Ravee,,,1000,",
  ];
  // Ravi is found in spite of the id R-17. A blank member name means the buyer, and Ravee is that
  // buyer, so rows 1, 5 and 6 all meet S-1. Uma is found through the group. Asha and Bala are new
  // to the club and come in.
  const { failures } = await importOnServer(
    server.owner,
    "membership",
    csvOf(
      "membership",
      rows.map((row, at) => `${at + 1},${dayjs().add(9, "day").format("YYYY-MM-DD")},Ravee,9000000001,${row},,yes`),
    ),
    { package: { code: "GYM" }, plan: { code: "Monthly" } },
  );
  const [single, group] = [like("has membership S-1 already"), like("has membership S-2 already")];
  expect(failures).toEqual({ 1: single, 2: group, 5: single, 6: single });
  // Asha's blank rate takes the plan's 18%, so 1000 becomes 1180. Bala's 0 is a rate of its own
  // and leaves 1000. The memberships start in nine days, but their payments are dated today, as
  // the money is in already.
  expect((await stored("subscriptions")).slice(2)).toMatchObject([{ grand_total: 1180 }, { grand_total: 1000 }]);
  const paid = { payment_date: today() };
  expect(await stored("payments"), "which came in for days to come").toMatchObject([paid, paid]);
});

test("the cycles before an import count towards a plan of fixed length", async () => {
  onTestFinished(() => void vi.useRealTimers());
  // Without fake timers this changes only the date, and waiting and polling go on as usual. The
  // business is started again afterwards, because the one from beforeEach was made under the real
  // date. The clock is given back even if the test fails.
  vi.setSystemTime("2026-06-15T12:00");
  server = await startBusiness();
  const terminal = await connectTerminal(server);
  await openClub(terminal, { expires_after: 6 });
  await terminal.reconcile();
  const memberships = (paid: string, ...starts: string[]) => {
    const rows = starts.map((start, at) => `${at + 1},${start},Anil,9000000011,,,,500,,,${paid}`);
    const offer = { package: { code: "GYM" }, plan: { code: "Monthly" } };
    return importOnServer(server.owner, "membership", csvOf("membership", rows), offer);
  };
  // A start that is corrected is counted afresh.
  await memberships("", "2026-02-01");
  const starts = ["2026-03-01", "2026-01-01", "2025-01-01"];
  // Membership 1 moves from February to March while it is unpaid, so its cycles must be counted
  // from March. Sending the rows later without "yes" takes back no payment, and only the fourth
  // row is new.
  await twice(() => memberships("yes", ...starts));
  // An old debt that is paid revives nothing.
  await memberships("", ...starts, "2025-01-01");
  server.withBooks(server.tenantId, (books) => {
    // The highest voucher id is the first bill of the fourth membership, the only one still
    // unpaid. Its six cycles ended in 2025, so paying it must not start it again.
    const bill = books.db.one<{ id: number }>("SELECT max(voucher_id) AS id FROM membership_bills");
    writePayment(books, { voucherId: bill.id, amount: 500, mode: "cash" });
  });

  vi.setSystemTime("2027-06-15T12:00");
  server.runBilling(server.tenantId);
  const ends = server.withBooks(server.tenantId, ({ db }) =>
    db.all(
      `SELECT data ->> 'status' AS status, data ->> '$.bill_queue.cycle_end_date' AS day,
         (SELECT count(*) FROM membership_bills WHERE membership_id = records.id) AS bills
       FROM records WHERE type = 'subscription' ORDER BY id`,
    ),
  );
  // Six monthly cycles from 1 March end on 1 September, and from 1 January on 1 July. The first
  // has three bills, not six, because months that had passed before the import are not billed one
  // by one. The others have their first bill only.
  expect(ends).toEqual([
    { status: "inactive", day: "2026-09-01", bills: 3 },
    { status: "inactive", day: "2026-07-01", bills: 1 },
    { status: "inactive", day: "2025-07-01", bills: 1 },
    { status: "inactive", day: "2025-07-01", bills: 1 },
  ]);
});

test("a list of memberships that is sent again later takes away no renewal, and bills no month that was missed", async () => {
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime("2026-06-28T12:00");
  server = await startBusiness();
  const terminal = await connectTerminal(server);
  await openClub(terminal);
  await terminal.reconcile();
  // The place in the list is both the membership number and the last digit of the phone. The rows
  // must therefore keep their order from one send to the next.
  const send = (...rows: [name: string, price: number, paid: string][]) =>
    importOnServer(
      server.owner,
      "membership",
      csvOf(
        "membership",
        rows.map(([name, price, paid], at) => `${at + 1},2026-06-01,${name},900000001${at},,,,${price},18,,${paid}`),
      ),
      { package: { code: "GYM" }, plan: { code: "Monthly" } },
    );
  // Sets the clock, runs the billing and then answers the cycles of each membership, so a call
  // changes the books. The days must be asked for in rising order.
  const cyclesOn = (day: string) => {
    vi.setSystemTime(`${day}T12:00`);
    server.runBilling(server.tenantId);
    return server.withBooks(server.tenantId, ({ db }) =>
      db.all("SELECT group_concat(cycle_start, ' ') AS cycles FROM membership_bills GROUP BY membership_id"),
    );
  };
  await send(["Anil", 500, ""], ["Bala", 500, ""], ["Charu", 500, ""]);
  vi.setSystemTime("2026-07-03T12:00");
  // Anil and Bala are paid in July for June, Bala at a new price, and both go on to July's cycle.
  // Charu is still unpaid and gets no further bill.
  await send(["Anil", 500, "yes"], ["Bala", 600, "yes"], ["Charu", 500, ""]);
  const [june, july] = [{ cycles: "2026-06-01" }, { cycles: "2026-06-01 2026-07-01" }];
  expect(cyclesOn("2026-07-03")).toEqual([july, july, june]);
  // Called only for the billing that it runs, so that the memberships go through their renewals
  // before the file is sent once more.
  for (const day of ["2026-08-02", "2026-09-01", "2026-10-01", "2026-10-10"]) cyclesOn(day);
  await send(["Anil", 500, "yes"], ["Bala", 600, "yes"], ["Charu", 500, "yes"]);
  // Charu is paid at last in October. The list goes from June straight to October: the months
  // without a paid membership bring no bills. Index 2 is the third membership.
  expect(cyclesOn("2026-10-10")[2]).toEqual({ cycles: "2026-06-01 2026-10-01" });
});

test("a server that is put back to the middle of a file carries on once the terminals have returned the rest", async () => {
  const terminal = await connectTerminal(server);
  // The rows must be many enough for the import to be caught between two slices; a short file
  // could end before the first look at its status.
  const rows = Array.from({ length: 300 }, (_, at) => `2025-05-01,${at},Anil,9000000001,A,Apple,1,10,5,,yes`);
  const form = uploadForm("voucher", csvOf("voucher", rows), { voucher_type: "sales_invoice" });
  const { import_batch_id } = (await server.owner.call<{ data: BatchState }>("POST import-sync", form)).data;
  await expect
    .poll(async () => (await batchState(server.owner, import_batch_id)).status, { interval: 1 })
    .toBe("processing");
  // The backup holds a half-done batch. The import then runs to its end and the terminal takes
  // over the finished vouchers, so after the restore the terminal knows more than the server.
  const restore = server.backUp();
  await batchEnded(server.owner, import_batch_id);
  await terminal.reconcile();
  await restore();
  const next = uploadForm("party", csvOf("party", ["Bala,9000000002"]));
  const { data } = await server.owner.call<{ data: BatchState }>("POST import-sync", next);
  // Gives the server back the vouchers that it lost. Neither batch may move before this: one is
  // still processing and the other pending until the imports are resumed, or the rest of the file
  // would be booked beside the returned vouchers.
  await terminal.reconcile();
  const states = [import_batch_id, data.import_batch_id].map((id) => batchState(server.owner, id));
  expect(await Promise.all(states)).toMatchObject([{ status: "processing" }, { status: "pending" }]);

  server.resumeImports();
  // Rows whose vouchers came back from the terminal count as successes, but are not booked again.
  // A double would show as more than 300 vouchers or payments, or as a stock below -300.
  expect(await batchEnded(server.owner, import_batch_id)).toMatchObject({ processed_count: 300, success_count: 300 });
  expect([(await stored("vouchers")).length, (await stored("payments")).length]).toEqual([300, 300]);
  expect(await stored("products")).toMatchObject([{ inventories: [{ quantity: -300 }] }]);
});

test("each kind needs its right, for its history too, and the author is the sender", async () => {
  const clerk = await server.addUser(["catalog"]);
  // The quote before the name is never closed, so the file cannot be read and the batch fails as a
  // whole. It still has its row, which the requests below ask for.
  const ofOwner = await importOnServer(server.owner, "party", 'name,phone number\n"Anil,9000000001');
  expect(ofOwner).toMatchObject({ status: "failed", error: "Unable to parse CSV file" });
  // The user id sent along is ignored, and the product is the clerk's.
  await importOnServer(clerk, "product", csvOf("product", ["Rice,R,1,2,0"]), { user_id: 999 });
  expect(await stored("products")).toMatchObject([{ created_by: clerk.user.id }]);

  // The clerk may import products only. The uploads are empty, yet answer 403, so the right is
  // checked before the content. Asking for the history, items, state or notification of another
  // kind's batch is refused likewise.
  const refused = await Promise.all([
    ...(["party", "lead", "voucher", "membership"] as const).map((kind) =>
      clerk.request("POST import-sync", uploadForm(kind, "")),
    ),
    clerk.request("GET import-sync/history?type=party"),
    clerk.request(`GET import-sync/history/items/${ofOwner.id}`),
    clerk.request(`GET import-sync/${ofOwner.import_batch_id}`),
    clerk.request(`GET import/pending-notifications?import_batch_id=${ofOwner.import_batch_id}`),
  ]);
  expect(new Set(refused.map(({ status }) => status))).toEqual(new Set([403]));
  // Without a type the history is not refused but narrowed: the owner's failed list of parties is
  // left out, and the clerk's own file is the one entry.
  expect(await clerk.call("GET import-sync/history")).toMatchObject({
    data: [{ type: "catalog_product", file_name: "product.csv" }],
  });
});
