import { supplyTo } from "#shared/gst/placeOfSupply.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { toNumber } from "#shared/values/money.ts";
import type { BillRules } from "#ui/vouchers/index.ts";
import { applyGroupSize, applyRules } from "./lines.ts";
import type { Sale, SaleMember, SaleParty } from "./sale.ts";

/** A trainer chosen for the last party's member does not pass to the next one's. */
export function setParty(sale: Sale, party: SaleParty | null, rules: BillRules): Sale {
  const keepsMember = sale.member !== null || sale.party === null || party?.id === sale.party.id;
  const { place_of_supply } = supplyTo(party, rules.homeState);
  return applyRules({ ...sale, party, place_of_supply, trainer_id: keepsMember ? sale.trainer_id : undefined }, rules);
}

export function setMember(sale: Sale, member: SaleMember | null): Sale {
  const { trainer_id } = sale;
  if (member && member.id === sale.member?.id) return { ...sale, member };
  // One who was chosen first stays. One who was taken off was the trainer of somebody else.
  return { ...sale, member, trainer_id: sale.member === null ? (trainer_id ?? undefined) : undefined };
}

export const setSameAsParty = (sale: Sale, isSameAsParty: boolean): Sale => setMember({ ...sale, isSameAsParty }, null);

/** Who holds a single membership: the chosen member, else the one with the party's name and phone number. */
export function memberOf(sale: Pick<Sale, "member" | "party" | "group">, members: readonly SaleMember[]) {
  const { member, party, group } = sale;
  if (member || group || !party?.phone_number) return member;
  const isParty = ({ mobile, member_name }: SaleMember) =>
    mobile === party.phone_number && matchKey(member_name) === matchKey(party.name);
  return members.find(isParty) ?? null;
}

/** A group sale assigns no trainer. */
export function trainerOf(sale: Sale, member: SaleMember | null): number | null {
  if (sale.group) return null;
  return sale.trainer_id === undefined ? (member?.trainer_id ?? null) : sale.trainer_id;
}

/** The members of a group, or null to sell to a single member again. */
export function setGroup(sale: Sale, group: SaleMember[] | null, rules: BillRules): Sale {
  return applyGroupSize(setSameAsParty({ ...sale, group }, group === null), rules);
}

/** Without the setting there is no limit. */
export const largestGroup = (settings: BusinessSettings) => toNumber(settings.max_members) || Infinity;

/** The group with a member more, or null when it is full. */
export function joined(group: readonly SaleMember[], member: SaleMember, settings: BusinessSettings) {
  const others = group.filter(({ id }) => id !== member.id);
  return others.length < largestGroup(settings) ? [...others, member] : null;
}
