import type { ReactNode } from "react";
import { upiPaymentLink } from "#shared/printing/upi.ts";
import { QrCode } from "#ui/core/kit/images/QrCode.tsx";
import { translate } from "#ui/i18n/index.ts";
import { placeText, wholeAddress } from "../../model/format.ts";
import { bankDetails, type Detail, filled, hasAccount } from "../../model/rows.ts";
import type { LayoutProps } from "../figures.ts";
import classes from "./layouts.module.css";

export function Section({ heading, children }: { heading: string; children: ReactNode }) {
  return (
    <section data-whole>
      <h3>{heading}</h3>
      {children}
    </section>
  );
}

/** A section of free text; nothing without the text. */
export function TextSection({ heading, text }: { heading: string; text: string }) {
  return (
    text && (
      <Section heading={heading}>
        <p>{text}</p>
      </Section>
    )
  );
}

/** Labels and values under one another, with their colons in a column. One that is not set leaves its row out. */
function Details({ details }: { details: Detail[] }) {
  return (
    <dl className={classes.details}>
      {filled(details).map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{`: ${value}`}</dd>
        </div>
      ))}
    </dl>
  );
}

/** Labels and values side by side, as far as they are set. */
export function Pairs({ details }: { details: Detail[] }) {
  return (
    <dl className={classes.pairs}>
      {filled(details).map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt> <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

export function Logo({ invoice: { pictures }, width }: LayoutProps & { width: number }) {
  return pictures.logo && <img src={pictures.logo} alt="Logo" width={width} />;
}

/** The business, its tax identity and the document's own details, in three columns. */
export function BusinessRow({ invoice: { business, placeOfSupply }, details }: LayoutProps & { details: Detail[] }) {
  return (
    <div className={classes.business}>
      <div>
        <h2>{business.name}</h2>
        <p>{wholeAddress(business)}</p>
        <Details details={[[translate("Mobile"), business.phone]]} />
      </div>
      <Details
        details={[
          [translate("Place of supply"), placeText(placeOfSupply) || "-"],
          [translate("GSTIN"), business.gstin],
          [translate("PAN Number"), business.pan],
        ]}
      />
      <Details details={details} />
    </div>
  );
}

export function Bank({ invoice: { account } }: LayoutProps) {
  return (
    hasAccount(account) && (
      <Section heading="BANK DETAILS">
        <Details details={bankDetails({ ...account, holder: "" })} />
      </Section>
    )
  );
}

/** The white margin that a scanner needs, on both sides together. */
const QUIET_ZONE = 12;

export function ScanToPay({
  invoice: { upiId },
  heading = "SCAN TO PAY",
  size = 50,
}: LayoutProps & { heading?: string; size?: number }) {
  return (
    upiId && (
      <div className={classes.upi} data-whole>
        <TextSection heading={heading} text={upiId} />
        <QrCode text={upiPaymentLink(upiId)} size={size + QUIET_ZONE} />
      </div>
    )
  );
}

export function Signatory({ invoice: { pictures }, text = "AUTHORIZED SIGNATORY" }: LayoutProps & { text?: string }) {
  return (
    <div className={classes.signatory} data-whole>
      {/* Without a picture the room is left for a pen. */}
      <div>{pictures.signature && <img src={pictures.signature} alt="Signature" width={100} />}</div>
      <b>{text}</b>
    </div>
  );
}

export function NotesAndTerms({ invoice }: LayoutProps) {
  return (
    <div className={classes.stack}>
      <TextSection heading="NOTES" text={invoice.notes} />
      <TextSection heading="TERMS AND CONDITIONS" text={invoice.terms} />
    </div>
  );
}
