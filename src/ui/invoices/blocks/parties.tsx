/*
 * Draws the blocks that say who an invoice is from and for: logo, copy label, the business's
 * address and tax numbers, and the billed, shipped-to and member parties. Small functions first
 * turn the invoice or an address into text lines and label-value pairs, and the components hand
 * these to `Lines`, `Details` and `Section`. `Lines` drops empty texts, so a builder may leave an
 * empty string where a field is missing. `PartyColumns` fixes the two halves but takes their
 * contents from its caller, as `PostalParties` does. No state is kept: the result follows from the
 * props.
 */
import { Image, Text, View } from "@react-pdf/renderer";
import type { ReactNode } from "react";
import { addressLine, cityLine, labelled, placeText } from "../model/format.ts";
import type { Address, Invoice, Member, Recipient } from "../model/invoice.ts";
import { type Detail, filled } from "../model/rows.ts";
import { bold, row, rule, type Style, share, spread } from "./styles.ts";
import { Details, Labelled, Lines, Section, type TextLine } from "./text.tsx";

/**
 * Draws nothing without a logo. The caller's `style` is spread last, so it can replace the width
 * of 50 or the height limit of 44.
 */
export function Logo({ invoice, style }: { invoice: Invoice; style?: Style }) {
  const { logo } = invoice.pictures;
  return (
    logo && (
      <Image src={logo} style={{ width: 50, maxHeight: 44, objectFit: "contain", objectPosition: "0% 0%", ...style }} />
    )
  );
}

export function CopyLabel({ text, style }: { text: string; style: Style }) {
  return <Text style={{ paddingVertical: 2, paddingHorizontal: 6, ...style }}>{text}</Text>;
}

/**
 * An empty street stays an empty string instead of becoming a lone comma, and `Lines` then leaves
 * it out.
 */
function businessAddressLines({ business }: Invoice, phoneLabel = "Mobile : "): string[] {
  return [business.street && `${business.street}, `, cityLine(business), labelled(phoneLabel, business.phone)];
}

interface BusinessColumnsProps {
  invoice: Invoice;
  phoneLabel?: string;
  /** The voucher's number and dates. */
  details: Detail[];
}

/** The business's address, its registration and the voucher's details, side by side. */
export function BusinessColumns({ invoice, phoneLabel, details }: BusinessColumnsProps) {
  const { business } = invoice;
  // The place of supply stands outside `filled`, so its row is there whatever the tax numbers
  // hold.
  const registration: Detail[] = [
    ["Place of supply", placeText(invoice.placeOfSupply)],
    ...filled([
      ["GSTIN", business.gstin],
      ["PAN Number", business.pan],
    ]),
  ];
  // The weights are shares, not percentages: 40 + 39 + 38 = 117, so the address gets 40/117, about
  // 34%, of the width left after the two gaps of 10.
  return (
    <View style={{ ...row, columnGap: 10, marginTop: 4 }}>
      <Lines style={share(40)} lines={[[business.name, bold], ...businessAddressLines(invoice, phoneLabel)]} />
      <Details style={share(39)} labelWidth={68} details={registration} />
      <Details
        style={share(38)}
        labelWidth={78}
        labelStyle={bold}
        valueStyle={{ textAlign: "right" }}
        details={details}
      />
    </View>
  );
}

/** The foot of a page: the business's address and its tax numbers. */
export function BusinessBand({ invoice, style }: { invoice: Invoice; style: Style }) {
  return (
    <View style={{ ...spread, flexGrow: 1, padding: 20, marginTop: 8, ...style }}>
      <Lines style={share()} lines={businessAddressLines(invoice)} />
      <View>
        <Labelled label="GSTIN : " value={invoice.business.gstin} />
        <Labelled label="PAN : " value={invoice.business.pan} />
        <Text>{`Place of supply : ${placeText(invoice.placeOfSupply)}`}</Text>
      </View>
    </View>
  );
}

interface AddressBlockProps {
  title: string;
  lines: TextLine[];
  details?: Detail[];
}

export function AddressBlock({ title, lines, details = [] }: AddressBlockProps) {
  return (
    <Section title={title}>
      <Lines lines={lines} />
      <Details labelWidth={60} details={details} />
    </Section>
  );
}

/** The names, the address on one line and the party's phone. */
export function compactAddress({ party }: Invoice, address: Recipient): TextLine[] {
  // The phone comes from the invoice's party and not from `address`, so the billing and the
  // shipping block print the same number.
  return [[address.name, bold], address.contact, addressLine(address), labelled("Mobile : ", party.phone)];
}

export function partyTaxLines({ party }: Invoice): string[] {
  return [labelled("GSTIN : ", party.gstin), labelled("PAN Number : ", party.pan)];
}

/**
 * Needs only the `state` of an address, so it serves billing and shipping alike; the result fits
 * the `details` of `AddressBlock`.
 */
export function stateDetails({ state }: Address): Detail[] {
  return filled([
    ["State", state.name],
    ["State Code", state.code],
  ]);
}

function Members({ invoice: { members, member }, phoneLabel }: { invoice: Invoice; phoneLabel: string }) {
  // Shared by the `members` list and the single `member`, so both print a bold name over a
  // labelled mobile. The list sets its entries at half width and wraps, which puts two on a row.
  const linesOf = ({ name, mobile }: Member): TextLine[] => [[name, bold], `${phoneLabel} ${mobile}`];
  return (
    <>
      {members.length > 0 && (
        <Section title="MEMBERS" bodyStyle={{ ...row, flexWrap: "wrap" }}>
          {members.map((each) => (
            <Lines
              key={each.name + each.mobile}
              lines={linesOf(each)}
              style={{ width: "50%", paddingRight: 10, marginBottom: 6 }}
            />
          ))}
        </Section>
      )}
      {member && <AddressBlock title="MEMBER" lines={linesOf(member)} />}
    </>
  );
}

interface PartyColumnsProps {
  invoice: Invoice;
  billing: ReactNode;
  /**
   * Called with the ship-to address, and only when the invoice has one.
   */
  shipping: (address: Recipient) => ReactNode;
  memberPhoneLabel?: string;
  style?: Style;
  /** Frames the two halves, with this much room inside each. */
  framePadding?: number;
}

/** Who is billed on the left; the members, or where the goods go, on the right. */
export function PartyColumns(props: PartyColumnsProps) {
  const { invoice, billing, shipping, memberPhoneLabel = "Mobile : ", style, framePadding: padding } = props;
  // A `framePadding` of 0 counts as none: the halves then have no border and keep 10 each towards
  // the middle, 20 between their texts. With 6, each half has 6 on all sides, and the right one
  // draws the dividing rule as its left border.
  const left = padding ? { padding } : { paddingRight: 10 };
  const right = padding ? { padding, borderLeft: rule() } : { paddingLeft: 10 };
  // `style` comes after the frame's border, so a border given by the caller wins.
  return (
    <View style={{ ...row, ...(padding ? { border: rule() } : {}), ...style }}>
      <View style={{ width: "50%", ...left }}>{billing}</View>
      <View style={{ width: "50%", ...right }}>
        <Members invoice={invoice} phoneLabel={memberPhoneLabel} />
        {invoice.shipTo && shipping(invoice.shipTo)}
      </View>
    </View>
  );
}

/** The parties of the colour themes that print the street and the town on lines of their own. */
export function PostalParties({
  invoice,
  town,
  style,
}: {
  invoice: Invoice;
  town: (address: Address) => string;
  style?: Style;
}) {
  // The town depends on the street: without a street its line is empty too, and `Lines` drops
  // both. Unlike `compactAddress`, this prints the phone of the address itself.
  const linesOf = (address: Recipient) => [
    address.name,
    address.contact,
    address.street,
    address.street && town(address),
    labelled("Mobile: ", address.phone),
  ];
  const place = labelled("Place of Supply : ", placeText(invoice.placeOfSupply));
  return (
    <PartyColumns
      invoice={invoice}
      style={style}
      billing={
        <AddressBlock
          title="BILL TO"
          lines={[...linesOf(invoice.billTo), labelled("GSTIN : ", invoice.party.gstin), place]}
        />
      }
      shipping={(address) => <AddressBlock title="SHIP TO" lines={linesOf(address)} />}
    />
  );
}

/** An open band under a hairline, unless the theme frames it. */
export function CustomAttributesBlock({ invoice: { attributes }, style }: { invoice: Invoice; style?: Style }) {
  // Without this return, an invoice with no attributes would still get the hairline and its
  // margins.
  if (attributes.length === 0) return null;
  // A given `style` replaces the default band as a whole and is not merged with it, so the theme
  // must bring its own margin and padding.
  const band = style ?? { borderTop: rule("#999", 0.5), marginTop: 10, paddingTop: 8 };
  return (
    <View style={{ ...row, flexWrap: "wrap", columnGap: 20, rowGap: 6, ...band }}>
      {attributes.map(({ name, value }) => (
        <Lines key={name + value} lines={[[name, bold], value]} style={{ maxWidth: "100%" }} />
      ))}
    </View>
  );
}
