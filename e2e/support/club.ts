/*
 * Seeds a sold membership through the page's bridge, in an order that matters because later
 * records carry ids returned by earlier calls.
 */
import type { Page } from "@playwright/test";
import { today } from "#shared/dates.ts";
import type { SubscriptionProductPayload } from "#shared/records/index.ts";
import { apiOf, dataOf } from "./business.ts";

/** Makes a package with one item of each kind and a member, and sells the plan to that member. */
export async function addMembership(page: Page, party_id: number) {
  const api = apiOf(page);
  const add = (subProduct: SubscriptionProductPayload) => dataOf(api.createSubscriptionProduct({ subProduct }));
  const owner = await add({ name: "Yoga", code: "YOGA" });
  // The kind doubles as the name, and `owner.id` ties the item to its package, which must
  // therefore exist first.
  const item = (sub_type: string) => ({ name: sub_type, sub_type, sale_price: 500, parent_product: owner.id });
  const plan = await add({ ...item("plan"), plan: { interval: 1, interval_unit: "month" } });
  const addon = await add({ ...item("addon"), addon: { type: "recurring", interval_unit: "month" } });
  const fee = await add({ ...item("setup_fee"), setup_fee: { is_refundable: 0 } });
  const member = await dataOf(
    api.createMember({ member: { member_name: "Uma", mobile: "9000000002", member_id: "M1" } }),
  );
  // Only the plan is sold: one at 500 makes up the `grand_total` of 500, while the add-on and the
  // fee are merely created and returned.
  const subscription_items = [{ type: "plan" as const, product_id: plan.id, price: 500, quantity: 1 }];
  const sale = { party_id, member_id: member.id, product_id: owner.id, start_date: today(), grand_total: 500 };
  const membership = await dataOf(api.createSubscription({ subscription: { ...sale, subscription_items } }));
  return { owner, plan, addon, fee, member, membership };
}
