import { isRecord, recordsIn, type UnknownRecord, without } from "#shared/values/json.ts";

const withoutDeleteFlag = (row: unknown) => (isRecord(row) ? without(row, ["queued_for_delete"]) : null);

/** On the way out, a product's `inventories` are its unsent stock movements, not its stock. */
export function productPayload(product: UnknownRecord): UnknownRecord {
  return {
    ...product,
    inventories: product.inventories_log,
    product_images: recordsIn(product.product_images).map((image) =>
      Object.fromEntries(Object.entries(image).filter(([, value]) => value !== null)),
    ),
    plan: withoutDeleteFlag(product.plan),
    addon: withoutDeleteFlag(product.addon),
    setup_fee: withoutDeleteFlag(product.setup_fee),
  };
}

/** The plans go as a list of ids, and as a pull brings them, so that an edit can name each. */
export function memberPayload(member: UnknownRecord): UnknownRecord {
  const training_plan_ids = recordsIn(member.assigned_plans).map((plan) => plan.training_plan_id);
  return { ...member, training_plan_ids, training_plans: training_plan_ids.map((id) => ({ id })) };
}

/** The bill and its lines travel beside the link row, not inside it. */
export function subscriptionPayload(subscription: UnknownRecord): UnknownRecord {
  const [link] = recordsIn(subscription.subscription_voucher);
  const [bill = {}] = recordsIn(link?.voucher);
  return {
    ...subscription,
    subscription_voucher: link ? without(link, ["voucher"]) : null,
    voucher: without(bill, ["items"]),
    voucher_items: bill.items ?? [],
  };
}
