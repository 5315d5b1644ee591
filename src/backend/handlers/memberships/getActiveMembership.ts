import Joi from "joi";
import { isMembershipActive } from "#shared/memberships/status.ts";
import type { SubscriptionRow } from "#shared/records/index.ts";
import { operation } from "../frame/operation.ts";
import { recordId } from "../vouchers/commonFields.ts";

/** The first of a party's memberships that is active, or null. */
export const getActiveMembership = operation<{ partyId: number }, SubscriptionRow | null>({
  schema: Joi.object({ partyId: recordId.required() }).required(),
  success: "success",
  failure: "Unable to check the membership",
  async run({ partyId }, { db }) {
    const memberships = await db<SubscriptionRow>("subscription").where({ party_id: partyId }).orderBy("id");
    return memberships.find(isMembershipActive) ?? null;
  },
});
