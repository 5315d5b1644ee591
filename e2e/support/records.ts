import type { Page } from "@playwright/test";
import type { SubscriptionProductPayload } from "#shared/records/index.ts";
import { today } from "#shared/time/dates.ts";
import { partyForm } from "#testing/books.ts";
import { type Api, allPushed, apiOf, dataOf } from "./business.ts";

type Party = Parameters<Api["saveParty"]>[0];

export const addCustomer = (api: Api, name: string, phone_number: string, fields: Partial<Party> = {}) =>
  dataOf(api.saveParty({ ...partyForm(name), phone_number, ...fields }));

export const addMember = (api: Api, member_name: string, mobile: string, member_id: string) =>
  dataOf(api.createMember({ member: { member_name, mobile, member_id } }));

/** Stores a package, or one of its plans, add-ons and fees. */
export const addClubProduct = (api: Api, subProduct: SubscriptionProductPayload) =>
  dataOf(api.createSubscriptionProduct({ subProduct }));

/** The package GYM with its plan "Monthly", which is the answer. */
export async function addGym(api: Api, planFields: Partial<SubscriptionProductPayload>) {
  const gym = await addClubProduct(api, { name: "Gym", code: "GYM" });
  const monthly = { name: "Monthly", sub_type: "plan", parent_product: gym.id, ...planFields };
  return addClubProduct(api, { ...monthly, plan: { interval: 1, interval_unit: "month" } });
}

const goods = { type: "goods", unit: "PCS", is_tax_included: 0, created_by: 1, updated_by: 1 } as const;

/** Stores goods that cost half their price, untaxed by default, and lets the server and the page see them. */
export async function addGoods(page: Page, rows: [name: string, code: string, price: number, tax?: string][]) {
  const stored = [];
  for (const [name, code, sale_price, tax_code = "GST_NONE"] of rows) {
    const products = { ...goods, name, code, sale_price, cost_price: sale_price / 2, tax_code };
    stored.push(await dataOf(apiOf(page).createProduct({ products })));
  }
  await allPushed(page);
  await page.reload();
  return stored;
}

/** Makes a package with one item of each kind and a member, and sells the plan to that member. */
export async function addMembership(page: Page, party_id: number) {
  const api = apiOf(page);
  const add = (subProduct: SubscriptionProductPayload) => addClubProduct(api, subProduct);
  const owner = await add({ name: "Yoga", code: "YOGA" });
  const item = (sub_type: string) => ({ name: sub_type, sub_type, sale_price: 500, parent_product: owner.id });
  const plan = await add({ ...item("plan"), plan: { interval: 1, interval_unit: "month" } });
  const addon = await add({ ...item("addon"), addon: { type: "recurring", interval_unit: "month" } });
  const fee = await add({ ...item("setup_fee"), setup_fee: { is_refundable: 0 } });
  const member = await addMember(api, "Uma", "9000000002", "M1");
  const subscription_items = [{ type: "plan" as const, product_id: plan.id, price: 500, quantity: 1 }];
  const sale = { party_id, member_id: member.id, product_id: owner.id, start_date: today(), grand_total: 500 };
  const membership = await dataOf(api.createSubscription({ subscription: { ...sale, subscription_items } }));
  return { owner, plan, addon, fee, member, membership };
}
