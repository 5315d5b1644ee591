/*
 * Renders one copy of an invoice as a stack of ruled boxes, with a separate HSN tax table after
 * the items. AdvancedGstCopy gets its chunks from advancedGstChunks, which estimates heights from
 * the same invoice, and passes each chunk to AdvancedGstItemsTable. The boxes share their edges:
 * many draw only three sides and rely on a neighbour for the fourth, so their order matters.
 */
import { Text, View } from "@react-pdf/renderer";
import { toFixed2 } from "#shared/values/money.ts";
import { SignedTerms } from "../../blocks/closing.tsx";
import { HsnTaxTable } from "../../blocks/HsnTaxTable.tsx";
import { ChunkedPages, type CopyProps } from "../../blocks/pages.tsx";
import {
  AddressBlock,
  BusinessColumns,
  CopyLabel,
  CustomAttributesBlock,
  compactAddress,
  Logo,
  PartyColumns,
  partyTaxLines,
} from "../../blocks/parties.tsx";
import { BankDetails, hasPaymentCode, ScanToPay } from "../../blocks/payment.tsx";
import { bold, row, rule, share, sized } from "../../blocks/styles.ts";
import { KeptWhole, TextSection } from "../../blocks/text.tsx";
import { currencyWords, labelled, placeText } from "../../model/format.ts";
import type { Invoice } from "../../model/invoice.ts";
import { bankDetails, detailsUnderNumber } from "../../model/rows.ts";
import { AdvancedGstItemsTable, hsnLook } from "./items.tsx";
import { advancedGstChunks, MARGIN } from "./pagination.ts";

/** A box that hangs from the one above it. */
const joinedBox = {
  borderLeft: rule(),
  borderRight: rule(),
  borderBottom: rule(),
  paddingVertical: 5,
  paddingHorizontal: 8,
};

/**
 * The business box has no bottom border and leaves that edge to the party columns below. The page
 * cutting in pagination.ts estimates the height of this header from the same fields, so a line
 * added here needs to be counted there too.
 */
function AdvancedGstHeader({ invoice, copyLabel }: CopyProps) {
  const { isPurchase } = invoice;
  const place = labelled("Place of Supply : ", placeText(invoice.placeOfSupply));
  return (
    <>
      <View style={{ ...row, alignItems: "center", columnGap: 6, marginBottom: 8 }}>
        <Text style={bold}>{invoice.title || "TAX INVOICE"}</Text>
        <CopyLabel text={copyLabel} style={{ border: rule("#666") }} />
      </View>
      <View style={{ borderTop: rule(), borderLeft: rule(), borderRight: rule(), padding: 8 }}>
        <Logo invoice={invoice} />
        <BusinessColumns
          invoice={invoice}
          details={[["Invoice No", invoice.number], ...detailsUnderNumber(invoice, "D/MM/YYYY")]}
        />
      </View>
      <PartyColumns
        invoice={invoice}
        framePadding={8}
        billing={
          <AddressBlock
            title={isPurchase ? "BILL FROM" : "BILL TO"}
            lines={[...compactAddress(invoice, invoice.billTo), place, ...partyTaxLines(invoice)]}
          />
        }
        shipping={(address) => (
          <AddressBlock title={isPurchase ? "SHIP FROM" : "SHIP TO"} lines={compactAddress(invoice, address)} />
        )}
      />
    </>
  );
}

/**
 * The frame's top border closes whichever box comes first, since joinedBox has no top edge of its
 * own. That keeps the outline whole both with the bank box and without it, when SignedTerms moves
 * up to the top.
 */
function AdvancedGstBankBlock({ invoice }: { invoice: Invoice }) {
  const bank = bankDetails(invoice.account, { keepBlanks: true });
  return (
    <KeptWhole texts={[invoice.notes, invoice.terms]} style={{ ...sized(9), marginTop: 6, borderTop: rule() }}>
      {(bank.length > 0 || hasPaymentCode(invoice)) && (
        <View style={{ ...joinedBox, ...row, columnGap: 8 }}>
          <BankDetails details={bank} style={share(60)} />
          <ScanToPay invoice={invoice} idLabel="UPI ID" style={share(40)} />
        </View>
      )}
      <SignedTerms invoice={invoice} style={joinedBox} />
    </KeptWhole>
  );
}

/**
 * In the HSN table a rate that toFixed2 leaves unchanged is printed with two decimals, so 18
 * becomes "18.00%"; a finer rate such as 0.125 is printed in full rather than rounded. Each list
 * of weights adds up to 100, so its entries can be read as percentages of the table's width.
 */
export function AdvancedGstCopy({ invoice, copyLabel }: CopyProps) {
  return (
    <ChunkedPages
      chunks={advancedGstChunks(invoice)}
      style={{ padding: MARGIN }}
      head={<AdvancedGstHeader invoice={invoice} copyLabel={copyLabel} />}
      opening={<CustomAttributesBlock invoice={invoice} style={joinedBox} />}
      table={(chunk) => <AdvancedGstItemsTable invoice={invoice} chunk={chunk} />}
      closing={
        <>
          <View wrap={false}>
            <TextSection title="TOTAL AMOUNT (IN WORDS)" text={currencyWords(invoice.totals.grand)} style={joinedBox} />
          </View>
          <HsnTaxTable
            invoice={invoice}
            look={hsnLook}
            weights={{ igst: [12, 22, 18, 23, 25], split: [10, 17, 11, 17, 11, 17, 17] }}
            rate={(percent) => `${toFixed2(percent) === percent ? percent.toFixed(2) : percent}%`}
            noRate="-"
            style={{ marginTop: 6 }}
          />
          <AdvancedGstBankBlock invoice={invoice} />
        </>
      }
    />
  );
}
