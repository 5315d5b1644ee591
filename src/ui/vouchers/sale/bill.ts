import { readLocalStorageValue } from "@mantine/hooks";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { CartItem, LineFigures, VoucherLine } from "#shared/gst/voucherLine.ts";
import type {
  AddressColumns,
  DiscountType,
  PartyAddressRow,
  PartyRow,
  PaymentIntent,
  PaymentMode,
  TaxRow,
  VoucherGraph,
} from "#shared/records/index.ts";
import { isWalkIn, WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { localDay, nowTimestamp } from "#shared/time/dates.ts";
import type { Amount } from "#shared/values/money.ts";
import type { PriceListItemEntry } from "#ui/catalogue/index.ts";

/** What was asked of a line, where its figures cannot hold it. */
export interface GivenTerms {
  /** The discount in percent or money. The line has less of it while it is more than the whole. */
  givenDiscount?: number;
  /** The tax that the line gets again when the business switches GST on. */
  givenTax?: Pick<CartItem, "tax_code" | "cess_rate"> & { tax_rate?: number };
  /** The cess did not come with the tax. A stored line does not tell. */
  hasTypedCess?: boolean;
  /** Its price was typed over one that includes GST, which now comes on top. */
  addsGst?: boolean;
}

export interface BillLine extends VoucherLine, GivenTerms {
  /** Tells the rows apart; two rows may hold the same product. */
  key: number;
  /** Its discount is whatever the price lists give, until someone types another. */
  followsPriceList: boolean;
  /** The next pieces get a line of their own. */
  hasTypedQuantity?: boolean;
  /** What takes its place once a name that was typed there has got its goods. Its quantity and price can be typed before. */
  open?: (BillLine & { typed: string }) | undefined;
}

/** The figures of a row, on a bill or on the sale of a membership. */
export type PricedLine = LineFigures & GivenTerms;

/** A party without an `id` becomes a new customer when the bill is saved. */
export type BillParty = Partial<PartyRow> & { name: string; party_addresses?: PartyAddressRow[] };

export type BillAddress = Partial<Omit<AddressColumns, "label">>;

export interface BillCharge {
  /** Tells it from the others on the form. */
  key?: string;
  charge_type: string;
  charge_value: Amount;
}

export interface MemberPricing {
  product_name: string;
  discount_rate: number;
  expiry_at: string | null;
  isApplied: boolean;
}

/** What an edited voucher brings along. A stored figure stands as long as the amount that it was worked out on does. */
export interface StoredTerms {
  id: number;
  partyId: number | undefined;
  received: number;
  /** The part of it from payments for this voucher alone. Only these go along when the voucher changes its party. */
  receivedForItAlone: number;
  redeemedAmount: number;
  memberDiscount: { rate: number; base: number; amount: number };
  roundoff: { base: number; amount: number };
}

/** A voucher while it is entered or edited. Every total is derived from it by `billTotals`. */
export interface Bill {
  type: VoucherType;
  /** Empty until one is reserved. */
  voucher_number: string;
  /** Null stands for the moment of saving, so a bill left open overnight is not dated yesterday. */
  voucher_date: string | null;
  /** Null stands for the voucher date. */
  due_date: string | null;

  party: BillParty | null;
  place_of_supply: number | null;
  billing: BillAddress | null;
  /** The user emptied the billing address, so another party does not fill it again. */
  isBillingCleared: boolean;
  shipTo: "billing" | "other" | "none";
  /** Counts while `shipTo` is `other`. */
  shipping: BillAddress | null;

  lines: BillLine[];
  discountEnabled: boolean;
  hsnEnabled: boolean;
  cessEnabled: boolean;

  /** Taken off after GST. */
  orderDiscount: { type: DiscountType; value: number } | null;
  isRoundedOff: boolean;
  charges: BillCharge[];
  memberPricing: MemberPricing | null;
  /** As many of these points are spent as the bill can take. */
  redemption: { availablePoints: number; exchangeRate: number } | null;

  payment: {
    amount: number;
    mode: PaymentMode;
    reference_number: string;
    /** At a counter: from notes, to which the next one adds. */
    isCounted?: boolean;
    /** At a counter: taken before there were any goods, or for others than the bill has now. */
    isAhead?: boolean;
  };
  /** Whatever is open is taken now, however the total changes. Null until the user says so, as `isMarkedAsPaid` tells. */
  markAsPaid: boolean | null;

  notes: string;
  reference: string;
  tnc: string;
  custom_attributes: string;

  draftId: string;
  /** A counter takes up no other drafts than a counter's. */
  isFromCounter: boolean;
  /** The payment with a reference number that a resumed bill has brought along. Nobody knows yet if it was made. */
  unresolvedPayment: PaymentIntent | null;
  /** The quote, proforma invoice or purchase order that saving this bill closes. */
  conversion: { convertType: VoucherType; conversionSourceId: number; sourceUpdatedAt?: string | null } | null;
  stored: StoredTerms | null;
}

/** What the business contributes to the figures of a bill. */
export interface BillRules {
  taxList: readonly TaxRow[];
  isGstEnabled: boolean;
  /** The business's own place of supply. */
  homeState: number | null;
  priceListItems: readonly PriceListItemEntry[];
}

/** What a voucher's form holds when it is saved. */
export interface EnteredVoucher {
  bill: Bill;
  rules: BillRules;
  /** An edited voucher as it was when its form opened. */
  opened?: VoucherGraph;
}

export const walkInParty: BillParty = { id: WALK_IN_PARTY_ID, name: "Walk-in", type: "customer" };

const roundOffKey = (type: VoucherType) => `roundOff:${type}`;

/** The next bills of this type start with the Round Off of this one. */
export const keepRoundOff = ({ type, isRoundedOff }: Bill) =>
  localStorage.setItem(roundOffKey(type), JSON.stringify(isRoundedOff));

export function newBill(type: VoucherType): Bill {
  return {
    type,
    voucher_number: "",
    voucher_date: null,
    due_date: null,
    party: null,
    place_of_supply: null,
    billing: null,
    isBillingCleared: false,
    shipTo: "billing",
    shipping: null,
    lines: [],
    discountEnabled: false,
    hsnEnabled: false,
    cessEnabled: false,
    orderDiscount: null,
    isRoundedOff: readLocalStorageValue({ key: roundOffKey(type), defaultValue: false }),
    charges: [],
    memberPricing: null,
    redemption: null,
    payment: { amount: 0, mode: "cash", reference_number: "" },
    markAsPaid: null,
    notes: "",
    reference: "",
    tnc: "",
    custom_attributes: "{}",
    draftId: crypto.randomUUID(),
    isFromCounter: false,
    unresolvedPayment: null,
    conversion: null,
    stored: null,
  };
}

/** A typed item has a name and gets its product when the bill is saved. */
export const isFilled = (line: BillLine) => Boolean(line.product_id || line.product_name);

/** Whether the next goods may come here. */
export const isFree = (line: BillLine) => !isFilled(line) && !line.open;

export const filledLines = (bill: Bill) => bill.lines.filter(isFilled);

/** The party of an edited voucher keeps the member rate that it was billed at, whatever its membership is today. */
export const hasStoredParty = ({ stored, party }: Bill) => stored !== null && stored.partyId === party?.id;

/** An order is paid when it is fetched. */
export const isDueLater = ({ voucher_date, due_date }: Bill) =>
  due_date !== null && localDay(due_date) > localDay(voucher_date ?? nowTimestamp());

/** Whoever walks in pays at once. A counter asks for the payment, and an edit keeps what is stored. */
export function isMarkedAsPaid(bill: Bill): boolean {
  const { markAsPaid, party, isFromCounter } = bill;
  return markAsPaid ?? (isWalkIn(party) && !isFromCounter && !hasStoredParty(bill) && !isDueLater(bill));
}

/** Whether the bill is worth a draft. */
export function hasContent(bill: Bill): boolean {
  const hasParty = bill.party !== null && !isWalkIn(bill.party);
  return hasParty || !bill.lines.every(isFree) || bill.notes !== "" || bill.charges.length > 0;
}
