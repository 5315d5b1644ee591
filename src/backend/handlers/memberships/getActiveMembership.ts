import Joi from "joi";
import { admitsOn } from "#shared/memberships/status.ts";
import type { SubscriptionRow } from "#shared/records/index.ts";
import { latestCycle } from "../../db/memberships.ts";
import { operation } from "../frame/operation.ts";
import { recordId } from "../vouchers/commonFields.ts";

/** The first of a party's memberships that is active and admits on the day, today unless one is given; or null. */
export const getActiveMembership = operation<{ partyId: number; day?: string | null }, SubscriptionRow | null>({
  schema: Joi.object({ partyId: recordId.required(), day: Joi.string().allow(null) }).required(),
  success: "success",
  failure: "Unable to check the membership",
  async run({ partyId, day }, { db }) {
    const memberships = await db<SubscriptionRow>("subscription").where({ party_id: partyId }).orderBy("id");
    for (const membership of memberships) {
      const bill_queue = await latestCycle(db, membership.id);
      if (admitsOn({ ...membership, bill_queue }, day ?? undefined)) return membership;
    }
    return null;
  },
});
