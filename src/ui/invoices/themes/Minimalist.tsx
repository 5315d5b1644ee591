/*
 * Lays out one copy of an invoice on white A4 paper, with accent colour kept to the items table
 * and the amount payable. MinimalistCopy puts the parts under each other: header, parties, items,
 * a block of bank details and totals, the payment code and the signed terms. Unlike a layout in
 * chunks, the items form a single table, and blocks that must not be torn apart are marked so.
 * Money in the table is formatted here, without a currency sign.
 */
import { Text, View } from "@react-pdf/renderer";
import { SignedTerms } from "../blocks/closing.tsx";
import { accentedDescription, columnTotals, itemColumns } from "../blocks/itemColumns.ts";
import { A4Page, type CopyProps } from "../blocks/pages.tsx";
import {
  AddressBlock,
  BusinessColumns,
  CustomAttributesBlock,
  Logo,
  PartyColumns,
  stateDetails,
} from "../blocks/parties.tsx";
import { BankDetails, ScanToPay } from "../blocks/payment.tsx";
import { bold, row, rule, sized, spread } from "../blocks/styles.ts";
import { FootRow, Table, type TableLook } from "../blocks/table.tsx";
import { Labelled } from "../blocks/text.tsx";
import { TotalsColumn } from "../blocks/totals.tsx";
import { addressLine, currencyWords } from "../model/format.ts";
import type { Invoice, Recipient } from "../model/invoice.ts";
import { bankDetails, type Detail, detailsUnderNumber, filled } from "../model/rows.ts";

/**
 * The automatic left margin pushes the title to the right edge even when there is no logo to hold
 * the other side. An invoice without a title is headed "TAX INVOICE".
 */
function MinimalistHeader({ invoice, copyLabel }: CopyProps) {
  return (
    <View style={{ borderBottom: rule(), paddingBottom: 10, marginBottom: 10 }}>
      <View style={spread}>
        <Logo invoice={invoice} />
        <View style={{ width: "50%", marginLeft: "auto" }}>
          <Text style={{ textAlign: "right" }}>{copyLabel}</Text>
          <View style={{ ...spread, ...sized(14), ...bold, marginTop: 8 }}>
            <Text>{invoice.title || "TAX INVOICE"}</Text>
            <Text>{invoice.number}</Text>
          </View>
        </View>
      </View>
      <BusinessColumns
        invoice={invoice}
        phoneLabel="Phone No : "
        details={detailsUnderNumber(invoice, "D - MMM - YYYY", { sale: "Issue Date" })}
      />
    </View>
  );
}

/**
 * Draws billing and shipping through one helper, so that they differ only in title, address and
 * tax IDs. A purchase turns the titles round to "Bill From" and "Ship From", as the goods then
 * come from the party.
 */
function MinimalistPartyBlock({ invoice }: { invoice: Invoice }) {
  const { isPurchase, party } = invoice;
  // The phone number is the party's, not the address's, so both blocks show the same one. Extra
  // details come last, and blank ones are filtered out with the rest.
  const block = (title: string, address: Recipient, more: Detail[] = []) => (
    <AddressBlock
      title={title}
      lines={[[address.name || "-", bold], address.contact, addressLine(address)]}
      details={filled([["Pincode", address.pincode], ["Phone No", party.phone], ...stateDetails(address), ...more])}
    />
  );
  // Shipping is passed as a function because PartyColumns supplies the address; billing is ready
  // to draw.
  return (
    <PartyColumns
      invoice={invoice}
      billing={block(isPurchase ? "Bill From" : "Client Name", invoice.billTo, [
        ["GSTIN", party.gstin],
        ["PAN Number", party.pan],
      ])}
      shipping={(address) => block(isPurchase ? "Ship From" : "Ship To", address)}
    />
  );
}

/**
 * Gives two decimals and no thousands separators, so 1234.5 becomes "1234.50". The rupee sign
 * stands in the column headings instead, which keeps the narrow cells short.
 */
const money = (amount: number) => amount.toFixed(2);
const percent = (rate: number) => `${rate}%`;

function MinimalistItemsTable({ invoice }: { invoice: Invoice }) {
  const line = rule(invoice.accent);
  const sides = { borderLeft: line, borderRight: line };
  // Rows at even positions, the first included, take the tint. The others need their explicit
  // white: with no background they could not hide the rule they overlap by 1.
  const look: TableLook = {
    head: { ...sides, backgroundColor: invoice.accent, color: "#fff" },
    cell: { padding: 4 },
    divider: line,
    // Each row covers the rule under the one before it, so only the last row of a page shows its own.
    row: (position) => ({
      ...sides,
      backgroundColor: position % 2 === 0 ? invoice.tint : "#fff",
      borderBottom: line,
      marginTop: -1,
    }),
  };
  // The line breaks in the headings match those in the cells, so a heading such as "Qty" over
  // "UoM" needs its cell to have two lines in the same order.
  const columns = itemColumns(invoice, {
    columns: {
      serial: ["S.No", 5],
      description: ["Item\nDescription", 0],
      quantity: ["Qty\nUoM", 10],
      rate: ["Rate\n(₹)", 12],
      discount: ["Disc.\n(₹)", 12],
      taxable: ["Taxable\n(₹)", 13],
      tax: ["Tax(₹)\nGST@", 13],
      amount: ["Amount\n(₹)", 15],
    },
    money,
    describe: (item) => accentedDescription(invoice, item, ""),
    // A quantity of 5 in NOS prints "5" with "NOS" below it.
    quantity: (item) => `${item.quantity}\n${item.unit}`,
    discountNote: percent,
    taxNote: percent,
  });
  // The rows and the foot must get the same grid, or the totals would not stand under their
  // columns.
  const grid = { columns, look };
  // This decides both the text and the borders of the foot: cells with a total get a rule below,
  // the rest only a white edge that does not show on the paper. Since the totals are spread in
  // after the word "Total", one for the rate column would replace that word.
  const totals = columnTotals(invoice, money);
  return (
    <Table grid={grid} rows={invoice.lines} style={sized(9)}>
      <FootRow
        grid={grid}
        style={{ ...bold, borderLeft: rule("#fff"), borderRight: line }}
        cells={{ rate: "Total", ...totals }}
        cellStyle={({ key }) => (key in totals ? { borderBottom: line } : { borderLeft: rule("#fff") })}
      />
    </Table>
  );
}

/**
 * wrap={false} moves a block to the next page whole when it does not fit. It keeps the bank
 * details, totals and amount in words together, and the payment code in one piece. The items table
 * is left free to break, as it can be longer than a page.
 */
export function MinimalistCopy({ invoice, copyLabel }: CopyProps) {
  // The count of items is the number of lines, not of units: 3 lines with 12 units in all print "3
  // / 12".
  const { totals, lines } = invoice;
  return (
    <A4Page style={{ padding: 25 }} head={<MinimalistHeader invoice={invoice} copyLabel={copyLabel} />}>
      <View style={{ marginBottom: 10 }}>
        <MinimalistPartyBlock invoice={invoice} />
        <CustomAttributesBlock invoice={invoice} />
      </View>
      <MinimalistItemsTable invoice={invoice} />
      <View wrap={false} style={{ paddingTop: 10, paddingBottom: 6, borderBottom: rule() }}>
        <View style={row}>
          <BankDetails details={bankDetails(invoice.account, { keepBlanks: true })} style={{ width: "56%" }} />
          <TotalsColumn
            invoice={invoice}
            taxableLabel="Total Taxable Value"
            payableLabel="Amount Payable"
            inset={6}
            labelStyle={{ textAlign: "right" }}
            totalStyle={{ backgroundColor: invoice.accent, color: "#fff" }}
          />
        </View>
        <Labelled label="TOTAL VALUE (IN WORDS) : " value={currencyWords(totals.grand)} style={{ marginTop: 8 }} />
        <Text style={{ marginTop: 4 }}>{`Total Items / Qty : ${lines.length} / ${totals.quantity}`}</Text>
      </View>
      <View wrap={false}>
        <ScanToPay invoice={invoice} idLabel="UPI ID" style={{ width: "36%", marginTop: 8 }} />
      </View>
      <SignedTerms invoice={invoice} style={{ marginTop: 8 }} />
    </A4Page>
  );
}
