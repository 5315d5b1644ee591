/*
 * Checks that an invoice raised by completing a job leaves the same books as one typed into the
 * sale form. Each way runs in its own fresh business with the same products, buyer and part
 * payment, then reads the ledger, day book and GSTR-1 return. The results are turned into text
 * with the varying ids, numbers and times masked, and the two texts must match exactly.
 */
import { expect, test } from "vitest";
import { homeStateOf } from "#shared/gst/states.ts";
import { taxes } from "#shared/gst/taxes.ts";
import { today } from "#shared/time/dates.ts";
import { dataOf } from "#testing/backend.ts";
import { partyForm, productForm } from "#testing/books.ts";
import { jobRequests } from "#testing/jobs.ts";
import { createReportStore } from "#testing/reports.ts";
import { businessForm } from "#testing/server.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { settingsReceived } from "#ui/core/settings/settingsSlice.ts";
import { newBill } from "../vouchers/sale/bill.ts";
import { cartItemFromProduct } from "../vouchers/sale/cartItems.ts";
import { finishSale } from "../vouchers/sale/finishSale.ts";
import { setParty } from "../vouchers/sale/header.ts";
import { addItem, changeLine } from "../vouchers/sale/lines.ts";
import { readGstr1Json } from "./gst/gstr1/readReturn.ts";

const settings = { gstin: businessForm.gstin };
const rules = { taxList: taxes, isGstEnabled: true, homeState: homeStateOf(settings), priceListItems: [] };

/** The books of a fresh business after one repair with three belts, of which 100 is paid. */
async function booksAfter(way: "job" | "form", buyer: { gstin?: string; place_of_supply?: number }) {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const { api } = terminal;
  // Starts from the common product form; the fields given last override its values.
  const product = async (name: string, fields: object) =>
    dataOf(await api.createProduct({ products: { ...productForm(name, 0), unit: "PCS", ...fields } }));
  const repair = await product("Repair", {
    type: "service",
    hsn: 9987,
    sale_price: 499.99,
    tax_code: "GST_18",
    is_tax_included: 1,
  });
  // The repair's price includes its tax and the belt's does not, so both ways of computing tax
  // enter the comparison.
  const belt = await product("Belt", { hsn: 4010, sale_price: 33.35, tax_code: "GST_28_CESS_12", is_tax_included: 0 });
  const party = dataOf(await api.saveParty({ ...partyForm("Asha"), phone_number: "9000000001", ...buyer }));
  await terminal.pushed();

  if (way === "job") {
    const jobs = jobRequests(server.owner);
    const { id } = await jobs.create({ party_id: party.id, product_id: repair.id });
    await jobs.use(id, belt.id, 3);
    // The payment needs the voucher id that completing the job returns, so the belts must be used
    // and the status set before it.
    await jobs.pay((await jobs.setStatus(id, "completed")).voucher_id, 100);
  } else {
    let bill = setParty({ ...newBill("sales_invoice"), voucher_number: "S1" }, party, rules);
    for (const sold of [repair, belt]) bill = addItem(bill, cartItemFromProduct(sold, "sales_invoice"), rules);
    // Raises the belt, the second line added, to the three pieces that the job uses, and enters
    // the same 100 as paid.
    bill = { ...changeLine(bill, 2, { quantity: 3 }, rules), payment: { ...bill.payment, amount: 100 } };
    dataOf(await api.saveSalesOrder(finishSale(bill, { settings, userId: 1 })));
  }
  await terminal.reconcile();

  // Both ways sell today, so a period of one day covers the whole of the books.
  const day = { startDate: today(), endDate: today() };
  const store = createReportStore(api);
  store.dispatch(settingsReceived(settings));
  const books = {
    ledger: dataOf(await api.getPartyLedgerReport({ ...day, partyData: party.id })).ledger,
    dayBook: dataOf(await api.getDayBookReport({ ...day, reportType: "" })),
    gstr1: JSON.parse((await store.dispatch(readGstr1Json(day))).text),
  };
  // Ids, document numbers and times of day are each business's own.
  return JSON.stringify(books, null, 1).replace(/\d{15,}|"(S1|[A-Z]+\/[^"]+)"|T\d\d:[\d:.]+Z/g, "#");
}

test.each([
  ["a registered buyer within the state", { gstin: "33AAAAA0000A1Z5", place_of_supply: 33 }],
  ["a registered buyer of another state", { gstin: "29BBBBB0000B1Z5" }],
  ["a consumer of another state", { place_of_supply: 29 }],
])("ledger, day book and GSTR-1 show a job's invoice like a typed one, for %s", async (_, buyer) => {
  // 640.06 is the invoice total: 499.99 with tax included, plus three belts at 33.35, which is
  // 100.05 and with 28% and 12% on top 140.07. Looking for it first keeps two equally empty books
  // from passing as equal.
  const typed = await booksAfter("form", buyer);
  expect(typed).toContain("640.06");
  expect(await booksAfter("job", buyer)).toBe(typed);
});
