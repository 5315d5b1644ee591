/*
 * Lays out one copy of an invoice as PDF pages with a tinted header and accented rules.
 * ElegantCopy cuts the lines into chunks by count and hands ChunkedPages the pieces to place:
 * header, footer, the parties as opening, a table for a chunk, and the totals with bank details as
 * closing. Colours come from the invoice's tint and accent, so nothing here picks a theme colour
 * itself.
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
import { cityAndState, formatMoney, plainWords } from "../model/format.ts";
import type { Invoice, InvoiceLine } from "../model/invoice.ts";
import { paginateByCount } from "../model/pagination.ts";
import { bankDetails, detailsUnderNumber, hasAccount } from "../model/rows.ts";

/**
 * This limits the number of lines, not their height. Try long descriptions before raising it,
 * since they make a row taller without changing the count.
 */
const LINES_PER_PAGE = 6;
/**
 * Shared by the opening, the table and the closing so that their edges line up. It equals the
 * header's padding of 20, so change both together.
 */
const margins = { marginHorizontal: 20 };
const dateWording = { sale: "DATE", due: "DUE DATE", expiry: "EXIPRY DATE", reservation: "RESERVATION DATE" };

/**
 * The two halves take 50% and 46% of the width, which leaves a gap of 4% between them. An invoice
 * without a title is headed "INVOICE". The number stands first, and the dates follow it in the
 * same list so that they share one label width.
 */
function ElegantHeader({ invoice, copyLabel }: CopyProps) {
  return (
    <View style={{ ...spread, backgroundColor: invoice.tint, padding: 20, marginBottom: 12 }}>
      <View style={{ width: "50%" }}>
        <CopyLabel text={copyLabel} style={{ border: rule("#888"), alignSelf: "flex-start" }} />
        <Text style={{ ...sized(14), ...bold, marginTop: 8, marginBottom: 3 }}>{invoice.title || "INVOICE"}</Text>
        <Details
          labelWidth={92}
          labelStyle={bold}
          details={[["NO", invoice.number], ...detailsUnderNumber(invoice, "D/M/YYYY", dateWording)]}
        />
      </View>
      <View style={{ width: "46%", alignItems: "flex-end" }}>
        <Logo invoice={invoice} style={{ width: 100, maxHeight: 40, objectPosition: "100% 0%" }} />
        <Text style={{ ...sized(14), ...bold, marginTop: 5, textAlign: "right" }}>{invoice.business.name}</Text>
      </View>
    </View>
  );
}

/**
 * Describes columns and look together, apart from the rows, so that the tables of different chunks
 * can share it. White dividers show up against the accent colour of the head.
 */
function itemGrid(invoice: Invoice): Grid<InvoiceLine> {
  return {
    columns: itemColumns(invoice, {
      columns: {
        serial: ["S.No", 0.5],
        description: ["Description", 2],
        quantity: ["Qty", 0.8],
        rate: ["Rate", 1],
        discount: ["Disc.", 1],
        taxable: ["Taxable", 1.2],
        tax: ["Tax", 1.2],
        amount: ["Total", 1.3],
      },
      money: formatMoney,
      // The description needs the invoice as well as the line, so it is bound here.
      describe: (line) => accentedDescription(invoice, line),
    }),
    look: {
      head: { backgroundColor: invoice.accent, color: "#fff" },
      cell: { paddingVertical: 4, paddingHorizontal: 3 },
      divider: rule("#fff"),
    },
  };
}

/**
 * The grid is built once and used for each chunk, which keeps the columns the same from page to
 * page. The totals belong to the closing, not to a table, so they cover the whole invoice and not
 * one chunk. An invoice without an account passes an empty list of bank details, while its notes
 * and payment code are still handed on.
 */
export function ElegantCopy({ invoice, copyLabel }: CopyProps) {
  const grid = itemGrid(invoice);
  // The same rule frames both the block of totals and the total inside it.
  const line = rule(invoice.accent);
  return (
    <ChunkedPages
      chunks={paginateByCount(invoice.lines, LINES_PER_PAGE)}
      head={<ElegantHeader invoice={invoice} copyLabel={copyLabel} />}
      foot={<BusinessBand invoice={invoice} style={{ backgroundColor: invoice.tint }} />}
      opening={
        <View style={{ ...margins, marginBottom: 12 }}>
          <PostalParties invoice={invoice} town={cityAndState} />
          <CustomAttributesBlock invoice={invoice} />
        </View>
      }
      table={({ items }) => <Table grid={grid} rows={items} style={margins} />}
      closing={
        <>
          <WordsAndTotals
            invoice={invoice}
            words={plainWords(invoice.totals.grand)}
            totalLabel="GRAND TOTAL"
            capitals={["slotDiscount", "groupDiscount"]}
            inset={5}
            totalStyle={{ borderTop: line, borderBottom: line }}
            style={{ ...margins, borderTop: line, borderBottom: line, paddingBottom: 8 }}
          />
          <PairedClosing
            invoice={invoice}
            bank={hasAccount(invoice.account) ? bankDetails(invoice.account) : []}
            notes={invoice.notes}
            code={{ size: 30 }}
            widths={["48%", "40%"]}
            keepsRight
            style={margins}
          />
        </>
      }
    />
  );
}
