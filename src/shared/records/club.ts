/*
 * Describes the rows behind a club's memberships: members, what is sold to them, their
 * subscriptions and bills, enquiries, progress and training plans. Rows point to each other by
 * numeric id, so a subscription's items, vouchers and bill queue all carry its `subscription_id`,
 * and a plan item leads through its day to its training plan. These are types only: a null that a
 * column allows must be handled by whoever reads it.
 */
import type {
  Authors,
  DiscountType,
  Flag,
  JsonText,
  SampleMark,
  SoftDelete,
  SyncColumns,
  Timestamps,
} from "./columns.ts";
import type { TaxTotals } from "./vouchers.ts";

type IntervalUnit = "day" | "week" | "month" | "year";

/**
 * Other rows that have a numeric `member_id` mean this row's `id`. The `member_id` here is text
 * for people to read, so joining on it would find the wrong member or none.
 */
export interface MemberRow extends Timestamps, Authors, SyncColumns, SoftDelete, SampleMark {
  id: number;
  member_name: string;
  mobile: string;
  /** The member number that people read. */
  member_id: string;
  age: number | null;
  weight: number | null;
  height: number | null;
  trainer_id: number | null;
  dob: string | null;
  gender: string | null;
  photo: string | null;
  custom_attributes: JsonText | null;
  /**
   * One text value, whereas MemberAssignedPlanRow links a member to a training plan with one row
   * for each pair.
   */
  training_plan_ids: string | null;
  deleted_at: string | null;
}

/**
 * What is sold is the product that `product_id` names; this row adds the terms that a product has
 * no columns for, such as the interval and the trial days.
 */
export interface PlanRow extends Timestamps, SoftDelete, SampleMark {
  id: number;
  product_id: number;
  interval: number;
  /**
   * Read together with `interval`: 3 and "month" make three months.
   */
  interval_unit: IntervalUnit;
  expires_after: number | null;
  free_trial_days: number | null;
  setup_fee: number | null;
  pricing_type: "standard" | "member_pricing" | null;
  discount_rate: number | null;
}

export interface AddonRow extends Timestamps, SoftDelete, SampleMark {
  id: number;
  product_id: number;
  type: "one-time" | "recurring";
  /**
   * No count goes with the unit here, unlike in PlanRow.
   */
  interval_unit: IntervalUnit;
}

export interface SetupFeeRow extends Timestamps, SoftDelete {
  id: number;
  product_id: number;
  is_refundable: Flag | null;
}

export interface SubscriptionRow extends TaxTotals, Timestamps, Authors, SyncColumns, SampleMark {
  id: number;
  party_id: number | null;
  /**
   * The member's numeric `id`, not the member number. It can be null, as can `party_id`, so
   * neither may be taken for granted.
   */
  member_id: number | null;
  product_id: number | null;
  subscription_number: string;
  free_trial_days: number | null;
  expires_after: number | null;
  start_date: string | null;
  payment_terms: string | null;
  grand_total: number | null;
  paid_amount: number | null;
  discount: number | null;
  discount_amount: number | null;
  roundoff: number | null;
  notes: string | null;
  discount_note: string | null;
  place_of_supply: string | null;
  /**
   * Stored apart from `status`, and the types do not tie the two together, so code that changes
   * one has to consider the other.
   */
  is_active: Flag;
  future_discount: Flag;
  status: "pending" | "active" | "inactive" | "cancelled";
  cancelled_at: string | null;
  activated_at: string | null;
  deactivated_at: string | null;
  last_paid_date: string | null;
  qr_code_hash: string | null;
  membership_card_url: string | null;
  membership_member: string | null;
}

/**
 * One line of a subscription. The product is required here, while the subscription's own
 * `product_id` may be null.
 */
export interface SubscriptionItemRow extends Timestamps, SampleMark {
  id: number;
  subscription_id: number;
  product_id: number;
  /**
   * The same words as a product's `sub_type`, except that "combo" is not possible for a line.
   */
  type: "plan" | "addon" | "setup_fee";
  product_code: string | null;
  unit: string | null;
  tax_code: string | null;
  price: number | null;
  quantity: number | null;
  item_discount: number | null;
  item_discount_amount: number | null;
  discount_type: DiscountType | null;
  cgst: number | null;
  sgst: number | null;
  igst: number | null;
  cess_rate: number | null;
  cess: number | null;
  tax_total: number | null;
  /**
   * Tells how to read `price`: with the flag on, the tax is already within it and must not be
   * added again.
   */
  is_tax_included: Flag;
}

/**
 * Links a subscription to a voucher. Being a table of its own, it lets one subscription have many
 * vouchers, one for each bill.
 */
export interface SubscriptionVoucherRow extends Timestamps, Authors, SampleMark {
  id: number;
  subscription_id: number;
  voucher_id: number;
  bill_date: string | null;
  voucher_number: string | null;
  status: Flag;
  group_discount_amount: number | null;
}

export interface BillQueueRow extends Timestamps, Authors {
  id: number;
  subscription_id: number;
  start_date: string | null;
  next_bill_date: string | null;
  last_bill_date: string | null;
  cycle_start_date: string | null;
  cycle_end_date: string | null;
}

/**
 * Joins one member to one membership, so a group takes as many rows as it has members.
 */
export interface GroupMemberRow extends Timestamps {
  id: number;
  membership_id: number;
  member_id: number;
}

export interface EnquiryRow extends Timestamps, Authors, SyncColumns, SoftDelete {
  id: number;
  name: string;
  mobile: string | null;
  notes: string | null;
  product_id: number | null;
  followup_date: string | null;
  status: Flag;
  /**
   * How far the enquiry has come. The `status` above is a separate flag and does not follow from
   * it.
   */
  lead_status: "new" | "open" | "interested" | "not_interested" | "converted" | "closed";
  deleted_at: string | null;
}

/**
 * Each note is a row of its own, in addition to the single `notes` text on the enquiry.
 */
export interface EnquiryNoteRow extends Timestamps, Authors, SyncColumns, SoftDelete {
  id: number;
  enquiry_id: number;
  notes: string;
}

export interface MemberProgressRow extends Timestamps, SyncColumns, SoftDelete {
  id: number;
  member_id: number;
  trainer_id: number | null;
  /**
   * The unit is part of the name here and in the next column, but not in MemberRow's `weight` and
   * `height`, so check the units before copying between them.
   */
  weight_kg: number | null;
  height_cm: number | null;
  workout_duration_minutes: number | null;
  calories_burned: number | null;
  measured_at: string | null;
  notes: string | null;
  deleted_at: string | null;
}

export interface TrainingPlanRow extends Timestamps, SyncColumns, SoftDelete {
  id: number;
  trainer_id: number | null;
  title: string | null;
  pdf_path: string | null;
  type: "diet" | "workout" | null;
  is_dynamic: Flag;
  deleted_at: string | null;
}

/**
 * An edited plan is merged by the text of `day_title`, not by `id`, so a renamed day counts as a
 * different one.
 */
export interface PlanDayRow extends Timestamps {
  id: number;
  plan_id: number;
  day_title: string | null;
}

export interface PlanItemRow extends Timestamps {
  id: number;
  plan_day_id: number;
  name: string | null;
  description: string | null;
  /**
   * Null is read as "meal" when a plan is opened for editing, since daysOf keeps only "exercise"
   * as it is.
   */
  type: "meal" | "exercise" | null;
}

export interface MemberAssignedPlanRow extends Timestamps {
  id: number;
  member_id: number;
  training_plan_id: number;
}
