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
  codeSize?: number;
  look?: SectionLook;
  /** The widths of the left and the right sections. */
  widths: [string, string];
  style?: Style;
}

/** Bank details beside the payment code, terms beside the notes, and the signatory. */
export function PairedClosing({ invoice, bank, notes, codeSize, look, widths: [left, right], style }: ClosingProps) {
  const at = (width: string) => ({ ...look, style: { width, marginTop: 10 } });
  return (
    <>
      <View wrap={false} style={{ ...spread, ...style }}>
        <BankDetails details={bank} {...at(left)} />
        <ScanToPay invoice={invoice} size={codeSize} {...at(right)} />
      </View>
      <KeptWhole texts={[invoice.terms, notes]} style={{ ...spread, ...style }}>
        <TextSection title="TERMS AND CONDITIONS" text={invoice.terms} {...at(left)} />
        <View style={{ width: right, marginLeft: "auto" }}>
          <TextSection title="NOTES" text={notes} {...at("100%")} />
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
