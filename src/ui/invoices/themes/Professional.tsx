/*
 * Renders one copy of an invoice with react-pdf, using the accent colour for text and rules and
 * the tint for alternate rows. ProfessionalCopy picks how many lines go in a chunk, then passes
 * ChunkedPages a header, a footer with the business's contact and tax details, an opening with the
 * parties, a table callback and the closing blocks. The grid comes from itemGrid, whose
 * description cells are written by describe according to whether the invoice is for a membership.
 */
import { View } from "@react-pdf/renderer";
import { PairedClosing } from "../blocks/closing.tsx";
import { itemColumns, packageLine } from "../blocks/itemColumns.ts";
import { ChunkedPages, type CopyProps } from "../blocks/pages.tsx";
import {
  AddressBlock,
  CopyLabel,
  CustomAttributesBlock,
  Logo,
  PartyColumns,
  stateDetails,
} from "../blocks/parties.tsx";
import { bold, rule, share, sized, smallPrint, spread } from "../blocks/styles.ts";
import { type Grid, Table } from "../blocks/table.tsx";
import { Details, Labelled, Lines, type TextLine } from "../blocks/text.tsx";
import { WordsAndTotals } from "../blocks/totals.tsx";
import { cityAndState, cityLine, formatMoney, labelled, plainWords } from "../model/format.ts";
import type { Invoice, InvoiceLine, Recipient } from "../model/invoice.ts";
import { paginateByCount } from "../model/pagination.ts";
import { bankDetails, type Detail, detailsUnderNumber, filled, hasAccount } from "../model/rows.ts";

/**
 * The automatic left margin takes up the free space in the top row, so the copy label stays at the
 * right edge even when it is the only thing in that row.
 */
function ProfessionalHeader({ invoice, copyLabel }: CopyProps) {
  return (
    <View style={{ borderBottom: rule(invoice.accent), paddingBottom: 10, marginBottom: 12 }}>
      <View style={{ ...spread, alignItems: "flex-start" }}>
        <Logo invoice={invoice} />
        <CopyLabel text={copyLabel} style={{ border: rule("#ccc"), marginLeft: "auto" }} />
      </View>
      <View style={{ ...spread, marginTop: 6 }}>
        <Lines
          style={{ ...share(), ...bold }}
          lines={[
            [invoice.business.name, { ...sized(16), color: invoice.accent }],
            [invoice.title || "TAX INVOICE", sized(12)],
          ]}
        />
        <Details
          style={{ width: "33%" }}
          labelWidth={78}
          labelStyle={bold}
          valueStyle={{ textAlign: "right" }}
          details={[["Invoice  No", invoice.number], ...detailsUnderNumber(invoice, "D/M/YYYY")]}
        />
      </View>
    </View>
  );
}

/**
 * The place of supply depends on its code, not its name: code 27 without a name prints "Place of
 * Supply: N/A (27)", while a name without a code prints nothing from this template.
 */
function ProfessionalBusinessBand({ invoice: { business, placeOfSupply, accent } }: { invoice: Invoice }) {
  return (
    <View style={{ ...spread, margin: 20, marginBottom: 0, paddingTop: 10, borderTop: rule(accent) }}>
      <View style={share()}>
        <Lines lines={[business.street, cityLine(business)]} />
        <Labelled label="Mobile : " value={business.phone} />
      </View>
      <View>
        <Labelled label="GSTIN: " value={business.gstin} />
        <Labelled label="PAN: " value={business.pan} />
        <Lines
          lines={[placeOfSupply.code && `Place of Supply: ${placeOfSupply.name || "N/A"} (${placeOfSupply.code})`]}
        />
      </View>
    </View>
  );
}

function ProfessionalPartyBlock({ invoice }: { invoice: Invoice }) {
  // Builds both party blocks so that they keep the same order: pincode, state, tax numbers,
  // mobile. Since taxIds defaults to an empty list, a block called without it, as for shipping,
  // shows no GSTIN or PAN.
  const block = (title: string, address: Recipient, taxIds: Detail[] = []) => (
    <AddressBlock
      title={title}
      lines={[[address.name, bold], address.contact, address.street, cityAndState(address)]}
      details={filled([["Pincode", address.pincode], ...stateDetails(address), ...taxIds, ["Mobile", address.phone]])}
    />
  );
  // Billing is a finished element, but shipping is a function, because PartyColumns supplies the
  // address it should show. The tax numbers are read from invoice.party, not from the billing
  // address.
  return (
    <PartyColumns
      invoice={invoice}
      billing={block("BILL TO", invoice.billTo, [
        ["GSTIN", invoice.party.gstin],
        ["PAN", invoice.party.pan],
      ])}
      shipping={(address) => block("SHIP TO", address)}
    />
  );
}

/**
 * Gives the text lines of one description cell, the first in bold. An ordinary invoice shows name,
 * code and HSN; a membership invoice leads with the package, then the item, then the code, and
 * leaves the HSN out. There, a line of kind "Plan" named Gold prints "Plan: Gold", while other
 * kinds print the bare name.
 */
function describe(invoice: Invoice, line: InvoiceLine): TextLine[] {
  const code: TextLine = [labelled("Code: ", line.code), smallPrint];
  if (!invoice.isMembership) return [[line.name, bold], code, [labelled("HSN: ", line.hsn), smallPrint]];
  return [
    [packageLine(invoice, "Package: "), bold],
    [line.kind === "Plan" ? `Plan: ${line.name}` : line.name, smallPrint],
    code,
  ];
}

function itemGrid(invoice: Invoice): Grid<InvoiceLine> {
  return {
    columns: itemColumns(invoice, {
      columns: {
        serial: ["S.NO", 0.5],
        description: ["DESCRIPTION", 2.5],
        quantity: ["QTY", 0.8],
        rate: ["RATE", 1.2],
        discount: ["DISC.", 1.2],
        taxable: ["TAXABLE", 1.3],
        tax: ["TAX", 1.2],
        amount: ["AMOUNT", 1.5],
      },
      money: formatMoney,
      // The arrow binds the invoice, since the function of the same name above needs it as well as
      // the line.
      describe: (line) => describe(invoice, line),
      taxNote: (rate) => `GST ${rate}%`,
    }),
    look: {
      head: { backgroundColor: invoice.accent, color: "#fff", minHeight: 25 },
      headCell: { justifyContent: "center", paddingHorizontal: 3 },
      cell: { paddingVertical: 2, paddingHorizontal: 5 },
      divider: rule(invoice.tint),
      // Unlike the tint, the closing rule is not given to every last row: the two are
      // alternatives. Of two rows at positions 0 and 1, the last is tinted and gets no rule; of
      // three, the last is at position 2, stays plain and gets the rule.
      row: (position, isLast) => ({
        minHeight: 30,
        ...(position % 2 === 1 ? { backgroundColor: invoice.tint } : isLast && { borderBottom: rule(invoice.accent) }),
      }),
    },
  };
}

/**
 * The limit is chosen once for the whole invoice, so an account lowers it from 8 to 5 lines for
 * all chunks, not just the one before the bank details. The page padding of 20 is set here, which
 * is why the header and table carry no side margins of their own.
 */
export function ProfessionalCopy({ invoice, copyLabel }: CopyProps) {
  const grid = itemGrid(invoice);
  const accented = { color: invoice.accent };
  return (
    <ChunkedPages
      chunks={paginateByCount(invoice.lines, hasAccount(invoice.account) ? 5 : 8)}
      style={{ padding: 20 }}
      head={<ProfessionalHeader invoice={invoice} copyLabel={copyLabel} />}
      foot={<ProfessionalBusinessBand invoice={invoice} />}
      opening={
        <View style={{ marginBottom: 12 }}>
          <ProfessionalPartyBlock invoice={invoice} />
          <CustomAttributesBlock invoice={invoice} />
        </View>
      }
      table={({ items }) => <Table grid={grid} rows={items} />}
      closing={
        <>
          <WordsAndTotals
            invoice={invoice}
            words={plainWords(invoice.totals.grand)}
            inset={5}
            labelStyle={bold}
            totalStyle={accented}
          />
          <PairedClosing
            invoice={invoice}
            bank={bankDetails(invoice.account)}
            notes={invoice.notes || invoice.standingNotes}
            code={{ size: 40, isCodeBelow: true }}
            widths={["57%", "40%"]}
            look={{ titleStyle: accented }}
          />
        </>
      }
    />
  );
}
