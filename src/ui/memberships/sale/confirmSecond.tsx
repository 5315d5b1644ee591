import { isShortCycle } from "#shared/memberships/cycles.ts";
import { isLikeName } from "#shared/memberships/names.ts";
import type { LightMembership } from "#shared/records/index.ts";
import { localDay, today } from "#shared/time/dates.ts";
import type { MembershipPackage } from "#ui/catalogue/index.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { translate } from "#ui/i18n/index.ts";
import { namesOf, planOf } from "../columns.tsx";
import { readMembershipRows } from "../list/store.ts";
import type { Sale, SaleMember } from "./sale.ts";

/** Who is no member yet has no id. */
type Person = Pick<SaleMember, "member_name"> & Partial<SaleMember>;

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

/** A pass is for guests, and for members between two memberships. */
function isPass(sale: Sale, packages: readonly MembershipPackage[]): boolean {
  const planId = sale.lines.find(({ sub_type }) => sub_type === "plan")?.product_id;
  const plan = packages.flatMap(({ child_products }) => child_products).find(({ id }) => id === planId)?.plan;
  return plan?.expires_after === 1 && isShortCycle(plan.interval, plan.interval_unit);
}

/**
 * Whoever sells a membership anew each month, as in a receipt book, has its members billed twice. One of them can be held
 * under another spelling or phone number, if the same party pays. False when the user finds that it is so.
 */
export async function confirmSecond(sale: Sale, people: readonly Person[], packages: readonly MembershipPackage[]) {
  if (isPass(sale, packages)) return true;
  const ofParty = sale.party ? await readMembershipRows({ partyId: sale.party.id }) : [];
  for (const { id, member_name } of people) {
    const isTheirs = (row: LightMembership) =>
      [row.first_member, ...(row.more_names?.split(", ") ?? [])].some((name) => isLikeName(name, member_name));
    const own = id ? await readMembershipRows({ memberId: id }) : [];
    const held = [...own, ...ofParty.filter(isTheirs)].find(renews);
    if (!held) continue;
    const message = `${namesOf(held)}: ${planOf(held)} ${translate("gets its bills by itself. Sell a second one?")}`;
    return confirm({ title: "Second membership?", message: <>{message}</>, confirmLabel: "Save anyway", danger: true });
  }
  return true;
}
