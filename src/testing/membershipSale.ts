/*
 * Builds the payload of a membership sale with the shared tax and totals functions, so its amounts
 * follow from the chosen products. Each product becomes a line, and the lines give the totals.
 */
import { buildVoucherLine } from "#shared/gst/voucherLine.ts";
import { cartItemOf, membershipTotals } from "#shared/memberships/bills.ts";
import type { SubscriptionItemInput, SubscriptionPayload, SubscriptionProductRecord } from "#shared/records/index.ts";
import { today } from "#shared/time/dates.ts";

interface Choices extends Partial<SubscriptionPayload> {
  products?: SubscriptionProductRecord[];
  /** On each line. */
  line?: Partial<SubscriptionItemInput>;
  groupPercent?: number;
  isRounded?: boolean;
}

/** A sale as the form works it out: by default, the plan alone, to Ravi, from today. */
export function saleOf(
  club: Record<"gym" | "plan", SubscriptionProductRecord> & Record<"party" | "ravi", { id: number }>,
  choices: Choices = {},
): SubscriptionPayload {
  const { products = [club.plan], line, groupPercent = 0, isRounded = false, ...header } = choices;
  // Without a choice the place of supply is 33, the same state; 27 would make the sale
  // inter-state.
  const isSameState = Number(header.place_of_supply ?? 33) === 33;
  const lines = products.map(({ id, sub_type, sale_price, tax_code }) => {
    const item = {
      type: sub_type as SubscriptionItemInput["type"],
      product_id: id,
      price: sale_price,
      quantity: 1,
      tax_code,
      ...line,
    };
    // `type` and `product_id` are set again last, so the built line cannot replace them.
    return { ...item, ...buildVoucherLine(cartItemOf(item), { isSameState }), type: item.type, product_id: id };
  });
  // The header comes last, so a test can override any field, even a computed total.
  return {
    party_id: club.party.id,
    member_id: club.ravi.id,
    product_id: club.gym.id,
    start_date: today(),
    place_of_supply: 33,
    subscription_items: lines,
    ...membershipTotals(lines, { isRounded, groupPercent }),
    closing_terms: { isRounded, groupPercent },
    ...header,
  };
}
