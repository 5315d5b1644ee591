/*
 * Fills a test back end with what a membership sale needs, and makes such sales. Products, members
 * and sales go through the page's operations, and a refused one throws at once in `dataOf`; only
 * the party is written straight to the database. The ids handed back are what a subscription
 * payload is built from.
 */
import { addRecord } from "#backend/db/records.ts";
import type { SubscriptionPayload } from "#shared/records/index.ts";
import { dataOf, type TestBackend } from "./backend.ts";

type Api = TestBackend["api"];

export { saleOf } from "./membershipSale.ts";

/** A package with a monthly plan, a recurring and a one-time add-on and a setup fee; a party; and two members. */
export async function openClub(
  { api, write }: Pick<TestBackend, "api" | "write">,
  planTerms: { expires_after?: number } = {},
) {
  // The tax code stands before the spread, so a product can bring its own.
  const add = async (subProduct: Parameters<Api["createSubscriptionProduct"]>[0]["subProduct"]) =>
    dataOf(await api.createSubscriptionProduct({ subProduct: { tax_code: "GST_18", ...subProduct } }));
  // Must be created first: the plan, add-ons and fee all name its id as their parent.
  const gym = await add({ name: "Gym", code: "GYM" });
  const child = (name: string, sale_price: number) => ({ name, code: name, sale_price, parent_product: gym.id });
  const monthly = { interval: 1, interval_unit: "month", pricing_type: "member_pricing", discount_rate: 5 } as const;
  // `planTerms` is spread after the monthly terms, so a test can add an expiry without restating
  // the rest.
  const plan = await add({ ...child("Monthly", 1000), sub_type: "plan", plan: { ...monthly, ...planTerms } });
  const addon = (type: "recurring" | "one-time") => ({
    sub_type: "addon",
    addon: { type, interval_unit: "month" as const },
  });
  const locker = await add({ ...child("Locker", 200), ...addon("recurring") });
  const kit = await add({ ...child("Kit", 300), ...addon("one-time") });
  const fee = await add({ ...child("Joining", 500), sub_type: "setup_fee", setup_fee: { is_refundable: 0 } });

  // The party has the same number as the member Ravi, while Uma's matches no party made here.
  const customer = { name: "Ravi Kumar", type: "customer", phone_number: "9000000001" };
  const party = { id: await write((tx) => addRecord(tx, "party", customer)) };
  const join = async (member_name: string, mobile: string) =>
    dataOf(await api.createMember({ member: { member_name, mobile, member_id: `M-${member_name}` } }));
  return {
    gym,
    plan,
    locker,
    kit,
    fee,
    party,
    ravi: await join("Ravi", "9000000001"),
    uma: await join("Uma", "9000000002"),
  };
}

/** Sells a membership, and answers its id and that of its bill. */
export async function sell({ api }: Pick<TestBackend, "api">, subscription: SubscriptionPayload) {
  const { id, subscription_voucher } = dataOf(await api.createSubscription({ subscription }));
  // The voucher is optional in the answer; without one `billId` becomes NaN, not undefined.
  return { id, billId: Number(subscription_voucher?.voucher_id) };
}
