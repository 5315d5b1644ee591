import { View } from "@react-pdf/renderer";
import type { Invoice } from "../model/invoice.ts";
import type { Detail } from "../model/rows.ts";
import { BankDetails, ScanToPay, Signatory } from "./payment.tsx";
import { type Style, spread } from "./styles.ts";
import { KeptWhole, type SectionLook, TextSection } from "./text.tsx";

interface ClosingProps {
  invoice: Invoice;
  bank: Detail[];
  notes: string;
  code: { size: number; isCodeBelow?: boolean };
  look?: SectionLook;
  /** The widths of the left and the right sections. */
  widths: [string, string];
  /** A right section keeps its place when the left one is absent. */
  keepsRight?: boolean;
  style?: Style;
}

/** Bank details beside the payment code, terms beside the notes, and the signatory. */
export function PairedClosing({ invoice, bank, notes, code, look, widths, keepsRight, style }: ClosingProps) {
  const left = { ...look, style: { width: widths[0], marginTop: 7 } };
  const right = { ...look, style: { width: widths[1], marginTop: 7, marginLeft: keepsRight ? "auto" : 0 } };
  const areNotesLeft = !invoice.terms && !keepsRight;
  return (
    <>
      <View wrap={false} style={{ ...spread, ...style }}>
        <BankDetails details={bank} {...left} />
        <ScanToPay invoice={invoice} {...code} {...right} />
      </View>
      <KeptWhole texts={[invoice.terms, notes]} style={{ ...spread, ...style }}>
        <TextSection title="TERMS AND CONDITIONS" text={invoice.terms} {...left} />
        {areNotesLeft && <TextSection title="NOTES" text={notes} {...left} />}
        <View style={{ width: widths[1], marginLeft: "auto" }}>
          {!areNotesLeft && <TextSection title="NOTES" text={notes} {...look} style={{ marginTop: 7 }} />}
          <Signatory invoice={invoice} />
        </View>
      </KeptWhole>
    </>
  );
}

/** The notes over the terms, with the signatory beside them. */
export function SignedTerms({ invoice, style }: { invoice: Invoice; style?: Style }) {
  const { notes, terms } = invoice;
  return (
    <KeptWhole texts={[notes, terms]} style={{ ...spread, ...style }}>
      <View style={{ width: "72%", rowGap: 8 }}>
        <TextSection title="NOTES" text={notes} />
        <TextSection title="TERMS AND CONDITIONS" text={terms} />
      </View>
      <Signatory invoice={invoice} style={{ marginTop: 0 }} />
    </KeptWhole>
  );
}
