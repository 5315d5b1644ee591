/*
 * Lays out an invoice as a single article, from the blocks and tables that the markup layouts
 * share. The columns and the rows of totals are lists chosen from the invoice's totals, in which
 * false stands for an entry that this invoice does not need. The amounts come ready from the
 * invoice and the shared figures; here they are only picked, ordered and labelled.
 */
import type { ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";
import { addressLine, currencyWords, inBrackets, labelled, printedNumber } from "../../model/format.ts";
import type { Invoice, Recipient } from "../../model/invoice.ts";
import { hasAccount, settledRows, taxableRows } from "../../model/rows.ts";
import { addressees, type LayoutProps, rowsToTotal, totalsRow, wholeDiscount } from "../figures.ts";
import { Bank, BusinessRow, Logo, NotesAndTerms, ScanToPay, Section, Signatory, TextSection } from "./blocks.tsx";
import classes from "./layouts.module.css";
import { describe, fillerRows, type ItemColumn, ItemTable, moneyOf, noted, TotalsTable } from "./tables.tsx";
import { documentLabels, wordedDetails } from "./wording.ts";

/**
 * A shorter table is filled up with empty rows: one line asks for two of them, three lines for
 * none. With more lines the difference goes below zero, so fillerRows has to accept a negative
 * count.
 */
const FEWEST_ROWS = 3;

/**
 * The feet come from the invoice's totals and are not added up from the cells. Tax, cess and
 * discount have a column only if their total is above zero.
 */
function columnsOf(invoice: Invoice): (ItemColumn | false)[] {
  const { tax, cess, quantity, grand } = invoice.totals;
  const [money, discount] = [moneyOf(invoice), wholeDiscount(invoice)];
  const withRate = (amount: number, rate: number) => noted(money(amount), inBrackets(rate));
  return [
    {
      key: "name",
      head: "DESCRIPTION",
      cell: (line) => `${line.serial} .  ${describe(invoice, line)}`,
      foot: "SUB TOTAL",
    },
    { key: "hsn", head: "HSN", cell: (line) => line.hsn || "-" },
    { key: "rate", head: "UNIT RATE", cell: (line) => money(line.price) },
    discount > 0 && {
      key: "discount",
      head: "DISC.",
      // The cell holds the line's own discount, while the foot also counts what was taken off the
      // voucher as a whole. The foot can therefore be more than the sum of its column.
      cell: (line) => withRate(line.discount, line.discountPercent),
      foot: money(discount),
    },
    tax > 0 && { key: "tax", head: "TAX", cell: (line) => withRate(line.tax, line.taxRate), foot: money(tax) },
    cess > 0 && { key: "cess", head: "CESS", cell: (line) => withRate(line.cess, line.cessRate), foot: money(cess) },
    { key: "quantity", head: "QTY", cell: (line) => line.quantity, foot: printedNumber(quantity) },
    { key: "amount", head: "AMOUNT", cell: (line) => money(line.total), foot: money(grand) },
  ];
}

/**
 * The phone is handed over apart from the address, since both addressees print the party's number
 * and not one from their address.
 */
interface AddresseeProps {
  heading: string;
  address: Recipient;
  phone: string;
  children?: ReactNode;
}

function Addressee({ heading, address, phone, children }: AddresseeProps) {
  return (
    <Section heading={heading}>
      <b>{address.name}</b>
      <p>{address.contact}</p>
      <p>{addressLine(address)}</p>
      <p>{labelled("Phone : ", phone)}</p>
      {children}
    </Section>
  );
}

/**
 * Attributes, GSTIN and PAN are passed as children of the billing side only, so they are not
 * repeated under the shipping address. For a purchase, addressees changes the headings to BILL
 * FROM and SHIP FROM.
 */
function Parties({ invoice }: LayoutProps) {
  const { party, attributes } = invoice;
  const { billing, shipping } = addressees(invoice);
  return (
    <div className={classes.halves}>
      <Addressee {...billing} phone={party.phone}>
        <dl className={classes.tiles}>
          {attributes.map(({ name, value }) => (
            <div key={name}>
              <dt>{translate(name)}</dt>
              <dd>{value || "-"}</dd>
            </div>
          ))}
        </dl>
        <p>{labelled("GSTIN : ", party.gstin)}</p>
        <p>{labelled("PAN Number : ", party.pan)}</p>
      </Addressee>
      <Addressee {...shipping} phone={party.phone} />
    </div>
  );
}

function WordsAndTotals({ invoice }: LayoutProps) {
  const { grand, paid, balance } = invoice.totals;
  // The order is that of the sum: taxable value, what is added or taken off, then the total, and
  // below it what has been settled. A balance is shown only once something was paid, and not below
  // zero: -100 is printed as 0.
  const rows = [
    ...taxableRows(invoice, "Taxable Value"),
    ...rowsToTotal(invoice),
    totalsRow("total", "TOTAL", grand),
    ...settledRows(invoice, "Recieved"),
    paid !== 0 && totalsRow("balance", "Balance", Math.max(0, balance)),
  ];
  return (
    <div className={classes.wideAndNarrow} data-whole>
      <TextSection heading="TOTAL AMOUNT (IN WORDS)" text={currencyWords(grand)} />
      <TotalsTable invoice={invoice} rows={rows} />
    </div>
  );
}

/** An open page with grey bands over and under its lines. */
export function Theme1({ invoice }: LayoutProps) {
  const { heading, number } = documentLabels[invoice.type];
  // Only a sales invoice may carry a title of its own, with the usual heading where that is empty,
  // and the note on the recipient's copy. Any other type is headed by its translated name,
  // whatever its title says.
  const isSale = invoice.type === "sales_invoice";
  // Bank and ScanToPay each draw nothing if their data is not set. The condition around them is
  // still needed, or an invoice with neither would show an empty frame.
  return (
    <article className={`${classes.layout} ${classes.theme1}`}>
      <header>
        <b>{isSale ? invoice.title || heading : translate(heading)}</b>
        {isSale && <span>ORIGINAL FOR RECIPIENT</span>}
      </header>
      <Logo invoice={invoice} width={150} />
      <BusinessRow invoice={invoice} details={[[translate(number), invoice.number], ...wordedDetails(invoice)]} />
      <hr />
      <Parties invoice={invoice} />
      <ItemTable
        invoice={invoice}
        columns={columnsOf(invoice)}
        extraRows={fillerRows(FEWEST_ROWS - invoice.lines.length)}
      />
      <WordsAndTotals invoice={invoice} />
      <hr />
      <div className={classes.wideAndNarrow} data-whole>
        {(hasAccount(invoice.account) || invoice.upiId) && (
          <div className={`${classes.halves} ${classes.framed}`}>
            <Bank invoice={invoice} />
            <ScanToPay invoice={invoice} size={60} />
          </div>
        )}
        <Signatory invoice={invoice} />
      </div>
      <NotesAndTerms invoice={invoice} />
    </article>
  );
}
