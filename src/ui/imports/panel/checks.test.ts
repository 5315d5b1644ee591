/*
 * Tests the file checks of each import kind with small CSV tables, mostly by comparing which line
 * and field were refused. The tables run through the real CSV reader, so cells arrive as they
 * would from a file. Tests over all kinds use the samples and columns of the panels, so a change
 * there is tested here too. Warnings are compared by their counts alone.
 */
import { expect, test } from "vitest";
import { type CsvTable, readCsv, toCsv } from "#shared/files/csv.ts";
import { taxes } from "#shared/gst/taxes.ts";
import { allImportKinds, type ImportKind } from "#shared/imports/kinds.ts";
import { unknownHeadings } from "#shared/imports/rows.ts";
import { csvOf } from "#testing/imports.ts";
import {
  type CheckResult,
  checkLeadFile,
  checkMembershipFile,
  checkPartyFile,
  checkProductFile,
  checkVoucherFile,
} from "./checks.ts";
import { panels } from "./panels.ts";

/**
 * The cast asserts that the text could be read as a table, which holds for the inputs used here.
 */
const read = (text: string) => readCsv(Buffer.from(text)) as CsvTable;
/**
 * Rows are given without headings, in the column order of the kind.
 */
const table = (kind: ImportKind, ...rows: string[]) => read(csvOf(kind, rows));
const places = ({ errors }: CheckResult) => errors.map(({ Line, Field }) => `${Line} ${Field}`);

/** A plan of ₹1,000 without its GST. */
const gym = { package: { code: "GYM" }, plan: { code: "M", sale_price: 1180, tax_code: "GST_18", is_tax_included: 1 } };

/**
 * No stored parties or products, so what a voucher test finds comes from the file and the tax
 * list.
 */
const books = { parties: [], products: [], taxList: taxes };

/**
 * Each check runs with as few records as its sample allows. The lead sample names `Prod A`, so its
 * key `prod a` has to be known.
 */
const checks: Record<ImportKind, (table: CsvTable) => CheckResult> = {
  product: (file) => checkProductFile(file, [], taxes),
  party: (file) => checkPartyFile(file, new Set(), false),
  voucher: (file) => checkVoucherFile(file, "sales_invoice", books),
  membership: (file) => checkMembershipFile(file, gym, taxes, []),
  lead: (file) => checkLeadFile(file, new Set(["prod a"]), new Set()),
};

// Each sample is rebuilt with capital headings that end in a blank, semicolons for commas, and
// UTF-16 text. Untouched it must pass; with damaged names and turned dates no row may.
test.each(allImportKinds)("the %s sample passes as a spreadsheet saves it, or its rows say what to do", (kind) => {
  const { columns, sample } = panels[kind];
  // `change` gets each cell with its column name, found by position, so sample rows must line up
  // with the columns.
  function check(change: (cell: string, column?: string) => string) {
    const headings = columns.map((column) => `${column.toUpperCase()} `);
    const text = toCsv([
      headings,
      ...sample.rows.map((row) => row.map((cell, at) => change(cell, columns[at]))),
    ]).replaceAll(",", ";");
    // Encoded as UTF-16 little endian behind a byte order mark, so the reader has to recognise
    // both the encoding and the separator.
    return checks[kind](readCsv(Buffer.from(`\uFEFF${text}`, "utf16le")) as CsvTable);
  }
  expect(check((cell) => cell)).toMatchObject({ errors: [], validCount: sample.rows.length });

  // Names become question marks, as when letters are lost in saving, and 2024-02-20 becomes
  // 20-02-2024.
  const turned = check((cell, column) =>
    column?.endsWith("name") ? "????? ??" : cell.replace(/^(\d{4})-(\d\d)-(\d\d)$/, "$3-$2-$1"),
  );
  expect(turned.validCount).toBe(0);
  // Each message has to tell the user the remedy: the date format or the file type to save as.
  for (const { Message } of turned.errors) expect(Message).toMatch(/YYYY-MM-DD|CSV UTF-8/);
});

test.each(allImportKinds)("a heading of another word is named before the %s file goes", (kind) => {
  const headings = panels[kind].columns.map((column) => `${column.toUpperCase()} `);
  // Capitals and outer blanks are forgiven and a blank heading is passed over, so only the foreign
  // one is named.
  expect(unknownHeadings(kind, [...headings, "GST No", " "])).toEqual(["GST No"]);
});

test("a blank cell may be optional, a wrong one never is", () => {
  // The first two rows leave out the code or the tax rate and pass. The third has a blank name, a
  // negative cost, a price ending in a point and a rate with a percent sign.
  const rows = ["A,,1,2.50,", "B,,1,2,18.00", " ,,-1,99.,5%"];
  expect(places(checks.product(table("product", ...rows)))).toEqual([
    "3 name",
    "3 cost_price",
    "3 sale_price",
    "3 tax_rate",
  ]);
});

test("rows whose price, tax or party is hardly meant are counted", () => {
  const counts = ({ warnings = [] }: CheckResult) => warnings.map(({ count }) => count);
  // Stored prices are without tax unless an entry below overrides the flags.
  const product = { tax_code: "GST_18", is_tax_included: 0, is_tax_included_for_purchase: 0 };
  const stored = [
    { ...product, name: "Cooker", code: "C1" },
    { ...product, name: "Pan", code: null },
    { ...product, name: "Lid", code: "L1", is_tax_included: 1, is_tax_included_for_purchase: 1 },
    { ...product, name: "Book", code: "B1", tax_code: "GST_NONE" },
  ];
  // `c1` meets the stored `C1` in another case, Pan comes with and without a code although none is
  // stored, and Cup, Tea and Fridge are new.
  const rows = [
    "Cooker,c1,1,1000,18",
    "Pan,P1,1,2,18",
    "Pan,,1,2,",
    "Lid,L1,1,2,18",
    "Book,B1,1,2,5",
    "Cup,,1,2,",
    "Tea,T1,1,2,0",
    "Fridge,F1,1,2,28.00",
  ];
  const file = table("product", ...rows);
  expect(counts(checkProductFile(file, stored, taxes))).toEqual([2, 1, 1]);
  expect(counts(checkProductFile(file, stored, []))).toEqual([]);

  // The plan costs 1180 with 18% tax, so 1180 / 1.18 = 1000 without it. The row at 1000.00 raises
  // nothing when alone, which leaves 10000 and 1180 as the two counted.
  const members = ["1000.00", "10000", "1180"].map((price, at) => `${at},2026-04-01,A,9000000001,,,,${price}`);
  expect(counts(checks.membership(table("membership", ...members)))).toEqual([2]);
  expect(counts(checks.membership(table("membership", ...members.slice(0, 1))))).toEqual([]);

  // One number belongs to a customer and a supplier, so a match has to look at the type too.
  const parties = [
    { name: "Anil", phone_number: "9000000001", type: "customer" as const },
    { name: "Mill", phone_number: "9000000001", type: "supplier" as const },
  ];
  // The first buyer differs from the stored Anil only in case, blanks and the way the number is
  // written.
  const buyers = ["anil ,+91 90000 00001", "Mill,9000000001", "Bela,9000000002", "Chitra,9000000002"];
  // Each buyer gets a voucher number of their own; under a shared one they would be rows of one
  // voucher.
  const bills = table("voucher", ...buyers.map((buyer, at) => `2026-04-01,${at + 1},${buyer},,X,1,1,0`));
  expect(counts(checkVoucherFile(bills, "sales_invoice", { ...books, parties }))).toEqual([2]);

  const goods = ["C1,Cooker,1,9,", "b1,Book,1,9,", ",Pan,1,9,18", ",Cup,1,9,", ",Lid,1,0,"];
  const untaxed = table("voucher", ...goods.map((line, at) => `2026-04-01,${at + 1},Anil,9000000001,${line}`));
  expect(counts(checkVoucherFile(untaxed, "purchase_invoice", { ...books, products: stored }))).toEqual([2]);
  expect(counts(checkVoucherFile(untaxed, "purchase_invoice", { ...books, taxList: [] }))).toEqual([]);
});

test("a party with a lead's number is invalid until the conversion is allowed, and alone bars nothing", () => {
  const leads = new Set(["9000000001"]);
  const file = table("party", "A,9000000001", "B,9000000001", "C,9000000002");
  // Two of three rows are invalid, yet the file may go, because their only fault is the lead's
  // number.
  expect(checkPartyFile(file, leads, false)).toMatchObject({ invalidCount: 2, mayProceed: true });
  expect(checkPartyFile(file, leads, true)).toMatchObject({ invalidCount: 0, leadPhones: ["9000000001"] });
  // The blank name is an error of its own, so this row bars the file and its number isn't offered
  // for conversion.
  expect(checkPartyFile(table("party", ",9000000001"), leads, false)).toMatchObject({
    mayProceed: false,
    leadPhones: [],
  });
});

test("one bad row spoils its voucher, and the other vouchers may go", () => {
  // April has no 31st, and 101 is above the highest discount. The rows of 1001 disagree in date,
  // phone and payment. Those of 9 agree although name, case and a blank payment cell differ.
  const result = checkVoucherFile(
    table(
      "voucher",
      "2025-04-31,1002,A,9000000001,,X,1,1,,,",
      "2025-04-30,A-7,A,9000000001,,X,1,1,5,101,",
      "2025-04-30,1001,A,9000000001,,X,1,1,5,0,yes",
      "2025-04-29,1001,A,9000000002,,X,1,1,5,0,no",
      "2024-02-29,9,A,9000000001,,X,1.5,0,,100,Y",
      "2024-02-29,9,a ,9000000001,,Y,1,1,,,yes",
    ),
    "sales_invoice",
    books,
  );
  // Errors come voucher by voucher, not in file order. Where rows of one voucher disagree, the
  // later row gets the errors.
  expect(places(result)).toEqual([
    "4 voucher_date",
    "4 party_phone",
    "4 is_paid",
    "1 voucher_date",
    "2 discount_percentage",
  ]);
  // Items are rows but records are vouchers: the two rows of voucher 9 are valid and make one
  // record.
  expect(result).toMatchObject({ total: 6, validCount: 2, invalidCount: 4, recordCount: 1, mayProceed: true });

  // A sales number used on both sides of 1 April is refused by its date alone, though the party
  // differs too. Purchase bills with one number from two parties are two records.
  const restarted = table("voucher", "2025-03-31,1,A,9000000001,,X,1,1", "2025-04-01,1,B,9000000002,,X,1,1");
  expect(places(checks.voucher(restarted))).toEqual(["2 voucher_date"]);
  const bills = table("voucher", "2025-04-30,77,A,9000000001,,X,1,1", "2025-05-30,77,B,9000000002,,X,1,1");
  expect(checkVoucherFile(bills, "purchase_invoice", books)).toMatchObject({ errors: [], recordCount: 2 });
});

test("memberships need a plan and numbers of their own", () => {
  const row = "1001,2025-04-01,A,9000000001,,,,100,,,";
  // The blank before the second number must not hide the duplicate.
  const twice = checks.membership(table("membership", row, ` ${row}`));
  expect(places(twice)).toEqual(["1 subscription_number", "2 subscription_number"]);
  // Both rows are right in themselves and share one number: one valid item, and 2 - 1 = 1 invalid,
  // which bars the file.
  expect(twice).toMatchObject({ validCount: 1, invalidCount: 1, mayProceed: false });
  expect(places(checkMembershipFile(table("membership", row), { package: gym.package }, taxes, []))).toEqual([
    "1 plan_code",
  ]);
  // The first row has a wrong number, date and payment, the second leaves number and date blank.
  const typed = checks.membership(
    table("membership", "GYM-1,01/12/2026,A,9000000001,,,,100,,,Paid", ",,A,9000000001,,,,1"),
  );
  expect(typed.errors.map(({ Message }) => Message)).toEqual([
    "Subscription Number should only contain digits!",
    "Date must be in the format YYYY-MM-DD",
    "Is Paid should be yes or no!",
    "Required",
    "Required",
  ]);
});

test("a lead's note of question marks alone is refused, and a question is not", () => {
  const file = read(
    csvOf("lead", ["A,9000000001,,,,,Call again??,", "B,9000000002,,,,,Yes,????? ???"], "notes", "Notes1 "),
  );
  // The refused text stands in the second notes column, yet the error is reported under `notes`.
  expect(places(checkLeadFile(file, new Set(), new Set()))).toEqual(["2 notes"]);
});

test("leads are checked against the catalogue, the parties and each other", () => {
  const file = table(
    "lead",
    "A, 9000000001 , YES ,Not  Interested,, GYM",
    "B,9000000002,2,open,2025-13-01,X",
    "C,9000000002",
  );
  // The first row passes despite odd case and blanks. The second and third share a number that is
  // also a party's, so each gets two errors for `mobile`.
  expect(places(checkLeadFile(file, new Set(["gym"]), new Set(["9000000002"])))).toEqual([
    "2 status",
    "2 lead_status",
    "2 followup_date",
    "2 product_code",
    "2 mobile",
    "2 mobile",
    "3 mobile",
    "3 mobile",
  ]);
});
