import Joi from "joi";
import { today } from "#shared/dates.ts";
import { localDaySql } from "../../db/localDays.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { recordId } from "../vouchers/commonFields.ts";

interface MemberPricing {
  product_id: number;
  product_name: string;
  discount_rate: number;
  pricing_type: "member_pricing";
  /** The first day on which the membership no longer holds. */
  expiry_at: string;
}

const START_SQL = localDaySql("subscription.start_date");
const EXPIRY_SQL = `date(${START_SQL}, subscription.expires_after || ' days')`;

/** The discount that a party holds through an active membership; the best one when it holds several. */
export const checkPartyHasMemberPricing = operation<{ partyId: number }, MemberPricing>({
  schema: Joi.object({ partyId: recordId.required() }).unknown().required(),
  success: "success",
  failure: "Unable to check member pricing",
  async run({ partyId }, { db }) {
    const pricing = await db("subscription")
      .join("subscription_item", "subscription_item.subscription_id", "subscription.id")
      .join("catalog_product as product", "product.id", "subscription_item.product_id")
      .join("plan", "plan.product_id", "product.id")
      .where({ "subscription.party_id": partyId, "subscription.status": "active", pricing_type: "member_pricing" })
      .whereRaw(`? >= ${START_SQL} and ? < ${EXPIRY_SQL}`, [today(), today()])
      .orderBy("discount_rate", "desc")
      .first<MemberPricing | undefined>(
        "product.id as product_id",
        "product.name as product_name",
        "discount_rate",
        "pricing_type",
        db.raw(`${EXPIRY_SQL} as expiry_at`),
      );
    if (!pricing) throw new Refusal("No member pricing found", null);
    return pricing;
  },
});
