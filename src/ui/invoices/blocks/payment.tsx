/*
 * Draws the blocks about paying and signing: a scannable payment code, the bank details and the
 * signatory. `ScanToPay` prefers the UPI id, from which `PaymentCode` draws a code through
 * `upiQrOutline`, and falls back on the business's own picture of one. Blocks with nothing to show
 * return null, so a caller need not test first.
 */
import { Image, Path, Svg, Text, View } from "@react-pdf/renderer";
import { drawingSVG, qrcode } from "bwip-js/generic";
import { upiPaymentLink } from "#shared/printing/upi.ts";
import type { Invoice } from "../model/invoice.ts";
import type { Detail } from "../model/rows.ts";
import { row, type Style, share } from "./styles.ts";
import { Details, Lines, Section, type SectionLook } from "./text.tsx";

/** The code as an outline, which stays sharp at any size; null for an id too long to encode. */
function upiQrOutline(upiId: string) {
  try {
    const svg = qrcode({ bcid: "qrcode", text: upiPaymentLink(upiId) }, drawingSVG());
    // The barcode library returns SVG text, which the PDF kit can't draw as it stands, so the view
    // box and the first path are read out of it. The space before `d=` keeps the pattern from
    // matching the end of a longer attribute name such as `id=`.
    return { viewBox: /viewBox="([^"]+)"/.exec(svg)?.[1], path: / d="([^"]+)"/.exec(svg)?.[1] ?? "" };
  } catch {
    return null;
  }
}

export function PaymentCode({ upiId, size }: { upiId: string; size: number }) {
  const outline = upiQrOutline(upiId);
  if (!outline) return null;
  return (
    <Svg width={size} height={size} viewBox={outline.viewBox}>
      <Path d={outline.path} fill="#000" fillRule="evenodd" />
    </Svg>
  );
}

interface ScanToPayProps extends SectionLook {
  invoice: Invoice;
  /** Stands above the id. */
  idLabel?: string;
  size?: number;
  /** The code stands beside the id unless it is asked for below. */
  isCodeBelow?: boolean;
}

export const hasPaymentCode = ({ upiId, pictures }: Invoice) => Boolean(upiId || pictures.paymentCode);

/**
 * An id that can't be encoded leaves the title and the id without a code; the picture is used only
 * when there is no id.
 */
export function ScanToPay({ invoice, idLabel = "", size = 50, isCodeBelow, ...look }: ScanToPayProps) {
  if (!hasPaymentCode(invoice)) return null;
  const { upiId, pictures } = invoice;
  return (
    <Section title="SCAN TO PAY" {...look} bodyStyle={{ ...(!isCodeBelow && row), gap: 4, ...look.bodyStyle }}>
      {upiId && <Lines style={isCodeBelow ? undefined : share()} lines={[idLabel, upiId]} />}
      {upiId ? (
        <PaymentCode upiId={upiId} size={size} />
      ) : (
        <Image src={pictures.paymentCode} style={{ width: size, height: size, objectFit: "contain" }} />
      )}
    </Section>
  );
}

export function BankDetails({ details, ...look }: SectionLook & { details: Detail[] }) {
  if (details.length === 0) return null;
  return (
    <Section title="BANK DETAILS" {...look}>
      <Details labelWidth={62} details={details} />
    </Section>
  );
}

/**
 * `wrap={false}` keeps the picture and its caption on one page.
 */
export function Signatory({ invoice: { pictures }, style }: { invoice: Invoice; style?: Style }) {
  return (
    <View wrap={false} style={{ alignSelf: "flex-end", alignItems: "flex-end", marginTop: 4, ...style }}>
      {/* Without a picture the room is left for a pen. */}
      <View style={{ minHeight: 24, marginBottom: 3 }}>
        {pictures.signature && (
          <Image src={pictures.signature} style={{ width: 50, maxHeight: 50, objectFit: "contain" }} />
        )}
      </View>
      <Text>AUTHORIZED SIGNATORY</Text>
    </View>
  );
}
