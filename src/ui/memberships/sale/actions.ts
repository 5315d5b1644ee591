import type { SubscriptionPayload, SubscriptionWithBills } from "#shared/records/index.ts";
import { membershipPackages } from "#ui/catalogue/index.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { confirmReplace } from "#ui/core/kit/dialogs/confirm.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { requireOnline } from "#ui/core/server/online.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import type { AppThunk, RootState } from "#ui/core/store/store.ts";
import type { BillRules } from "#ui/vouchers/index.ts";
import { readMembership } from "../list/store.ts";
import { createMember, memberList, reserveMemberNumber } from "../members/store.ts";
import { confirmSecond } from "./confirmSecond.tsx";
import { applyRules } from "./lines.ts";
import { buildSubscriptionPayload, checkCart } from "./payload.ts";
import { memberOf } from "./people.ts";
import type { Sale, SaleMember } from "./sale.ts";
import { saleToEdit } from "./storedSale.ts";

const getSubscriptionNumber = asyncAction(
  "createSubscription/getSubscriptionNumber",
  () => dataOf(api.getDocNumber({ resource: "subscription" })),
  { logAs: "Error while fetching subscription number" },
);

/** The next membership number, which is never handed out again. */
export const reserveNumber = (): AppThunk<Promise<string>> => (dispatch) =>
  dispatch(getSubscriptionNumber())
    .unwrap()
    .catch(() => {
      throw new Error("Error while getting subscription number. Please try again later.");
    });

const createSubscription = asyncAction(
  "createSubscription/create",
  (subscription: SubscriptionPayload) => savedData(api.createSubscription({ subscription })),
  { logAs: "Error while creating subscription", changes: ["subscription", "voucher"] },
);

interface MembershipEdit {
  id: number;
  stored: SubscriptionPayload;
  changes: Partial<SubscriptionPayload>;
}

/** The edited membership comes back with the next pull. This terminal may not have heard of the last edit elsewhere. */
const editSubscription = asyncAction(
  "createSubscription/edit",
  async ({ id, stored, changes }: MembershipEdit, { server }) => {
    await requireOnline();
    await server.put(`subscriptions/${id}`, { ...stored, ...changes, changed_fields: Object.keys(changes) });
  },
  { logAs: "Error while updating subscription" },
);

const termsOf = (state: RootState) => ({ settings: selectSettings(state), userId: selectUserId(state) });

/** The member of a single membership, if there is one yet. */
const findHolder =
  (sale: Sale): AppThunk<Promise<SaleMember | null>> =>
  async (dispatch, getState) =>
    memberOf(sale, memberList.select(getState()).data ?? []) ??
    // The list on show may be older than a member made a moment ago, as by a Save that then failed.
    memberOf(sale, await dispatch(memberList.fetch()).unwrap());

/** A party that is no member yet becomes one. */
const enrolParty =
  ({ party }: Sale): AppThunk<Promise<SaleMember>> =>
  async (dispatch) => {
    if (!party) throw new Error("Please select or create a member");
    if (!party.phone_number) throw new Error("Please enter party phone number");
    notify.warning("No member selected. The selected party will be assigned as the default member.");
    const member_id = await dispatch(reserveMemberNumber()).unwrap();
    return dispatch(createMember({ member_name: party.name, mobile: party.phone_number, member_id })).unwrap();
  };

/**
 * Checks and stores a new membership, and answers its first bill, or nothing when the user turns back. Whatever stops it is
 * thrown.
 */
export const submitMembership =
  (sale: Sale): AppThunk<Promise<{ billId: number | undefined } | undefined>> =>
  async (dispatch, getState) => {
    checkCart(sale);
    const subscription_number = sale.subscription_number.trim() || (await dispatch(reserveNumber()));
    const found = sale.group ? null : await dispatch(findHolder(sale));
    const people = sale.group ?? [found ?? { member_name: sale.party?.name ?? "" }];
    if (!(await confirmSecond(sale, people, membershipPackages.select(getState()).data ?? []))) return undefined;
    const member = sale.group ? null : (found ?? (await dispatch(enrolParty(sale))));
    const payload = buildSubscriptionPayload({ ...sale, subscription_number }, { member, ...termsOf(getState()) });
    const saved = await dispatch(createSubscription(payload)).unwrap();
    if (member && payload.trainer_id !== member.trainer_id) dispatch(recordsChanged(["member"]));
    return { billId: saved.subscription_voucher?.voucher_id };
  };

const ownTerms = ["subscription_number", "start_date", "notes", "future_discount", "trainer_id"];

/**
 * Saves what was changed in the form of a membership. Its lines and figures follow from each other, and count as one.
 * Answers whether it was saved: not when the user turns back from replacing somebody else's.
 */
export const saveEditedMembership =
  (opened: SubscriptionWithBills, sale: Sale, rules: BillRules): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    checkCart(sale);
    const payloadOf = (each: Sale) => buildSubscriptionPayload(each, { member: each.member, ...termsOf(getState()) });
    const asShown = (membership: SubscriptionWithBills) => payloadOf(applyRules(saleToEdit(membership, rules), rules));
    const edited = payloadOf(sale);
    const billed = (Object.keys(edited) as (keyof SubscriptionPayload)[]).filter((key) => !ownTerms.includes(key));
    const before = asShown(opened);
    const stored = asShown(await readMembership(opened.id));
    const changes = changedFields(before, edited, billed);
    const rebills = (from: SubscriptionPayload, to: SubscriptionPayload) =>
      "subscription_items" in changedFields(from, to, billed);
    const replacesOthers = rebills(before, edited) && rebills(before, stored) && rebills(stored, edited);
    if (replacesOthers && !(await confirmReplace({ title: "Membership Changed" }))) return false;
    await dispatch(editSubscription({ id: opened.id, stored, changes })).unwrap();
    return true;
  };
