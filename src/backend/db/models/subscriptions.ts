/*
 * Maps what is sold over time: plans, addons, setup fees, and subscriptions with their items,
 * vouchers, billing queue and members. `Subscription` is the centre, and most of the other tables
 * point to it by `subscription_id`. Plans are tied to sold lines through the product they share
 * and not through an id of their own, so `product_id` is the key to follow between them.
 */
import type { RelationMappings } from "objection";
import type {
  AddonRow,
  BillQueueRow,
  GroupMemberRow,
  PlanRow,
  SetupFeeRow,
  SubscriptionItemRow,
  SubscriptionRow,
  SubscriptionVoucherRow,
} from "#shared/records/index.ts";
import { Product } from "./catalogue.ts";
import { Member } from "./members.ts";
import { Party } from "./parties.ts";
import { belongsToOne, hasMany, hasOne, manyToMany, tableModel } from "./tableModel.ts";
import { Voucher, Voucher_item } from "./vouchers.ts";

export class Plan extends tableModel<PlanRow>("plan") {
  declare product?: Product | null;
  declare subscriptionItem?: Subscription_item[];
  declare voucherItem?: Voucher_item[];

  /**
   * The two lists join on `product_id` and not on the plan's id: a plan with id 2 for product 7
   * gets the lines that sell product 7. Two plans for one product would therefore get the same
   * lines.
   */
  static override relationMappings = (): RelationMappings => ({
    product: belongsToOne(Product, "plan.product_id", "catalog_product.id"),
    subscriptionItem: hasMany(Subscription_item, "plan.product_id", "subscription_item.product_id"),
    voucherItem: hasMany(Voucher_item, "plan.product_id", "voucher_item.product_id"),
  });
}

export class Addon extends tableModel<AddonRow>("addon") {}

/**
 * The class is spelled differently from its table, `setup_fee`; other modules import it under this
 * spelling.
 */
export class settup_fee extends tableModel<SetupFeeRow>("setup_fee") {}

export class Subscription extends tableModel<SubscriptionRow>("subscription") {
  declare items?: Subscription_item[];
  declare subscription_voucher?: Subscription_voucher | null;
  declare bill_queue?: Bill_queue | null;
  declare product?: Product | null;
  declare party?: Party | null;
  declare member?: Member | null;
  declare members?: GroupMember[];
  declare member_objects?: Member[];

  /**
   * There are three ways to people here. `member` follows the subscription's own `member_id`;
   * `members` gives the rows of `membership_member`; `member_objects` passes through those same
   * rows to the members themselves. A member named only in `member_id` doesn't show up in the two
   * lists.
   */
  static override relationMappings = (): RelationMappings => ({
    items: hasMany(Subscription_item, "subscription.id", "subscription_item.subscription_id"),
    subscription_voucher: hasOne(Subscription_voucher, "subscription.id", "subscription_voucher.subscription_id"),
    bill_queue: hasOne(Bill_queue, "subscription.id", "bill_queue.subscription_id"),
    product: hasOne(Product, "subscription.product_id", "catalog_product.id"),
    party: hasOne(Party, "subscription.party_id", "party.id"),
    member: hasOne(Member, "subscription.member_id", "member.id"),
    members: hasMany(GroupMember, "subscription.id", "membership_member.membership_id"),
    member_objects: manyToMany(Member, "subscription.id", "member.id", {
      from: "membership_member.membership_id",
      to: "membership_member.member_id",
    }),
  });
}

export class Subscription_item extends tableModel<SubscriptionItemRow>("subscription_item") {
  declare subscription?: Subscription | null;
  declare product?: Product | null;
  declare plan?: Plan | null;

  /**
   * An item stores no plan id, so its plan is found by the product. An item whose product has no
   * plan, such as one sold as an addon only, gets null.
   */
  static override relationMappings = (): RelationMappings => ({
    subscription: belongsToOne(Subscription, "subscription_item.subscription_id", "subscription.id"),
    product: belongsToOne(Product, "subscription_item.product_id", "catalog_product.id"),
    plan: belongsToOne(Plan, "subscription_item.product_id", "plan.product_id"),
  });
}

/**
 * Links a subscription to a voucher. From the subscription's side a single link is fetched, so
 * code that needs all of its vouchers should query this table directly.
 */
export class Subscription_voucher extends tableModel<SubscriptionVoucherRow>("subscription_voucher") {
  declare subscription?: Subscription | null;
  declare voucher?: Voucher | null;

  static override relationMappings = (): RelationMappings => ({
    subscription: belongsToOne(Subscription, "subscription_voucher.subscription_id", "subscription.id"),
    voucher: belongsToOne(Voucher, "subscription_voucher.voucher_id", "voucher.id"),
  });
}

export class Bill_queue extends tableModel<BillQueueRow>("bill_queue") {
  declare subscription?: Subscription | null;

  static override relationMappings = (): RelationMappings => ({
    subscription: belongsToOne(Subscription, "bill_queue.subscription_id", "subscription.id"),
  });
}

export class GroupMember extends tableModel<GroupMemberRow>("membership_member") {
  declare member?: Member | null;

  /**
   * `membership_id` in this table holds a subscription's id, as the relations of `Subscription`
   * show; this relation leads on to the member.
   */
  static override relationMappings = (): RelationMappings => ({
    member: belongsToOne(Member, "membership_member.member_id", "member.id"),
  });
}
