/*
 * Draws the sections of a membership's bill as markup, leaving the tables of lines and of taxes to
 * other code. The exported blocks take the same bill, read what they need from its invoice and
 * keep no state, so a sheet can place them in the order it likes. Headings and labels are
 * translated while drawing. Bank, Upi and Terms draw nothing when the invoice lacks their data,
 * heading included. TotalsList is the one block that works with rows of amounts, which it gets
 * from the row builders and puts around the grand total.
 */
import { Image } from "@mantine/core";
import type { ReactNode } from "react";
import { upiPaymentLink } from "#shared/printing/upi.ts";
import { edition } from "#ui/core/branding/edition.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { QrCode } from "#ui/core/kit/images/QrCode.tsx";
import { translate } from "#ui/i18n/index.ts";
import { addressLine, currencyWords, deliveryAddress, joined, wholeAddress } from "../../model/format.ts";
import type { Recipient, TaxIds } from "../../model/invoice.ts";
import { type Detail, filled, printedDate } from "../../model/rows.ts";
import { type AmountRow, paymentRows, rowsFromTaxable } from "./amountRows.ts";
import type { BillProps } from "./bill.ts";
import classes from "./MembershipSheet.module.css";

/**
 * The title is passed untranslated, since it is translated here, once for the heading and once for
 * the name that screen readers announce.
 */
function Block({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={translate(title)} data-whole>
      <h3>{translate(title)}</h3>
      {children}
    </section>
  );
}

/** Labelled values; one that is not set leaves its line out. */
function Details({ details, className }: { details: Detail[]; className?: string }) {
  // The label is the React key too, so two details in one list must not share a label. A list with
  // nothing set still draws an empty dl, which is why Bank checks the length itself.
  return (
    <dl className={className}>
      {filled(details).map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt> <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * Missing IDs become empty strings, which Details then leaves out. The shipping address is given
 * no IDs, for instance, so at most its phone number is shown.
 */
const contactOf = (phone: string, ids?: TaxIds): Detail[] => [
  [`${translate("Phone")} :`, phone],
  [`${translate("GSTIN")} :`, ids?.gstin ?? ""],
  [`${translate("PAN Number")} :`, ids?.pan ?? ""],
];

/**
 * The business is passed twice to contactOf because it holds both the phone number and the tax
 * IDs. The logo's box comes from the layout, 120 by 100 for "Default", and "contain" fits the
 * picture into it without distortion.
 */
export function Business({ invoice: { business, pictures }, layout }: BillProps) {
  return (
    <div className={classes.business}>
      {pictures.logo && <Image src={pictures.logo} alt={translate("Logo")} fit="contain" {...layout.logo} />}
      <div>
        <h2>{business.name}</h2>
        {wholeAddress(business)}
        <Details details={contactOf(business.phone, business)} />
      </div>
    </div>
  );
}

/**
 * The subscription number is a prop of its own because BillProps does not carry it.
 */
export function Facts({ invoice, layout, subscriptionNumber }: BillProps & { subscriptionNumber: string }) {
  const subscription: Detail = [translate("Subscription No"), subscriptionNumber];
  const date: Detail = [translate("Invoice Date"), printedDate(invoice.date)];
  // The open layout puts the date before the subscription number, the ruled ones after it. An
  // invoice without a due date gets an empty value, so that line disappears instead of printing a
  // bad date.
  const details: Detail[] = [
    [translate("Invoice No"), invoice.number],
    [translate("Reference"), invoice.reference],
    ...(layout.look === "open" ? [date, subscription] : [subscription, date]),
    [translate("Due Date"), invoice.dueDate ? printedDate(invoice.dueDate) : ""],
  ];
  // The open layout puts a colon after each label, in place of the full stop that some end in.
  const shown = details.map(
    ([label, value]): Detail => [layout.look === "open" ? label.replace(/\.$/, "") : label, value],
  );
  return <Details className={classes.facts} details={shown} />;
}

/**
 * A nameless address shows "-" so that the block keeps its first line. Leave out the IDs for an
 * address that should not show GSTIN and PAN.
 */
function Addressee({ title, address, ids }: { title: string; address: Recipient; ids?: TaxIds }) {
  return (
    <Block title={title}>
      <b>{address.name || "-"}</b>
      <div>{address.contact}</div>
      <div>{addressLine(address)}</div>
      <Details details={contactOf(address.phone, ids)} />
    </Block>
  );
}

/** A group has no member of its own, so its members are named one under the other. */
export function Parties({ invoice }: BillProps) {
  // A single member wins over the list. Group names are joined by line breaks, which HTML would
  // run together into one line, so the look depends on the "lines" class. A group passes an empty
  // phone number and so gets no contact line.
  const { billTo, party, member, members } = invoice;
  return (
    <div className={classes.columns}>
      <Addressee title="BILL TO" address={billTo} ids={party} />
      <Addressee title="SHIP TO" address={deliveryAddress(invoice)} />
      {(member || members.length > 0) && (
        <Block title="Member">
          <b className={classes.lines}>{member ? member.name || "-" : members.map(({ name }) => name).join("\n")}</b>
          <Details details={contactOf(member?.mobile ?? "")} />
        </Block>
      )}
    </div>
  );
}

export const AmountInWords = ({ invoice }: BillProps) => (
  <Block title="TOTAL AMOUNT (IN WORDS)">{currencyWords(invoice.totals.grand)}</Block>
);

export function Bank({ invoice: { account } }: BillProps) {
  // The details are filtered here, before Details does the same, because the heading must go as
  // well when no account is saved.
  const details = filled([
    [translate("Name:"), account.holder],
    [translate("IFSC Code:"), account.ifsc],
    [translate("Account No:"), account.number],
    [translate("Bank:"), joined(", ", account.bank, account.branch)],
  ]);
  return (
    details.length > 0 && (
      <Block title="BANK DETAILS">
        <Details className={classes.bank} details={details} />
      </Block>
    )
  );
}

/**
 * The QR code holds a link made from the UPI ID alone; the invoice's amount is not passed to it.
 */
export function Upi({ invoice: { upiId } }: BillProps) {
  return (
    upiId && (
      <div className={classes.upi} data-whole>
        <Block title="PAYMENT QR CODE">
          <div>{`${translate("UPI ID")}:`}</div>
          {upiId}
        </Block>
        <QrCode text={upiPaymentLink(upiId)} size={90} />
      </div>
    )
  );
}

export function Terms({ invoice: { terms } }: BillProps) {
  return (
    terms && (
      <Block title="TERMS AND CONDITIONS">
        <div className={classes.lines}>{terms}</div>
      </Block>
    )
  );
}

/**
 * Without a saved picture an empty box stands above the caption instead, in the place of the
 * signature.
 */
export function Signature({ invoice: { business, pictures } }: BillProps) {
  return (
    <div className={classes.signature} data-whole>
      {pictures.signature ? (
        <Image src={pictures.signature} alt={translate("signature")} w={200} h={60} fit="contain" />
      ) : (
        <div className={classes.blank} />
      )}
      <div>{translate("Authorized Signatory For")}</div>
      <b>{business.name}</b>
      <footer>
        {translate("Invoice created using")}
        <Image src={edition.logo} alt={edition.title} w="auto" maw={80} h={25} fit="contain" />
      </footer>
    </div>
  );
}

/** The totals of the open layout, which has no table of taxes. */
export function TotalsList(bill: BillProps) {
  const { invoice } = bill;
  // The row is kept in a variable because the markup below finds it by identity. Building it
  // inside the list would lose the "total" mark, and comparing labels or amounts could hit another
  // row.
  const total: AmountRow = [translate("TOTAL AMOUNT"), invoice.totals.grand];
  // The order follows the sum: from the taxable value through taxes, cess and adjustments to the
  // grand total, then what was paid. With nothing paid the balance row is missing, and a negative
  // balance is shown as 0.
  const rows: AmountRow[] = [
    ...rowsFromTaxable(bill),
    total,
    ...paymentRows(invoice, [translate("Recieved Amount"), translate("amountOwed")]),
  ];
  return (
    <table className={classes.totals}>
      <tbody>
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: several lines may have the same rate of cess
          <tr key={index} data-kind={row === total ? "total" : undefined}>
            <td>{row[0]}</td>
            <td>
              <PriceText price={row[1]} />
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
