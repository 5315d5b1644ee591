/*
 * Lays out an invoice in two parts: a header marked to repeat, with the business, the document's
 * details and both addresses, and a body with all the rest. Taxes, charges and round-off have no
 * table of their own here. Goods adds them as extra rows to the table of items, so that its amount
 * column runs down from the lines to the grand total in the foot. The tax table and the tax in
 * words follow only if there is tax.
 */
import { numberInWords } from "#shared/printing/amountInWords.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  amountInRupeesWords,
  cityLine,
  DECLARATION,
  inBrackets,
  joined,
  labelled,
  placeText,
} from "../../model/format.ts";
import type { Invoice, InvoiceLine, Recipient } from "../../model/invoice.ts";
import { chargedTaxes, printedDate } from "../../model/rows.ts";
import { TaxTable } from "../../sheets/TaxTable.tsx";
import { addressees, type LayoutProps, rowsToTotal, wholeDiscount } from "../figures.ts";
import { Logo, Pairs, ScanToPay, Section, Signatory, TextSection } from "./blocks.tsx";
import classes from "./layouts.module.css";
import { describe, type ExtraRow, fillerRows, type ItemColumn, ItemTable, moneyOf, noted } from "./tables.tsx";

/**
 * With a total of 1000, nothing paid is Unpaid, 400 is Partially and 1000 or more is Paid. The
 * first test comes before the comparison, so an invoice over 0 without a payment is Unpaid and not
 * Paid.
 */
function statusOf({ totals: { paid, grand } }: Invoice): string {
  if (paid <= 0) return "Unpaid";
  return grand !== 0 && paid >= grand ? "Paid" : "Partially";
}

/**
 * GSTIN and PAN belong to the party and stand under both addresses. The phone is the address's
 * own, but it is printed only if the party has one as well. Pairs leaves out what is empty.
 */
function Addressee({ invoice: { party }, heading, address }: LayoutProps & { heading: string; address: Recipient }) {
  // The party's place of supply decides whether a code is printed at all, and the address which
  // one. With 27 for the party, an address in 24 prints 24 and one without a code prints 27;
  // without a code for the party there is none.
  const stateCode = party.placeOfSupply.code && (address.state.code || party.placeOfSupply.code);
  return (
    <Section heading={heading}>
      <p>{address.name}</p>
      <p>{address.contact}</p>
      <p>{address.street && `${joined(", ", address.street, address.city)},`}</p>
      <Pairs
        details={[
          ["Pincode :", address.pincode],
          ["Contact No :", party.phone && address.phone],
        ]}
      />
      <Pairs
        details={[
          ["State :", address.state.name],
          ["State Code :", stateCode],
        ]}
      />
      <Pairs
        details={[
          ["GSTIN :", party.gstin],
          ["PAN :", party.pan],
        ]}
      />
    </Section>
  );
}

/**
 * Takes only the addresses from addressees and sets its own headings.
 */
function PrintHeader({ invoice }: LayoutProps) {
  // The due date can be missing. It is then passed on as an empty text and not formatted, which
  // makes Pairs drop the whole entry.
  const { business, dueDate } = invoice;
  const { billing, shipping } = addressees(invoice);
  const ids = [
    labelled("Phone: ", business.phone),
    labelled("GSTIN: ", business.gstin),
    labelled("PAN:", business.pan),
  ];
  return (
    <header data-repeats>
      <div className={classes.letterhead}>
        <div>
          <Logo invoice={invoice} width={100} />
        </div>
        <div>
          <h2>{business.name}</h2>
          <p>{business.street}</p>
          <p>{cityLine(business)}</p>
          <b>{joined(" | ", ...ids)}</b>
        </div>
      </div>
      <h2>{invoice.title || "Tax Invoice"}</h2>
      <Pairs
        details={[
          ["Invoice No :", invoice.number],
          ["Reference :", invoice.reference],
          ["Date :", printedDate(invoice.date)],
          ["Due On :", dueDate ? printedDate(dueDate) : ""],
          ["Payment Status :", statusOf(invoice)],
          ["Place of supply :", placeText(invoice.placeOfSupply)],
        ]}
      />
      <div className={classes.halves}>
        <Addressee invoice={invoice} heading="Bill To:" address={billing.address} />
        <Addressee invoice={invoice} heading="Ship To:" address={shipping.address} />
      </div>
    </header>
  );
}

function Goods({ invoice }: LayoutProps) {
  const { taxable, tax, quantity, grand } = invoice.totals;
  const money = moneyOf(invoice);
  // The HSN has no column in this layout, so it goes on a second line of the description, with a
  // dash where it is not set.
  const nameOf = (line: InvoiceLine) => `${describe(invoice, line)}\nHSN : ${line.hsn || "-"}`;
  // The keys matter beyond this list: the extra rows below put their amounts into the columns by
  // the keys "name" and "amount". Renaming one here means renaming it there.
  const columns: (ItemColumn | false)[] = [
    { key: "serial", head: "Sl", cell: (line) => line.serial },
    { key: "name", head: "Description of Goods", cell: nameOf, foot: "Total" },
    { key: "quantity", head: "Qty", cell: (line) => line.quantity, foot: quantity },
    { key: "rate", head: "Unit Rate", cell: (line) => money(line.price) },
    { key: "taxRate", head: "GST %", cell: (line) => `${line.taxRate}%` },
    tax > 0 && { key: "tax", head: "Tax", cell: (line) => money(line.tax) },
    wholeDiscount(invoice) > 0 && {
      key: "discount",
      head: "Disc",
      cell: (line) => noted(money(line.discount), inBrackets(line.discountPercent)),
    },
    { key: "unit", head: "Per", cell: (line) => line.unit },
    { key: "amount", head: "Amount", cell: (line) => money(line.total), foot: money(grand) },
  ];
  // These rows continue the sum under the lines. The taxable value stands alone in the amount
  // column without a label, then come the adjustments, each with its name under the description. A
  // taxable value of 1000 and a tax row of 180 lead to 1180 in the foot. The filler rows only keep
  // the groups apart.
  const extraRows: ExtraRow[] = [
    ...fillerRows(2),
    { kind: "taxable", cells: { amount: money(taxable) } },
    ...fillerRows(3),
    ...rowsToTotal(invoice, { roundOff: "ROUND OFF" }).map(
      ({ label, amount }): ExtraRow => ({ kind: "adjustment", cells: { name: label, amount: money(amount) } }),
    ),
    ...fillerRows(6),
  ];
  return <ItemTable invoice={invoice} columns={columns} extraRows={extraRows} repeats />;
}

const taxHeads = { code: "HSN", taxable: "Taxable", rate: "Rate", amount: "Amount", tax: "Total Tax", total: "Total" };

/**
 * TextSection draws nothing for an empty text, so the "N/A" is what keeps the terms and their
 * heading on a document without terms. The bank details appear as soon as one field of the account
 * is set, and then with all four labels.
 */
function Closing({ invoice }: LayoutProps) {
  const { account } = invoice;
  const bankLines = [
    `Account No: ${account.number}`,
    `IFSC Code: ${account.ifsc}`,
    `Bank Name: ${account.bank}`,
    `Branch Name: ${account.branch}`,
  ];
  return (
    <div className={classes.halves} data-whole>
      <div className={classes.stack}>
        <TextSection heading={translate("Terms and Conditions")} text={invoice.terms || "N/A"} />
        <TextSection heading={translate("Declaration")} text={DECLARATION} />
      </div>
      <div className={classes.stack}>
        {Object.values(account).some(Boolean) && (
          <TextSection heading={translate("Bank Details")} text={bankLines.join("\n")} />
        )}
        <ScanToPay invoice={invoice} heading={translate("Scan To Pay")} />
        <Signatory invoice={invoice} text={`${translate("Authorized Signatory For")} ${invoice.business.name}`} />
      </div>
    </div>
  );
}

/** Ruled and boxed like a ledger. Its upper part heads every printed page. */
export function Theme3({ invoice }: LayoutProps) {
  // The two amounts in words are built differently. numberInWords gives the bare number, so
  // "Rupees Only" is added to it, while amountInRupeesWords already names rupees and paise and
  // ends in "Only".
  const { tax, grand } = invoice.totals;
  return (
    <article className={`${classes.layout} ${classes.theme3}`}>
      <PrintHeader invoice={invoice} />
      <div>
        <Goods invoice={invoice} />
        <div className={classes.words} data-whole>
          <TextSection heading="Amount Chargeable (in words):" text={`${numberInWords(grand)} Rupees Only`} />
          <i>E. & O.E</i>
        </div>
        {tax > 0 && (
          <>
            <TaxTable
              invoice={invoice}
              taxes={chargedTaxes(invoice)}
              heads={taxHeads}
              noRate="0%"
              className={classes.taxes}
            />
            <p className={classes.words} data-whole>{`Tax Amount (in words) : ${amountInRupeesWords(tax)}`}</p>
          </>
        )}
        <Closing invoice={invoice} />
      </div>
    </article>
  );
}
