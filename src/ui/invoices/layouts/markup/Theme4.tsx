/*
 * Lays out an invoice as a single article whose colours come from the invoice itself. The items
 * and the totals are two separate tables, both built from lists in which false marks a column or
 * row that does not apply. The shared blocks around them draw nothing where their data is not set,
 * so most need no condition here.
 */
import type { CSSProperties } from "react";
import { numberInWords } from "#shared/printing/amountInWords.ts";
import { translate } from "#ui/i18n/index.ts";
import { addressLine, inBrackets, labelled } from "../../model/format.ts";
import type { Invoice, InvoiceLine, Recipient, TaxIds } from "../../model/invoice.ts";
import { addressees, type LayoutProps, rowsToTotal, totalsRow, wholeDiscount } from "../figures.ts";
import {
  Bank,
  BusinessRow,
  Logo,
  NotesAndTerms,
  Pairs,
  ScanToPay,
  Section,
  Signatory,
  TextSection,
} from "./blocks.tsx";
import classes from "./layouts.module.css";
import { describe, type ItemColumn, ItemTable, moneyOf, noted, TotalsTable } from "./tables.tsx";
import { wordedDetails } from "./wording.ts";

/**
 * Tax and discount get a column only if their total is above zero. The word "Total" is the foot of
 * the price column, directly before the summed columns, and the price itself is not summed.
 */
function columnsOf(invoice: Invoice): (ItemColumn | false)[] {
  const { tax, grand } = invoice.totals;
  const [money, discount] = [moneyOf(invoice), wholeDiscount(invoice)];
  // The HSN is a note under the name and has no column of its own.
  const nameOf = (line: InvoiceLine) => noted(<b>{describe(invoice, line)}</b>, labelled("HSN : ", line.hsn));
  return [
    { key: "serial", head: "S.No.", cell: (line) => line.serial },
    { key: "name", head: "Item\nDescription", cell: nameOf },
    { key: "quantity", head: "Qty\nUoM", cell: (line) => noted(line.quantity, line.unit) },
    { key: "rate", head: "Price\n(₹)", cell: (line) => money(line.price), foot: "Total" },
    tax > 0 && {
      key: "tax",
      head: "UNIT TAX (₹)\nGST@",
      cell: (line) => noted(money(line.tax), inBrackets(line.taxRate)),
      foot: money(tax),
    },
    discount > 0 && {
      key: "discount",
      head: "Disc (₹)",
      // This is the discount of the line alone. The foot also holds a discount on the whole
      // voucher and can be higher than the cells above it.
      cell: (line) => noted(money(line.discount), inBrackets(line.discountPercent)),
      foot: money(discount),
    },
    { key: "amount", head: "Amount\n(₹)", cell: (line) => money(line.total), foot: money(grand) },
  ];
}

/**
 * Tax ids are optional because only the client's side is given them; the shipping side leaves them
 * out. The phone comes from the address, so the two sides can show different numbers.
 */
function Addressee({ heading, address, ids }: { heading: string; address: Recipient; ids?: TaxIds }) {
  return (
    <Section heading={heading}>
      <p>{address.name || "N/A"}</p>
      <p>{address.contact}</p>
      <p>{addressLine(address)}</p>
      {ids && (
        <Pairs
          details={[
            ["GSTIN:", ids.gstin],
            ["PAN:", ids.pan],
          ]}
        />
      )}
      <Pairs details={[["Phone No:", address.phone]]} />
    </Section>
  );
}

function Totals({ invoice }: LayoutProps) {
  const { taxable, grand, balance } = invoice.totals;
  const discount = wholeDiscount(invoice);
  // The rows from the taxable value to "Total" add up, as in 900 and a tax of 162 to 1062. "Total
  // Discount" stands below them because it is only told and must not be counted again. "Amount
  // Payable" is the balance and is printed even if nothing has been paid yet.
  const rows = [
    totalsRow("taxable", "Total Taxable Value", taxable),
    ...rowsToTotal(invoice),
    totalsRow("total", "Total", grand),
    discount > 0 && totalsRow("wholeDiscount", "Total Discount", discount),
    totalsRow("payable", "Amount Payable", balance),
  ];
  return <TotalsTable invoice={invoice} rows={rows} />;
}

/** A striped table in the business's accent colour. */
export function Theme4({ invoice }: LayoutProps) {
  const { billing, shipping } = addressees(invoice);
  // React hands names that start with two dashes to the browser as custom properties, where the
  // stylesheet can read them. CSSProperties does not know such names, hence the cast.
  const colours = { "--accent": invoice.accent, "--tint": invoice.tint } as CSSProperties;
  // The number stands in the header, so the details beside the business do not add it. Near the
  // end, "2 / 4" means two lines with a total quantity of 4.
  return (
    <article className={`${classes.layout} ${classes.theme4}`} style={colours}>
      <p className={classes.copy}>Original for Recipient</p>
      <div className={classes.halves}>
        <div>
          <Logo invoice={invoice} width={100} />
        </div>
        <header>
          <span>{invoice.title || "TAX INVOICE"}</span>
          <b>{invoice.number}</b>
        </header>
      </div>
      <BusinessRow invoice={invoice} details={wordedDetails(invoice, translate("Issue Date"))} />
      <hr />
      <div className={`${classes.halves} ${classes.clients}`}>
        <Addressee heading="Client Name" address={billing.address} ids={invoice.party} />
        <Addressee heading="Ship To" address={shipping.address} />
      </div>
      <ItemTable invoice={invoice} columns={columnsOf(invoice)} />
      <div className={classes.halves} data-whole>
        <Bank invoice={invoice} />
        <Totals invoice={invoice} />
      </div>
      <TextSection heading="Total Value (in words):" text={`${numberInWords(invoice.totals.grand)} Only`} />
      <Pairs details={[["Total Items / Qty:", `${invoice.lines.length} / ${invoice.totals.quantity}`]]} />
      <hr />
      <ScanToPay invoice={invoice} />
      <div className={classes.halves} data-whole>
        <NotesAndTerms invoice={invoice} />
        <Signatory invoice={invoice} />
      </div>
    </article>
  );
}
