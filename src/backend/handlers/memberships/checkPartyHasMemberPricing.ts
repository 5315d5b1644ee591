import Joi from "joi";
import { today } from "#shared/time/dates.ts";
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

/** The bill of the running cycle. An edit may have chosen another plan already, for the next renewal. */
const RUNNING_BILL_SQL = `(select bill.id from subscription_voucher link
  cross join voucher bill on bill.id = link.voucher_id
  where link.subscription_id = subscription.id and coalesce(bill.metadata ->> 'cycle_start', '') <= ?
  order by bill.metadata ->> 'cycle_start' desc limit 1)`;

/** The discount that a party holds through an active membership; the best one when it holds several. */
export const checkPartyHasMemberPricing = operation<{ partyId: number }, MemberPricing>({
  schema: Joi.object({ partyId: recordId.required() }).unknown().required(),
  success: "success",
  failure: "Unable to check member pricing",
  async run({ partyId }, { db }) {
    const pricing = await db("subscription")
      .join("voucher_item as billed", "billed.voucher_id", db.raw(RUNNING_BILL_SQL, [today()]))
      .join("catalog_product as product", "product.id", "billed.product_id")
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
