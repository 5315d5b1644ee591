// The screens ask the server first and call these once it has agreed, so nothing is queued.
import Joi from "joi";
import type { Knex } from "knex";
import { reactivatedCycle } from "#shared/memberships/reactivation.ts";
import { statusColumns } from "#shared/memberships/status.ts";
import type { FormNumber, SubscriptionRow } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { withAllBills } from "./graphs.ts";
import { dueDaysSchema } from "./saleSchema.ts";

/**
 * Lets the next pull bring the membership once more, even if it has not changed: a server that is put back from a backup
 * before that pull has the earlier state again, under a stamp that this terminal knows.
 */
async function pullAgain(db: Knex, { syncstamp }: Pick<SubscriptionRow, "syncstamp">): Promise<void> {
  if (!syncstamp) return;
  const cursor = db("sync_state").where("resource_type", "subscription").where("cursor_syncstamp", ">=", syncstamp);
  await cursor.update({ cursor_syncstamp: syncstamp - 1 });
}

/** Opens the next cycle, without a bill. An active membership is left as it is. */
export const subscriptionActivation = operation<
  { subscriptionId: number; dueDays?: FormNumber },
  Pick<SubscriptionRow, "id" | "status" | "activated_at">
>({
  schema: Joi.object({ subscriptionId: idSchema, dueDays: dueDaysSchema }).unknown().required(),
  success: "Subscription activated successfully",
  failure: "An error occurred while activating the subscription",
  run: ({ subscriptionId: id, dueDays }, { write }) =>
    write(async ({ db }) => {
      const membership = await db<SubscriptionRow>("subscription").where({ id }).first();
      if (!membership) throw new Refusal(`Subscription with ID ${id} not found.`, null);
      if (membership.is_active) return { id, status: "active", activated_at: membership.activated_at };

      const [graph] = await withAllBills(db, [membership]);
      if (graph) await db("bill_queue").insert({ ...reactivatedCycle(graph, dueDays), subscription_id: id });
      const activated_at = nowTimestamp();
      await db("subscription")
        .where({ id })
        .update({ ...statusColumns("active"), activated_at });
      await pullAgain(db, membership);
      return { id, status: "active", activated_at };
    }),
});

/** Ends the billing. The bills stay, paid or not. */
export const subscriptionCancellation = operation<number, SubscriptionRow>({
  schema: idSchema,
  success: "Subscription cancelled successfully",
  failure: "An error occurred while cancelling the subscription",
  run: (id, { write }) =>
    write(async ({ db, logger }) => {
      const membership = () => db("subscription").where({ id });
      if (!(await membership().update(statusColumns("cancelled")))) throw new Refusal("Subscription not found", null);
      await db("bill_queue").where("subscription_id", id).delete();
      logger.info(`Subscription ${id} was cancelled`);
      const cancelled: SubscriptionRow = await membership().first();
      await pullAgain(db, cancelled);
      return cancelled;
    }),
});
