/*
 * Maps members, their training plans and progress, and enquiries with their notes. The training
 * models form a chain that one graph expression can follow: a member's assigned plans, the
 * training plan of each, its days and the items of a day. Enquiries stand apart from that chain
 * and lead to a product instead.
 */
import type { RelationMappings } from "objection";
import type {
  EnquiryNoteRow,
  EnquiryRow,
  MemberAssignedPlanRow,
  MemberProgressRow,
  MemberRow,
  PlanDayRow,
  PlanItemRow,
  TrainingPlanRow,
} from "#shared/records/index.ts";
import { Product } from "./catalogue.ts";
import { belongsToOne, hasMany, hasOne, tableModel } from "./tableModel.ts";

export class Member extends tableModel<MemberRow>("member") {
  declare assigned_plans?: MemberAssignedPlans[];

  static override relationMappings = (): RelationMappings => ({
    assigned_plans: hasMany(MemberAssignedPlans, "member.id", "member_assigned_plans.member_id"),
  });
}

/**
 * The link between a member and a training plan. The plan itself is one step further, so from a
 * member it is fetched as `assigned_plans.trainingPlan`.
 */
export class MemberAssignedPlans extends tableModel<MemberAssignedPlanRow>("member_assigned_plans") {
  declare trainingPlan?: TrainingPlan | null;

  static override relationMappings = (): RelationMappings => ({
    trainingPlan: belongsToOne(TrainingPlan, "member_assigned_plans.training_plan_id", "training_plans.id"),
  });
}

export class MemberProgress extends tableModel<MemberProgressRow>("member_progress") {}

export class TrainingPlan extends tableModel<TrainingPlanRow>("training_plans") {
  declare plan_days?: PlanDays[];

  static override relationMappings = (): RelationMappings => ({
    plan_days: hasMany(PlanDays, "training_plans.id", "plan_days.plan_id"),
  });
}

export class PlanDays extends tableModel<PlanDayRow>("plan_days") {
  declare training_plan_items?: PlanItems[];
  declare training_plan?: TrainingPlan | null;

  /**
   * Leads both down to the items and back up to the plan. A graph expression has to name each
   * step, so the way back isn't followed unless asked for.
   */
  static override relationMappings = (): RelationMappings => ({
    training_plan_items: hasMany(PlanItems, "plan_days.id", "plan_items.plan_day_id"),
    training_plan: belongsToOne(TrainingPlan, "plan_days.plan_id", "training_plans.id"),
  });
}

export class PlanItems extends tableModel<PlanItemRow>("plan_items") {
  /**
   * One day or null, in spite of the plural: an item belongs to a single day through
   * `plan_day_id`.
   */
  declare plan_days?: PlanDays | null;

  static override relationMappings = (): RelationMappings => ({
    plan_days: belongsToOne(PlanDays, "plan_items.plan_day_id", "plan_days.id"),
  });
}

export class Enquiry extends tableModel<EnquiryRow>("enquiry") {
  declare product?: Product | null;

  /**
   * The key is on the enquiry's side, so an enquiry without a `product_id` gets null.
   */
  static override relationMappings = (): RelationMappings => ({
    product: hasOne(Product, "enquiry.product_id", "catalog_product.id"),
  });
}

export class EnquiryNote extends tableModel<EnquiryNoteRow>("enquiry_notes") {}
