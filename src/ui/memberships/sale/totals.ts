import { sumVoucherTotals } from "#shared/gst/totals.ts";
import { membershipTotals } from "#shared/memberships/bills.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { roundPositiveMoney, sumMoney, toNumber } from "#shared/values/money.ts";
import { filledLines, type Sale } from "./sale.ts";

function groupPercentOf({ group, stored }: Sale, settings: BusinessSettings): number {
  if (!group) return 0;
  if (stored) return stored.groupPercent;
  const size = group.length;
  const percent = size === 2 || size === 3 || size === 4 ? toNumber(settings[`group_discount_${size}_members`]) : 0;
  return Math.min(Math.max(percent, 0), 100);
}

export type SaleTotals = ReturnType<typeof saleTotals>;

/** Every figure of a sale. */
export function saleTotals(sale: Sale, settings: BusinessSettings) {
  const lines = filledLines(sale);
  const groupPercent = groupPercentOf(sale, settings);
  const columns = membershipTotals(lines, { isRounded: sale.isRoundedOff, groupPercent });
  const sums = sumVoucherTotals(lines);
  const shared = sumMoney(lines.map((line) => (line.sub_type === "setup_fee" ? 0 : line.net_total)));
  return {
    /** As the membership and its bill store them. */
    columns,
    /** The unrounded sums over the lines. */
    sums,
    linesTotal: roundPositiveMoney(sums.grand_total),
    /** After the round-off and before the group's discount. */
    subtotal: sumMoney([columns.grand_total, columns.group_membership_discount]),
    /** Each member's share of the plan and the add-ons. */
    perMember: roundPositiveMoney(shared / (sale.group?.length || 1)),
    groupPercent,
  };
}
