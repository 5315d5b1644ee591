import type { LightMembership } from "#shared/records/index.ts";
import { localDay, today } from "#shared/time/dates.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { translate } from "#ui/i18n/index.ts";
import { namesOf, planOf } from "../columns.tsx";
import { readMembershipRows } from "../list/store.ts";
import type { SaleMember } from "./sale.ts";

/**
 * One that is not paid yet renews as soon as it is. So does one that was suspended: until its cycle ends, whoever comes to pay
 * means that one.
 */
export function renews({
  status,
  next_bill_date,
  cycle_end_date,
}: Pick<LightMembership, "status" | "next_bill_date" | "cycle_end_date">): boolean {
  if (next_bill_date === null || status === "cancelled") return false;
  return status !== "inactive" || localDay(cycle_end_date) > today();
}

/**
 * Whoever sells a membership anew each month, as in a receipt book, has its members billed twice. False when the user finds
 * that it is so.
 */
export async function confirmSecond(members: readonly SaleMember[]): Promise<boolean> {
  for (const { id } of members) {
    const held = (await readMembershipRows({ memberId: id })).find(renews);
    if (!held) continue;
    const message = `${namesOf(held)}: ${planOf(held)} ${translate("gets its bills by itself. Sell a second one?")}`;
    return confirm({ title: "Second membership?", message: <>{message}</>, confirmLabel: "Save anyway", danger: true });
  }
  return true;
}
