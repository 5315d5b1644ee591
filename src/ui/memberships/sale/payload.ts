/*
 * Decides whether the sale on the form can be sold and turns it into the payload for the server.
 * `missingFields` words the gaps in the header, and `checkCart` throws the first objection to the
 * lines or the group. Both belong before `buildSubscriptionPayload`, which itself refuses just a
 * missing party, package or start date.
 */
import { supplyTo } from "#shared/gst/placeOfSupply.ts";
import { homeStateOf } from "#shared/gst/states.ts";
import { sumVoucherTotals } from "#shared/gst/totals.ts";
import { earliestStart } from "#shared/memberships/cycles.ts";
import type { SubscriptionPayload } from "#shared/records/index.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { toNumber, toPaise } from "#shared/values/money.ts";
import { cessRefusal, lineDiscountRefusal } from "#ui/vouchers/index.ts";
import { trainerOf } from "./people.ts";
import { filledLines, hasFutureDiscount, type Sale, type SaleLine, type SaleMember } from "./sale.ts";
import { saleTotals } from "./totals.ts";

/** The messages of the fields that are still empty. */
export function missingFields({ party, product_id, start_date, stored }: Sale) {
  const noPackage = stored ? { message: "Please select product" } : { message: "Please select package" };
  // Dates written as year-month-day compare as text in the order of the days. A stored sale may
  // keep a start that has passed, while a new one with too early a day gets the same message as an
  // empty field.
  const hasStart = start_date && (stored || start_date >= earliestStart());
  return {
    party: party ? undefined : { message: "Please select party" },
    product_id: product_id ? undefined : noPackage,
    start_date: hasStart ? undefined : { message: "Start date is required" },
  };
}

/** Throws the text to show when the cart or the group cannot be sold. */
export function checkCart(sale: Sale): void {
  const lines = filledLines(sale);
  if (!lines.some((line) => line.sub_type === "plan")) throw new Error("Please Select a Plan");
  if (lines.some((line) => line.quantity <= 0)) throw new Error("Please Select quantity of the product!");
  if (sale.group && sale.group.length < 2) throw new Error("Group membership should have more than one member");
  // Goes through the lines in cart order, the discount before the cess, and shows the first
  // refusal found.
  const refusal = lines.flatMap((line) => [lineDiscountRefusal(line), cessRefusal(line)]).find(Boolean);
  if (refusal) throw new Error(refusal);
  // Above 9,007,199,254,740,991 paise a number no longer holds each whole paisa exactly.
  if (!Number.isSafeInteger(toPaise(sumVoucherTotals(lines).grand_total))) throw new Error("The total is too large");
}

/**
 * Code and cess rate come from `givenTax` where the line has one, the rate and the amounts from
 * the line as billed. With GST off, a plan under GST_18 goes out with that code, but with
 * `tax_rate` 0 and `tax_total` 0.
 */
function linePayload(line: SaleLine) {
  // While GST is switched off, a membership keeps its tax for the renewals after that.
  const { tax_code, cess_rate } = { ...line, ...line.givenTax };
  const { product_name, quantity, unit, tax_rate, is_tax_included, tax_total } = line;
  const { item_discount, item_discount_amount, discount_type, cgst, sgst, igst, cess } = line;
  return {
    type: line.sub_type,
    product_id: Number(line.product_id),
    product_name,
    product_code: line.code,
    price: line.item_price,
    quantity,
    unit: unit ?? null,
    item_discount,
    item_discount_amount,
    discount_type,
    tax_code,
    tax_rate,
    is_tax_included,
    tax_total,
    cgst,
    sgst,
    igst,
    cess,
    cess_rate,
  };
}

interface Terms {
  /** Of a single membership. */
  member: SaleMember | null;
  settings: BusinessSettings;
  /**
   * Becomes `created_by` unless the stored sale already names its author.
   */
  userId: number | undefined;
}

/** A checked sale as `createSubscription` takes it, and as the server takes an edit. */
export function buildSubscriptionPayload(sale: Sale, { member, settings, userId }: Terms): SubscriptionPayload {
  const { party, product_id, start_date, place_of_supply, stored } = sale;
  if (!party || !product_id || !start_date) throw new Error("Please select party");
  const { columns, groupPercent } = saleTotals(sale, settings);
  // The first two are named just to keep them out of `totals`, which is spread into the payload
  // whole.
  const { subtotal, taxable_value, ...totals } = columns;
  return {
    party_id: party.id,
    product_id,
    start_date,
    place_of_supply,
    future_discount: hasFutureDiscount(sale),
    ...totals,
    closing_terms: { isRounded: sale.isRoundedOff, groupPercent },
    subscription_number: sale.subscription_number.trim(),
    supply_type: supplyTo(party, homeStateOf(settings), place_of_supply).supply_type,
    member_id: member?.id ?? null,
    trainer_id: trainerOf(sale, member),
    group_members: sale.group?.map(({ id }) => id) ?? [],
    subscription_items: filledLines(sale).map(linePayload),
    dueDays: toNumber(settings.due_days),
    notes: sale.notes.trim(),
    created_by: stored?.created_by ?? userId,
  };
}
