/*
 * Turns a stored voucher and the business settings into the single `Invoice` object that layouts
 * draw from. `buildInvoice` is the entry: the helpers settle the title, addresses, lines and the
 * part that comes from settings, and the finished lines then go to `buildTotals`. Missing text
 * becomes an empty string on the way, so a layout can test such a field by its truth alone.
 * Nothing is kept between calls.
 */
import { formatSlotItemName } from "#shared/bookings/slotNames.ts";
import { attributeText } from "#shared/customAttributes.ts";
import { paymentStatus, type VoucherType, voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import { billedGstin } from "#shared/gst/billedGstin.ts";
import { formatHsn, hasHsn } from "#shared/gst/hsn.ts";
import { homeStateOf, stateName } from "#shared/gst/states.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { isFlagOn, isFlagOnByDefault } from "#shared/values/flags.ts";
import { parseList, parseRecord } from "#shared/values/json.ts";
import { roundQuantity, toFixed2, toNumber } from "#shared/values/money.ts";
import { buildTotals } from "./buildTotals.ts";
import { resolveInvoiceColor, tintColor, toThemeId } from "./colors.ts";
import { subTypeLabel } from "./format.ts";
import type { Invoice, InvoiceLine, InvoicePictures, Member, Place, Recipient } from "./invoice.ts";
import type { VoucherMember, VoucherViewLine, VoucherViewRecord } from "./voucherView.ts";

export interface InvoiceSource {
  voucher: VoucherViewRecord;
  settings: BusinessSettings;
  pictures?: InvoicePictures;
}

/**
 * Null and undefined both give "", which lets the `||` fallbacks below treat missing and blank
 * text alike. The number 0 is kept as "0".
 */
const text = (value: unknown) => String(value ?? "").trim();

const place = (code: number | string | null | undefined): Place => ({ code: text(code), name: stateName(code) });

/** They are stored as a list, or as a record by their ids. */
function attributesOf({ custom_attributes: stored }: VoucherViewRecord): Invoice["attributes"] {
  // The list is tried only when the stored value does not parse as a record. An entry that is not
  // a record itself is kept, under the name "-", rather than dropped.
  return Object.values(parseRecord(stored) ?? parseList(stored))
    .map(parseRecord)
    .map((each) => ({ name: text(each?.name) || "-", value: attributeText(each?.value ?? "-").trim() }));
}

/** A sale is a tax invoice unless GST is off and was off when it was billed. */
function titleOf(type: VoucherType, { tax_total, cess_total }: VoucherViewRecord, settings: BusinessSettings): string {
  if (type !== "sales_invoice") return type === "quote" ? "QUOTATION" : voucherTypeLabel(type).toUpperCase();
  // Stored tax outweighs the present setting: a sale billed with a tax of 18 stays a tax invoice
  // after GST is switched off.
  const bearsTax = toNumber(tax_total) + toNumber(cess_total) > 0;
  // The empty title leaves the wording to the layout; Theme2 prints "TAX INVOICE" in its place.
  if (bearsTax || isFlagOnByDefault(settings.gst_enable)) return "";
  // With a GSTIN but without GST, a business is under the composition scheme.
  return text(settings.gstin) ? "BILL OF SUPPLY" : "INVOICE";
}

function hasShippingAddress(voucher: VoucherViewRecord): boolean {
  const isOrdinary = ![voucher.is_subscription, voucher.is_slot, voucher.is_service].some(isFlagOn);
  // Only an explicit `false` hides the shipping address. Absent metadata, or metadata without the
  // key, counts as having one. Subscriptions, slots and services have none in any case.
  return isOrdinary && parseRecord(voucher.metadata)?.has_shipping !== false;
}

/** A voucher may have either address without the other. The party stands in for a missing name or phone. */
function addressOf(type: "billing" | "shipping", { address = [], party }: VoucherViewRecord): Recipient {
  const untyped = address.filter((each) => !each.type);
  // A row of the wanted type wins wherever it stands. Otherwise the rows without a type count by
  // position among themselves, the first for billing and the second for shipping. With no row
  // found, the address is blank except for the party's name and phone.
  const row = address.find((each) => each.type === type) ?? untyped[type === "billing" ? 0 : 1];
  return {
    name: text(row?.name) || text(party?.name),
    contact: "",
    street: text(row?.address),
    city: text(row?.city),
    state: place(row?.state),
    pincode: text(row?.pincode),
    phone: text(row?.phone_number) || text(party?.phone_number),
  };
}

/** A bill names the party itself, whose GSTIN it bears. */
function billedAddress(voucher: VoucherViewRecord): Recipient {
  const address = addressOf("billing", voucher);
  const name = text(voucher.party?.name) || address.name;
  // `contact` carries the name on the address only where it differs from the printed one, so that
  // the same name does not appear twice. An address without a name has already taken the party's
  // in `addressOf`, and so leaves `contact` empty.
  return { ...address, name, contact: address.name === name ? "" : address.name };
}

function buildLine(item: VoucherViewLine, index: number, isSlot: boolean): InvoiceLine {
  const [name, code] = [text(item.product_name), text(item.product_code)];
  // A slot's code is worked into its name, so `code` stays empty there and is not printed again.
  // Where no cess rate is stored, it is derived from the amounts: a cess of 12 on a taxable value
  // of 400 gives 12 * 100 / 400 = 3.
  return {
    serial: index + 1,
    name: isSlot ? formatSlotItemName(name, code) : name,
    code: isSlot ? "" : code,
    hsn: hasHsn(item.hsn) ? formatHsn(item.hsn) : "",
    kind: subTypeLabel(item.product?.sub_type),
    quantity: roundQuantity(toNumber(item.quantity)),
    unit: text(item.unit),
    price: toFixed2(item.item_price),
    discountPercent: toFixed2(item.item_discount),
    discount: toFixed2(item.item_discount_amount),
    taxable: toFixed2(item.taxable_value),
    taxRate: toNumber(item.tax_rate),
    cgst: toFixed2(item.cgst),
    sgst: toFixed2(item.sgst),
    igst: toFixed2(item.igst),
    tax: toFixed2(item.tax_total),
    cessRate: toFixed2(item.cess_rate || (toNumber(item.cess) * 100) / toNumber(item.taxable_value)),
    cess: toFixed2(item.cess),
    total: toFixed2(item.net_total),
  };
}

const toMember = (member: VoucherMember): Member => ({ name: text(member.member_name), mobile: text(member.mobile) });

function fromSettings(settings: BusinessSettings) {
  // Themes without a palette give undefined here. `tintColor` must receive that undefined value,
  // for which it returns #f0f0f0; given the black fallback used for `accent`, it would compute
  // #ebebeb.
  const accent = resolveInvoiceColor(toThemeId(settings.invoice_theme), settings.invoice_color);
  return {
    business: {
      name: text(settings.business_name),
      street: text(settings.business_address),
      city: text(settings.city),
      state: place(settings.state),
      pincode: text(settings.pincode),
      phone: text(settings.business_phone),
      gstin: text(settings.gstin),
      pan: text(settings.pan),
    },
    account: {
      holder: text(settings.card_holder_name),
      number: text(settings.account_number),
      ifsc: text(settings.ifsc_code),
      bank: text(settings.bank),
      branch: text(settings.branch_name),
    },
    currency: settings.currency ?? "₹",
    upiId: text(settings.upi_payment),
    standingNotes: text(settings.notes),
    accent: accent ?? "#000000",
    tint: tintColor(accent),
  };
}

export function buildInvoice({ voucher, settings, pictures = {} }: InvoiceSource): Invoice {
  // A voucher without a type counts as a sale. Use this `type` below rather than `voucher.type`,
  // as the call to `billedGstin` does by overriding the voucher's own.
  const { type = "sales_invoice", party } = voucher;
  const isSlot = isFlagOn(voucher.is_slot);
  // Built ahead of the result because the discount flags and `buildTotals` both read the finished
  // lines, so that the totals add up the same rounded figures that are printed.
  const lines = (voucher.items ?? []).map((item, index) => buildLine(item, index, isSlot));
  // The place of supply falls back to the home state, and the terms to those in the settings.
  // Notes have no such fallback: those of the settings travel separately as `standingNotes`.
  // `lineDiscounts.percent` asks for a percentage on some line, while `any` is also true for a
  // discount given only as an amount.
  return {
    ...fromSettings(settings),
    type,
    title: titleOf(type, voucher, settings),
    number: text(voucher.voucher_number),
    reference: text(voucher.reference),
    date: voucher.voucher_date,
    dueDate: voucher.due_date,
    reservationDate: voucher.reservation_date,
    status: paymentStatus(voucher.grand_total, voucher.paid_amount),
    isPurchase: type === "purchase_invoice" || type === "purchase_order",
    isMembership: isFlagOn(voucher.is_subscription),
    isSlot,
    placeOfSupply: place(voucher.place_of_supply || homeStateOf(settings)),
    party: {
      phone: text(party?.phone_number),
      gstin: text(billedGstin({ ...voucher, type })),
      pan: text(party?.pan),
      placeOfSupply: place(party?.place_of_supply),
    },
    billTo: billedAddress(voucher),
    shipTo: hasShippingAddress(voucher) ? addressOf("shipping", voucher) : null,
    members: (voucher.groupMembers ?? []).map(toMember),
    member: voucher.member ? toMember(voucher.member) : null,
    membershipPackage: voucher.package ? { name: text(voucher.package.name), code: text(voucher.package.code) } : null,
    coveringPlan: isFlagOn(voucher.is_slot_membership_discounted) ? text(voucher.membershipPlanName) : "",
    attributes: attributesOf(voucher),
    lines,
    lineDiscounts: {
      percent: lines.some((line) => line.discountPercent > 0),
      any: lines.some((line) => line.discountPercent > 0 || line.discount > 0),
    },
    charges: (voucher.charges ?? []).map((charge) => ({
      name: text(charge.charge_type),
      amount: toFixed2(charge.charge_value),
    })),
    totals: buildTotals(voucher, lines),
    rewardPoints: voucher.rewardPoints ?? null,
    terms: text(voucher.tnc) || text(settings.terms_and_conditions),
    notes: text(voucher.notes),
    pictures,
  };
}
