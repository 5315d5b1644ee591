/*
 * Renders one copy of an invoice with react-pdf: a tinted header, tables of items, and closing
 * blocks picked out in the invoice's accent colour. ModernCopy cuts the lines into chunks by count
 * and gives ChunkedPages the header, footer and closing as ready elements, plus a callback that
 * turns a chunk into a table. The column grid is built once per copy and shared through that
 * callback. Nothing here keeps state between copies.
 */
import { Text, View } from "@react-pdf/renderer";
import { PairedClosing } from "../blocks/closing.tsx";
import { accentedDescription, itemColumns } from "../blocks/itemColumns.ts";
import { ChunkedPages, type CopyProps } from "../blocks/pages.tsx";
import { BusinessBand, CopyLabel, CustomAttributesBlock, Logo, PostalParties } from "../blocks/parties.tsx";
import { bold, rule, sized, spread } from "../blocks/styles.ts";
import { type Grid, Table } from "../blocks/table.tsx";
import { Details } from "../blocks/text.tsx";
import { WordsAndTotals } from "../blocks/totals.tsx";
import { cityAndState, formatMoney, joined, plainWords } from "../model/format.ts";
import type { Invoice, InvoiceLine } from "../model/invoice.ts";
import { paginateByCount } from "../model/pagination.ts";
import { bankDetails, detailsUnderNumber } from "../model/rows.ts";

/**
 * A count, not a height: a line with a long description uses up one of the seven just as a short
 * one does.
 */
const LINES_PER_PAGE = 7;
/**
 * ChunkedPages gets no page padding from this theme, so the table and closing blocks bring their
 * own side margin. It equals the header's horizontal padding of 20, which keeps their edges in
 * line with the header's text; change both together.
 */
const margins = { marginHorizontal: 20 };

const onAccent = ({ accent }: Invoice) => ({ backgroundColor: accent, color: "#fff" });

/**
 * The title falls back with ||, so an empty string prints "TAX INVOICE" too. The invoice number is
 * put in front of detailsUnderNumber by hand to stay the first row. The two halves take 50% and
 * 46%, leaving 4% of the width between them.
 */
function ModernHeader({ invoice, copyLabel }: CopyProps) {
  return (
    <View
      style={{
        backgroundColor: invoice.tint,
        paddingHorizontal: 20,
        paddingTop: 16,
        paddingBottom: 12,
        marginBottom: 10,
      }}
    >
      <View style={spread}>
        <View style={{ width: "50%" }}>
          <CopyLabel text={copyLabel} style={{ border: rule("#888"), alignSelf: "flex-start" }} />
          <Text style={{ ...sized(14), ...bold, marginTop: 8 }}>{invoice.title || "TAX INVOICE"}</Text>
          <Details
            style={{ marginTop: 3 }}
            labelWidth={80}
            labelStyle={bold}
            details={[["Invoice No", invoice.number], ...detailsUnderNumber(invoice, "D/M/YYYY")]}
          />
        </View>
        <View style={{ width: "46%", alignItems: "flex-end" }}>
          <Logo invoice={invoice} style={{ objectPosition: "100% 0%" }} />
          <Text style={{ ...sized(12), ...bold, marginTop: 5, textAlign: "right" }}>{invoice.business.name}</Text>
        </View>
      </View>
      <PostalParties
        invoice={invoice}
        town={(address) => joined(" ", cityAndState(address), address.pincode)}
        style={{ marginTop: 10 }}
      />
    </View>
  );
}

/**
 * The number beside each heading is a relative weight, not a width. With all eight columns present
 * the weights add up to 9, so DESCRIPTION gets 2/9, about 22% of the table.
 */
function itemGrid(invoice: Invoice): Grid<InvoiceLine> {
  return {
    columns: itemColumns(invoice, {
      columns: {
        serial: ["S.NO", 0.5],
        description: ["DESCRIPTION", 2],
        quantity: ["QTY", 0.8],
        rate: ["RATE", 1],
        discount: ["DISC.", 1],
        taxable: ["TAXABLE", 1.2],
        tax: ["TAX", 1.2],
        amount: ["AMOUNT", 1.3],
      },
      money: (amount) => formatMoney(amount, invoice.currency),
      describe: (line) => accentedDescription(invoice, line),
    }),
    look: {
      head: onAccent(invoice),
      cell: { paddingVertical: 2, paddingHorizontal: 3 },
      headCell: { paddingVertical: 5 },
      // The tint and the closing rule are independent, so a last row at position 2 gets both,
      // while one at position 1 gets only the rule. Spreading false adds no keys.
      row: (position, isLast) => ({
        ...(position % 2 === 0 && { backgroundColor: invoice.tint }),
        ...(isLast && { borderBottom: rule(invoice.accent, 2) }),
      }),
    },
  };
}

/**
 * Without an account number an empty bank list is passed, whatever else the account holds. The
 * invoice's own notes win over the standing notes, which step in when they are empty.
 */
export function ModernCopy({ invoice, copyLabel }: CopyProps) {
  const grid = itemGrid(invoice);
  return (
    <ChunkedPages
      chunks={paginateByCount(invoice.lines, LINES_PER_PAGE)}
      head={<ModernHeader invoice={invoice} copyLabel={copyLabel} />}
      foot={<BusinessBand invoice={invoice} style={onAccent(invoice)} />}
      table={({ items }) => (
        <>
          <CustomAttributesBlock invoice={invoice} style={{ ...margins, marginBottom: 10 }} />
          <Table grid={grid} rows={items} style={margins} />
        </>
      )}
      closing={
        <>
          <WordsAndTotals
            invoice={invoice}
            words={plainWords(invoice.totals.grand)}
            currency={invoice.currency}
            inset={5}
            labelStyle={bold}
            totalStyle={{ ...onAccent(invoice), ...sized(12) }}
            style={margins}
          />
          <PairedClosing
            invoice={invoice}
            bank={invoice.account.number ? bankDetails(invoice.account) : []}
            notes={invoice.notes || invoice.standingNotes}
            code={{ size: 70, isCodeBelow: true }}
            widths={["48%", "48%"]}
            look={{
              titleStyle: { ...onAccent(invoice), paddingVertical: 3, paddingHorizontal: 6, marginBottom: 5 },
              bodyStyle: { paddingHorizontal: 6 },
            }}
            style={margins}
          />
        </>
      }
    />
  );
}
