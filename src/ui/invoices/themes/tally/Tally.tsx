/*
 * Renders one copy of an invoice as a dense, fully ruled form in small type. TallyCopy takes its
 * chunks from tallyChunks and gives ChunkedPages a header of stacked boxes, a callback that draws
 * the items of a chunk, and a closing with the HSN tax table and a two-column footer. The document
 * details and addresses are first turned into label and value pairs, so blank ones can be handled
 * before layout.
 */
import { Text, View } from "@react-pdf/renderer";
import { HsnTaxTable } from "../../blocks/HsnTaxTable.tsx";
import { ChunkedPages, type CopyProps } from "../../blocks/pages.tsx";
import {
  AddressBlock,
  CopyLabel,
  CustomAttributesBlock,
  Logo,
  PartyColumns,
  stateDetails,
} from "../../blocks/parties.tsx";
import { BankDetails, ScanToPay, Signatory } from "../../blocks/payment.tsx";
import { bold, row, rule, share, sized, spread } from "../../blocks/styles.ts";
import { KeptWhole, Lines, TextSection } from "../../blocks/text.tsx";
import { cityAndState, cityLine, DECLARATION, placeText, plainWords } from "../../model/format.ts";
import type { Invoice, Recipient } from "../../model/invoice.ts";
import { bankDetails, type Detail, filled, printedDate } from "../../model/rows.ts";
import { closed, ruledLook, TallyItemsTable } from "./items.tsx";
import { contactLine, MARGIN, tallyChunks } from "./pagination.ts";

/**
 * Values that do not apply are passed as empty strings and left to filled, which keeps the order
 * of the rows in one place. The date is labelled "Invoice Date" only for a proforma invoice, and
 * the status "Partially Paid" is shortened to "Partially"; other statuses print as they are.
 */
function documentDetails(invoice: Invoice): Detail[] {
  return filled([
    ["Invoice No", invoice.number],
    ["Reference", invoice.reference],
    [invoice.type === "proforma_invoice" ? "Invoice Date" : "Date", printedDate(invoice.date)],
    ["Due On", invoice.dueDate ? printedDate(invoice.dueDate) : ""],
    ["Reservation Date", invoice.isSlot ? printedDate(invoice.reservationDate) : ""],
    ["Place of Supply", placeText(invoice.placeOfSupply)],
    ["Payment Status", invoice.status === "Partially Paid" ? "Partially" : invoice.status],
  ]);
}

/**
 * The phone stands outside the filled lists, so the Contact No row is handed on even when the
 * number is blank, while pincode and tax numbers pass through filled first. Keep that split when
 * adding rows.
 */
function TallyAddress({ title, address, taxIds = [] }: { title: string; address: Recipient; taxIds?: Detail[] }) {
  return (
    <AddressBlock
      title={title}
      lines={[[address.name, bold], address.contact, address.street, cityAndState(address)]}
      details={[
        ...filled([["Pincode", address.pincode]]),
        ["Contact No", address.phone],
        ...stateDetails(address),
        ...filled(taxIds),
      ]}
    />
  );
}

/**
 * The logo takes 15% of the top box and the text 70%, which leaves 15% free on the right. The
 * text's middle is therefore at 15 + 35 = 50%, the centre of the box, whatever the logo's shape.
 * Labels of the document details serve as React keys, so two rows must not share one.
 */
function TallyHeader({ invoice, copyLabel }: CopyProps) {
  const { business, party } = invoice;
  const title = { ...bold, ...sized(12) };
  return (
    <>
      <View style={{ ...row, alignItems: "center", border: rule(), padding: 5 }}>
        <View style={{ width: "15%" }}>
          <Logo invoice={invoice} style={{ width: "100%", maxHeight: 50, objectPosition: "50% 50%" }} />
        </View>
        <Lines
          style={{ width: "70%", textAlign: "center" }}
          lines={[[business.name, title], business.street, cityLine(business), [contactLine(invoice), bold]]}
        />
      </View>
      <View style={{ ...closed, ...row, justifyContent: "center", alignItems: "center", columnGap: 8, padding: 3 }}>
        <Text style={title}>{invoice.title || "TAX INVOICE"}</Text>
        <CopyLabel text={copyLabel} style={{ ...sized(8), border: rule() }} />
      </View>
      <View style={{ ...spread, columnGap: 8, flexWrap: "wrap", borderLeft: rule(), borderRight: rule(), padding: 4 }}>
        {documentDetails(invoice).map(([label, value]) => (
          <Text key={label}>
            {`${label}: `}
            <Text style={bold}>{value}</Text>
          </Text>
        ))}
      </View>
      <PartyColumns
        invoice={invoice}
        framePadding={4}
        style={{ marginBottom: 2 }}
        memberPhoneLabel="Contact No : "
        billing={
          <TallyAddress
            title="Bill To"
            address={invoice.billTo}
            taxIds={[
              ["GSTIN", party.gstin],
              ["PAN", party.pan],
            ]}
          />
        }
        shipping={(address) => <TallyAddress title="Ship To" address={address} />}
      />
    </>
  );
}

/**
 * The negative top margin pulls the frame up by one point, so that its top border overlaps the
 * edge of the block above instead of doubling it. Only the right half draws the dividing line
 * between the two. The signature resets its top margin to 0 because the row already aligns its
 * contents at the bottom.
 */
function TallyFooterBlock({ invoice }: { invoice: Invoice }) {
  const half = { width: "50%", padding: 4, rowGap: 6 };
  const titleStyle = sized(10);
  return (
    <KeptWhole texts={[invoice.terms]} style={{ ...row, border: rule(), marginTop: -1 }}>
      <View style={half}>
        <TextSection title="TERMS AND CONDITIONS" text={invoice.terms} titleStyle={titleStyle} />
        <TextSection title="DECLARATION" text={DECLARATION} titleStyle={titleStyle} />
      </View>
      <View style={{ ...half, borderLeft: rule() }}>
        <BankDetails details={bankDetails(invoice.account)} titleStyle={titleStyle} />
        <View style={{ ...row, alignItems: "flex-end", columnGap: 12 }}>
          <ScanToPay invoice={invoice} size={30} titleStyle={titleStyle} bodyStyle={sized(8)} style={share()} />
          <Signatory invoice={invoice} style={{ ...bold, ...titleStyle, marginLeft: "auto", marginTop: 0 }} />
        </View>
      </View>
    </KeptWhole>
  );
}

/**
 * The amount in words below the HSN table is the total tax, not the grand total. Rates print just
 * as they are, so 18 gives "18%", and a missing rate leaves its cell blank. Both weight lists add
 * up to 100; keep it so to go on reading them as percentages.
 */
export function TallyCopy({ invoice, copyLabel }: CopyProps) {
  return (
    <ChunkedPages
      chunks={tallyChunks(invoice)}
      style={{ padding: MARGIN, ...sized(9) }}
      head={<TallyHeader invoice={invoice} copyLabel={copyLabel} />}
      opening={<CustomAttributesBlock invoice={invoice} style={{ border: rule(), padding: 4, marginBottom: 2 }} />}
      table={(chunk) => <TallyItemsTable invoice={invoice} chunk={chunk} />}
      closing={
        <>
          <HsnTaxTable
            invoice={invoice}
            look={ruledLook}
            shrinksLongCodes
            weights={{ igst: [10, 20, 25, 25, 20], split: [10, 20, 10, 15, 10, 15, 20] }}
            rate={(percent) => `${percent}%`}
            noRate=""
            style={{ marginTop: 2 }}
          >
            <Text style={{ ...closed, padding: 5 }}>
              {"Tax Amount (in words) : "}
              <Text style={{ ...bold, ...sized(10) }}>{plainWords(invoice.totals.tax)}</Text>
            </Text>
          </HsnTaxTable>
          <TallyFooterBlock invoice={invoice} />
        </>
      }
    />
  );
}
