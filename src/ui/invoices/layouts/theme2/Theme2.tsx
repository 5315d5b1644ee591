import { Image, Text, View } from "@react-pdf/renderer";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { A4Page } from "../../blocks/pages.tsx";
import { PaymentCode } from "../../blocks/payment.tsx";
import { bold, row, rule, type Style, share, sized, spread } from "../../blocks/styles.ts";
import { KeptWhole, Lines, Section, type TextLine, TextSection } from "../../blocks/text.tsx";
import { writeDocument } from "../../blocks/writeDocument.tsx";
import { buildInvoice, type InvoiceSource } from "../../model/buildInvoice.ts";
import { addressLine, currencyWords, joined, labelled, placeText, wholeAddress } from "../../model/format.ts";
import type { Invoice, Recipient } from "../../model/invoice.ts";
import { printedDate, printsDueDate, type TotalsRow, wholeTaxRounding } from "../../model/rows.ts";
import { addressees, type LayoutProps, rowsToTotal, totalsRow } from "../figures.ts";
import { ItemsTable, TaxSummary } from "./tables.tsx";

const heading = (text: string): TextLine => [text, { ...sized(11), ...bold }];
const apart: Style = { marginTop: 8 };

function TitleRow({ invoice }: LayoutProps) {
  return (
    <View style={{ ...row, justifyContent: "center", alignItems: "center", columnGap: 10 }}>
      <Text style={{ ...sized(16), ...bold }}>{invoice.title || "TAX INVOICE"}</Text>
      <Text style={{ ...sized(9), color: "#666", border: rule("#666", 0.5), paddingHorizontal: 4, paddingVertical: 1 }}>
        ORIGINAL FOR RECIPIENT
      </Text>
    </View>
  );
}

function BusinessBlock({ invoice: { business, pictures } }: LayoutProps) {
  return (
    <View style={{ ...row, ...apart, alignItems: "center", paddingBottom: 8, borderBottom: rule() }}>
      <View style={{ width: "28%", alignItems: "center" }}>
        {pictures.logo && <Image src={pictures.logo} style={{ width: 100, height: 60, objectFit: "contain" }} />}
      </View>
      <Lines
        style={{ width: "44%", ...sized(8) }}
        lines={[
          [business.name, { ...sized(14), ...bold }],
          wholeAddress(business),
          labelled("Phone : ", business.phone),
          labelled("GSTIN : ", business.gstin),
          labelled("PAN Number : ", business.pan),
        ]}
      />
    </View>
  );
}

const factWording: Partial<Record<VoucherType, [number: string, date: string]>> = {
  sales_invoice: ["Invoice No", "Invoice Date"],
  sales_return: ["Return No", "Return Date"],
};

function NumberAndDate({ invoice }: LayoutProps) {
  const [number, date] = factWording[invoice.type] ?? ["Invoice", "Date"];
  const isDue = invoice.dueDate && invoice.totals.balance >= 1 && printsDueDate(invoice);
  const due = isDue ? `Due Date : ${printedDate(invoice.dueDate)}` : "";
  const place = labelled("Place of supply : ", placeText(invoice.placeOfSupply));
  return (
    <View style={{ ...spread, ...apart }}>
      <Lines
        style={{ width: "65%" }}
        lines={[heading(number), invoice.number, labelled("Reference : ", invoice.reference), place]}
      />
      <Lines style={{ width: "30%" }} lines={[heading(date), printedDate(invoice.date), due]} />
    </View>
  );
}

function PartyBlock({ invoice }: LayoutProps) {
  const { party, attributes } = invoice;
  const { billing, shipping } = addressees(invoice);
  const linesOf = (side: { heading: string; address: Recipient }): TextLine[] => [
    heading(side.heading),
    [side.address.name, bold],
    side.address.contact,
    addressLine(side.address),
    labelled("Phone : ", party.phone),
  ];
  const ids = [labelled("GSTIN : ", party.gstin), labelled("PAN Number : ", party.pan)];
  return (
    <>
      <View style={{ ...spread, ...apart }}>
        <Lines style={share()} lines={[...linesOf(billing), ...ids]} />
        <Lines style={share()} lines={linesOf(shipping)} />
      </View>
      <View style={{ ...row, flexWrap: "wrap", columnGap: 20 }}>
        {attributes.map(({ name, value }) => (
          <Lines key={name} style={apart} lines={[heading(name), value || "-"]} />
        ))}
      </View>
    </>
  );
}

function BankDetails({ invoice: { account }, style }: LayoutProps & { style?: Style }) {
  const text = joined(
    "\n",
    labelled("Name : ", account.holder),
    labelled("IFSC Code : ", account.ifsc),
    labelled("Account No : ", account.number),
    labelled("Bank : ", joined(", ", account.bank, account.branch)),
  );
  return (
    <View wrap={false}>
      <TextSection title="BANK DETAILS" text={text} style={style} />
    </View>
  );
}

/** One row holds all of GST, as the table's foot does. */
function footRows(invoice: Invoice): TotalsRow[] {
  const { taxable, tax, grand, adjustments } = invoice.totals;
  const totals = {
    ...invoice.totals,
    adjustments: { ...adjustments, cgst: tax, sgst: 0, igst: 0 },
    taxRounding: wholeTaxRounding(invoice.totals),
  };
  return [
    totalsRow("taxable", "Subtotal", taxable),
    ...rowsToTotal({ ...invoice, totals }, { cgst: "Tax" }),
    totalsRow("total", "Grand Total", grand),
  ];
}

function TotalsBlock({ invoice }: LayoutProps) {
  const points = invoice.type === "sales_invoice" && invoice.rewardPoints;
  const rewards = points ? `Earned (This sale): ${points.earned} Points   Balance: ${points.balance} POINTS` : "";
  return (
    <View wrap={false}>
      <TextSection title="TOTAL AMOUNT (IN WORDS)" text={currencyWords(invoice.totals.grand)} style={apart} />
      <TextSection title="Reward Points" text={rewards} style={{ marginTop: 6 }} />
      <View style={{ ...row, ...apart, paddingTop: 8, borderTop: rule() }}>
        <View style={{ width: "50%" }}>
          <BankDetails invoice={invoice} />
        </View>
        <View style={{ width: "48%", marginLeft: "auto" }}>
          {footRows(invoice).map(({ key, label, amount }) => (
            <View key={key} style={{ ...spread, ...(key === "total" && bold) }}>
              <Text style={share()}>{label}</Text>
              <Text>{String(amount)}</Text>
            </View>
          ))}
        </View>
      </View>
    </View>
  );
}

function ClosingBlock({ invoice }: LayoutProps) {
  const { upiId, business, pictures } = invoice;
  return (
    <KeptWhole texts={[invoice.terms]} style={spread}>
      <View style={share(3)}>
        <BankDetails invoice={invoice} style={apart} />
        {upiId && (
          <View wrap={false} style={{ ...row, ...apart, columnGap: 16 }}>
            <Section title="PAYMENT QR CODE">
              <Text>{`UPI ID : ${upiId}`}</Text>
            </Section>
            <PaymentCode upiId={upiId} size={50} />
          </View>
        )}
        <TextSection title="TERMS AND CONDITIONS" text={invoice.terms} style={apart} />
      </View>
      <View wrap={false} style={{ ...apart, ...share(2), alignSelf: "flex-end", alignItems: "flex-end" }}>
        <Text style={{ ...bold, textAlign: "right" }}>{`Authorized Signatory For ${business.name}`}</Text>
        {pictures.signature && (
          <Image src={pictures.signature} style={{ width: 200, height: 60, objectFit: "contain" }} />
        )}
      </View>
    </KeptWhole>
  );
}

/** A plain ruled invoice whose amounts are bare numbers. The fonts must be registered. */
export function writeTheme2Pdf(source: InvoiceSource): Promise<Blob> {
  return writeDocument(buildInvoice(source), "Theme2", (invoice) => (
    <A4Page style={{ padding: 12 }} head={null}>
      <TitleRow invoice={invoice} />
      <BusinessBlock invoice={invoice} />
      <NumberAndDate invoice={invoice} />
      <PartyBlock invoice={invoice} />
      <ItemsTable invoice={invoice} />
      <TaxSummary invoice={invoice} />
      <TotalsBlock invoice={invoice} />
      <ClosingBlock invoice={invoice} />
    </A4Page>
  ));
}
