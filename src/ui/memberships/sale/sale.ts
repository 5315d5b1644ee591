import type { buildPlanLine } from "#shared/gst/voucherLine.ts";
import type { SoldTerms } from "#shared/memberships/soldTerms.ts";
import type { MemberRow, PartyRow, SubscriptionItemRow } from "#shared/records/index.ts";
import type { GivenTerms } from "#ui/vouchers/index.ts";
import type { ItemType } from "../packages/itemKinds.ts";

export interface SaleLine extends ReturnType<typeof buildPlanLine>, GivenTerms {
  /** Tells the rows apart. */
  key: number;
  sub_type: ItemType;
  /** Its discount is whatever the price lists give, until someone types another. */
  followsPriceList: boolean;
  /** Whatever the number of members is. */
  hasTypedQuantity?: boolean;
}

export type SaleParty = Pick<PartyRow, "id" | "name" | "phone_number"> &
  Partial<Pick<PartyRow, "place_of_supply" | "gstin" | "updated_at">>;

export type SaleMember = Pick<MemberRow, "id" | "member_name" | "mobile" | "member_id" | "trainer_id">;

/** A membership while it is sold or edited. Every total is derived from it by `saleTotals`. */
export interface Sale {
  /** Empty until one is reserved. */
  subscription_number: string;
  start_date: string | null;
  party: SaleParty | null;
  place_of_supply: number | null;

  isSameAsParty: boolean;
  /** Without one, the member is the party itself. */
  member: SaleMember | null;
  /** Null for a single membership. */
  group: SaleMember[] | null;
  /** Undefined leaves the member's trainer as it is; null takes it away. */
  trainer_id: number | null | undefined;

  /** The package. */
  product_id: number | null;
  lines: SaleLine[];
  /** A price list switches discounts on, unless the user has `declined` them. */
  discounts: "off" | "on" | "declined";
  /** Undefined until someone chooses: see `hasFutureDiscount`. */
  future_discount: boolean | undefined;
  cessEnabled: boolean;
  isRoundedOff: boolean;
  notes: string;

  /** What an edited membership brings along and the form does not work out again. */
  stored: {
    id: number;
    created_by: number | null;
    groupPercent: number;
    renewsOn: string | null;
    future_discount: boolean;
    /** As they were sold. */
    items: readonly SubscriptionItemRow[];
    soldTerms: SoldTerms;
  } | null;
}

export function newSale(): Sale {
  return {
    subscription_number: "",
    start_date: null,
    party: null,
    place_of_supply: null,
    isSameAsParty: true,
    member: null,
    group: null,
    trainer_id: undefined,
    product_id: null,
    lines: [],
    discounts: "off",
    future_discount: undefined,
    cessEnabled: false,
    isRoundedOff: false,
    notes: "",
    stored: null,
  };
}

export const filledLines = (sale: Sale) => sale.lines.filter((line) => line.product_id);

/**
 * Whether later bills get the discounts too. An edit bears on those alone, so a discount that is typed there is meant for
 * them unless someone says otherwise.
 */
export function hasFutureDiscount({ discounts, future_discount, lines, stored }: Sale): boolean {
  const isAsSold = (line: SaleLine) =>
    stored?.items.some(
      ({ product_id, item_discount, item_discount_amount }) =>
        product_id === line.product_id &&
        (item_discount === line.item_discount || item_discount_amount === line.item_discount_amount),
    );
  const bringsDiscount = lines.some(
    (line) => line.item_discount_amount > 0 && !line.followsPriceList && !isAsSold(line),
  );
  return future_discount ?? (stored !== null && discounts === "on" && (stored.future_discount || bringsDiscount));
}

/** Whether leaving the form would lose anything. */
export const hasContent = (sale: Sale) => Boolean(sale.party || sale.product_id || sale.member || sale.group?.length);
