/*
 * Renders one copy of an invoice as a single flowing A4Page rather than in chunks cut beforehand.
 * StylishCopy stacks the parties, one table with all the lines, the words and totals, a row with
 * bank details and signature, and finally notes and terms. Page breaks are left to the layout
 * engine, so blocks that must not be split say so themselves. The table look is shared at module
 * level, while the columns are built from the invoice.
 */
import { Text, View } from "@react-pdf/renderer";
import { codeLines, columnTotals, inBracketsFixed, itemColumns } from "../blocks/itemColumns.ts";
import { A4Page, type CopyProps } from "../blocks/pages.tsx";
import {
  AddressBlock,
  BusinessColumns,
  CopyLabel,
  CustomAttributesBlock,
  compactAddress,
  Logo,
  PartyColumns,
  partyTaxLines,
} from "../blocks/parties.tsx";
import { BankDetails, hasPaymentCode, ScanToPay, Signatory } from "../blocks/payment.tsx";
import { bold, row, rule, share, sized } from "../blocks/styles.ts";
import { FootRow, figure, Table, type TableLook } from "../blocks/table.tsx";
import { Details, KeptWhole, TextSection } from "../blocks/text.tsx";
import { WordsAndTotals } from "../blocks/totals.tsx";
import { currencyWords, formatMoney, labelled, placeText, printedNumber } from "../model/format.ts";
import type { Invoice } from "../model/invoice.ts";
import { bankDetails, detailsUnderNumber } from "../model/rows.ts";

const GREY = "#E5E5E5";

const look: TableLook = {
  head: { backgroundColor: GREY },
  cell: { paddingVertical: 2, paddingHorizontal: 5 },
  // The last row goes without a line because the grey SUBTOTAL row follows directly and marks the
  // end of the items.
  row: (_, isLast) => (isLast ? {} : { borderBottom: rule(GREY, 0.5) }),
};

function StylishHeader({ invoice, copyLabel }: CopyProps) {
  return (
    <View style={{ borderBottom: rule(), paddingBottom: 6, marginBottom: 6 }}>
      <View style={{ ...row, alignItems: "flex-start" }}>
        <View style={share()}>
          <Logo invoice={invoice} />
        </View>
        <Text style={{ ...share(), ...sized(14), ...bold, textAlign: "center" }}>{invoice.title || "TAX INVOICE"}</Text>
        <View style={{ ...share(), alignItems: "flex-end" }}>
          <CopyLabel text={copyLabel} style={{ ...sized(8), border: "1 dashed #000" }} />
        </View>
      </View>
      <BusinessColumns
        invoice={invoice}
        details={[["Invoice No", invoice.number], ...detailsUnderNumber(invoice, "DD-MM-YYYY")]}
      />
    </View>
  );
}

/**
 * For a purchase only the headings change, from BILL TO and SHIP TO to BILL FROM and SHIP FROM;
 * the addresses come from the same fields either way.
 */
function StylishPartyBlock({ invoice }: { invoice: Invoice }) {
  const { isPurchase, placeOfSupply } = invoice;
  // With an empty name, placeText is skipped and labelled receives the empty name itself, so a
  // code alone does not produce a formatted place.
  const place = labelled("Place of Supply : ", placeOfSupply.name && placeText(placeOfSupply));
  return (
    <PartyColumns
      invoice={invoice}
      billing={
        <AddressBlock
          title={isPurchase ? "BILL FROM" : "BILL TO"}
          lines={[...compactAddress(invoice, invoice.billTo), ...partyTaxLines(invoice), place]}
        />
      }
      shipping={(address) => (
        <AddressBlock title={isPurchase ? "SHIP FROM" : "SHIP TO"} lines={compactAddress(invoice, address)} />
      )}
    />
  );
}

/**
 * There is no serial column; the number is printed in front of the name instead, which leaves more
 * width for the rest. With all seven columns present the weights add up to 7.75, so DESCRIPTION
 * takes 1.75 of that, about 23%.
 */
function StylishItemsTable({ invoice }: { invoice: Invoice }) {
  const money = (amount: number) => formatMoney(amount, invoice.currency);
  const columns = itemColumns(invoice, {
    columns: {
      description: ["DESCRIPTION", 1.75],
      quantity: ["QTY", 1],
      rate: ["RATE", 1],
      discount: ["DISC.", 1],
      taxable: ["TAXABLE", 1],
      tax: ["TAX", 1],
      amount: ["AMOUNT", 1],
    },
    money,
    // Serial 3 and the name Towel give "3. Towel", with the code lines beneath it.
    describe: (line) => [`${line.serial}. ${line.name}`, ...codeLines(invoice, line)],
    // Each line shows its unit after the number, while the SUBTOTAL row prints a bare number, as
    // its sum may span lines with different units.
    quantity: (line) => `${printedNumber(line.quantity)} ${line.unit}`,
    discountNote: inBracketsFixed,
    taxNote: inBracketsFixed,
  });
  const { quantity } = invoice.totals;
  // The table and its foot row must get the same grid, or the subtotals would not be laid out by
  // the columns they belong to.
  const grid = { columns, look };
  return (
    <Table grid={grid} rows={invoice.lines}>
      <FootRow
        grid={grid}
        style={{ ...bold, ...look.head }}
        cells={{
          description: "SUBTOTAL",
          quantity: figure(printedNumber(quantity), quantity),
          ...columnTotals(invoice, money),
        }}
      />
    </Table>
  );
}

/**
 * Either bank details or a payment code is enough to draw the box; with neither, null is returned
 * so that no empty border is left behind. The shares of 65 and 35 divide the box, which itself
 * takes 70% of the row.
 */
function StylishBankBlock({ invoice }: { invoice: Invoice }) {
  const details = bankDetails(invoice.account);
  if (details.length === 0 && !hasPaymentCode(invoice)) return null;
  return (
    <View style={{ ...row, width: "70%", columnGap: 10, border: rule("#999"), padding: 5, marginTop: 6 }}>
      <BankDetails details={details} style={share(65)} />
      <ScanToPay invoice={invoice} size={40} isCodeBelow style={share(35)} />
    </View>
  );
}

/**
 * The bank box and the signature are in a row that may not wrap, so they move to the next page
 * together. The signature's automatic left margin keeps it on the right even when StylishBankBlock
 * returns null. The order list sets the sequence of the total rows, taxes first and deductions
 * last. In the closing list the headings double as React keys, so they must differ.
 */
export function StylishCopy({ invoice, copyLabel }: CopyProps) {
  const { membershipPackage } = invoice;
  return (
    <A4Page style={{ padding: 20 }} head={<StylishHeader invoice={invoice} copyLabel={copyLabel} />}>
      <View style={{ marginBottom: 6 }}>
        <StylishPartyBlock invoice={invoice} />
        <CustomAttributesBlock invoice={invoice} />
        {membershipPackage && (
          <Details
            style={{ marginTop: 10 }}
            labelWidth={50}
            labelStyle={bold}
            details={[
              ["Package", membershipPackage.name],
              ["Code", membershipPackage.code],
            ]}
          />
        )}
      </View>
      <StylishItemsTable invoice={invoice} />
      <WordsAndTotals
        invoice={invoice}
        words={currencyWords(invoice.totals.grand)}
        currency={invoice.currency}
        inset={5}
        order={[
          "cgst",
          "sgst",
          "igst",
          "cess",
          "charges",
          "roundOff",
          "groupDiscount",
          "memberDiscount",
          "discount",
          "otherDeductions",
        ]}
        style={{ borderBottom: rule(GREY), paddingTop: 6, paddingBottom: 4 }}
      />
      <View wrap={false} style={row}>
        <StylishBankBlock invoice={invoice} />
        <Signatory invoice={invoice} style={{ marginLeft: "auto" }} />
      </View>
      {Object.entries({ NOTES: invoice.notes, "TERMS AND CONDITIONS": invoice.terms }).map(([title, text]) => (
        <KeptWhole key={title} texts={[text]}>
          <TextSection title={title} text={text} style={{ marginTop: 5 }} titleStyle={{ marginBottom: 1 }} />
        </KeptWhole>
      ))}
    </A4Page>
  );
}
