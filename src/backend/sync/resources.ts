import type { Model, ModelClass } from "objection";
import type { DocumentType } from "#shared/records/index.ts";
import { deletionNames, type RecordType, type SyncResourceType } from "#shared/sync/syncResources.ts";
import type { UnknownRecord } from "#shared/values/json.ts";
import {
  Enquiry,
  EnquiryNote,
  Member,
  MemberProgress,
  Party,
  PartyNote,
  Payment,
  Product,
  Product_Category,
  Subscription,
  TrainingPlan,
  Voucher,
} from "../db/models/index.ts";
import { assignedPlansOf, imagesOf, planDaysOf, planItemsOf } from "./childLists.ts";
import { memberPayload, productPayload, subscriptionPayload } from "./payloadShapes.ts";

/** How the rows that travel inside a pulled record replace the local ones. */
export interface ChildRule {
  table: string;
  parentKey: string;
  /** The record's field that holds the rows, or a function that finds them (undefined when it carries none). */
  from: string | ((parent: UnknownRecord) => unknown);
  /** `filled`: only when the record carries rows. `listed`: an empty list clears. `always`: a missing list clears too. */
  replace: "filled" | "listed" | "always";
  /** Only ids from the terminal-wide allocator are the same everywhere; other rows are numbered afresh here. */
  keepIds?: true;
  children?: ChildRule[];
}

export interface Resource {
  /** The name in the change queue. */
  type: RecordType;
  model: ModelClass<Model>;
  push?: {
    /** The related rows that travel with the record. */
    graph?: string;
    shape?: (record: UnknownRecord) => UnknownRecord;
  };
  pull: {
    /** The name of the cursor, where it is not the queue's. */
    type?: string;
    /** Names the records in failure messages. */
    label: string;
    /** Columns that only this terminal writes. */
    localColumns?: string[];
    /** Columns that the server may lack, since terminals once kept them to themselves: a blank one changes nothing. */
    filledColumns?: string[];
    children?: ChildRule[];
    /** The column that holds document numbers, and what it numbers where the record's own type does not say so. */
    numbers?: { column: string; of?: DocumentType[] };
  };
  /**
   * Rows that go with a deleted record besides its pulled children. Where they are records with a queue type of their
   * own, one that is not pushed yet stays: the server must have it when the record is restored.
   */
  dependants?: (Pick<ChildRule, "table" | "parentKey"> & { queuedAs?: SyncResourceType })[];
}

const productDetail = (table: string): ChildRule => ({
  table,
  parentKey: "product_id",
  from: table,
  replace: "filled",
});

/** Every synchronised kind of record, in the order in which they are pulled. */
export const resources: Resource[] = [
  {
    type: "party",
    model: Party,
    push: { graph: "party_addresses" },
    pull: {
      label: "party",
      localColumns: ["is_donation", "reward_points"],
      children: [
        { table: "party_address", parentKey: "party_id", from: "party_addresses", replace: "listed", keepIds: true },
      ],
    },
  },
  {
    type: "catalog_product",
    model: Product,
    push: {
      graph: "[inventories_log, product_images, plan, addon, setup_fee]",
      shape: productPayload,
    },
    pull: {
      label: "product",
      localColumns: ["product_images"],
      filledColumns: ["low_stock_limit"],
      children: [
        { table: "catalog_product_image", parentKey: "product_id", from: imagesOf, replace: "listed" },
        { table: "catalog_product_inventory", parentKey: "product_id", from: "inventories", replace: "filled" },
        ...["plan", "addon", "setup_fee"].map(productDetail),
      ],
    },
  },
  {
    type: "voucher",
    model: Voucher,
    push: {
      graph:
        "[items as voucher_items, charges as voucher_charges, payments as voucher_payments.payment, address as voucher_address]",
    },
    pull: {
      label: "vouchers",
      localColumns: ["is_invoice_preview"],
      filledColumns: ["custom_attributes", "discount_note"],
      children: [
        { table: "voucher_item", parentKey: "voucher_id", from: "voucher_items", replace: "filled", keepIds: true },
        { table: "voucher_charge", parentKey: "voucher_id", from: "voucher_charges", replace: "listed" },
        {
          table: "voucher_address",
          parentKey: "voucher_id",
          from: "voucher_address",
          replace: "listed",
          keepIds: true,
        },
      ],
      numbers: { column: "voucher_number" },
    },
    dependants: [{ table: "voucher_payment", parentKey: "voucher_id" }],
  },
  {
    type: "category",
    model: Product_Category,
    pull: { label: "category" },
  },
  {
    type: "payment",
    model: Payment,
    push: { graph: "voucher_payment.voucher" },
    pull: {
      label: "payment",
      filledColumns: ["custom_attributes"],
      numbers: { column: "payment_number", of: ["payment_in", "payment_out"] },
    },
    dependants: [{ table: "voucher_payment", parentKey: "payment_id" }],
  },
  {
    type: "enquiry",
    model: Enquiry,
    pull: { label: "enquiry" },
    dependants: [{ table: "enquiry_notes", parentKey: "enquiry_id", queuedAs: "enquiry_notes" }],
  },
  {
    type: "enquiry_notes",
    model: EnquiryNote,
    pull: { label: "enquiry notes" },
  },
  {
    type: "member",
    model: Member,
    push: { graph: "assigned_plans", shape: memberPayload },
    pull: {
      label: "member",
      children: [{ table: "member_assigned_plans", parentKey: "member_id", from: assignedPlansOf, replace: "listed" }],
      numbers: { column: "member_id", of: ["member"] },
    },
  },
  {
    type: "subscription",
    model: Subscription,
    push: {
      graph:
        "[items as subscription_items, subscription_voucher.voucher.items, bill_queue, member, members, member_objects]",
      shape: subscriptionPayload,
    },
    pull: {
      label: "subscriptions",
      localColumns: ["membership_member"],
      filledColumns: ["discount_note"],
      children: [
        { table: "subscription_item", parentKey: "subscription_id", from: "subscription_items", replace: "always" },
        {
          table: "subscription_voucher",
          parentKey: "subscription_id",
          from: "subscription_vouchers",
          replace: "always",
        },
        { table: "membership_member", parentKey: "membership_id", from: "membership_member", replace: "always" },
        { table: "bill_queue", parentKey: "subscription_id", from: "bill_queue", replace: "always" },
      ],
      numbers: { column: "subscription_number", of: ["subscription"] },
    },
  },
  {
    type: "member_progress",
    model: MemberProgress,
    pull: { label: "progress" },
  },
  {
    type: "training_plan",
    model: TrainingPlan,
    push: { graph: "plan_days.training_plan_items" },
    pull: {
      type: "trainingPlans",
      label: "training plan",
      children: [
        {
          table: "plan_days",
          parentKey: "plan_id",
          from: planDaysOf,
          replace: "always",
          children: [{ table: "plan_items", parentKey: "plan_day_id", from: planItemsOf, replace: "always" }],
        },
      ],
    },
  },
  {
    type: "party_notes",
    model: PartyNote,
    pull: { label: "party notes", localColumns: ["queued_for_delete"] },
  },
];

/** Membership products are catalogue products. */
export function resourceOf(type: SyncResourceType): Resource {
  const wanted = type === "subscription_product" ? "catalog_product" : type;
  const resource = resources.find((candidate) => candidate.type === wanted);
  if (!resource) throw new Error("Invalid Resource");
  return resource;
}

export function resourceDeletedAs(name: unknown): Resource | undefined {
  return resources.find(({ type }) => deletionNames(type).some((known) => known === name));
}
