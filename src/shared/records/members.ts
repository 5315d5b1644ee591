import type { MemberProgressRow, MemberRow, PlanDayRow, PlanItemRow, TrainingPlanRow } from "./club.ts";
import type { FormNumber } from "./columns.ts";

/** A member as a form sends it. On an edit, a field that is left out keeps its value. */
export interface MemberFields {
  member_name: string;
  mobile: string;
  member_id: string;
  age?: FormNumber;
  weight?: FormNumber;
  height?: FormNumber;
  trainer_id?: FormNumber;
  dob?: string | null;
  gender?: string | null;
  photo?: string | null;
  custom_attributes?: unknown;
  training_plan_ids?: number[];
  created_by?: number;
  updated_by?: number;
}

export interface MemberPayload {
  member: MemberFields;
  trainer_id?: FormNumber;
}

/** What lists and pickers show of a member. */
export type LightMember = Pick<
  MemberRow,
  | "id"
  | "member_name"
  | "mobile"
  | "member_id"
  | "trainer_id"
  | "age"
  | "weight"
  | "height"
  | "created_at"
  | "sync_status"
  | "syncstamp"
  | "sync_message"
>;

export type ProgressFields = Pick<MemberProgressRow, "member_id" | "measured_at" | "notes"> &
  Record<"height_cm" | "weight_kg" | "workout_duration_minutes" | "calories_burned", FormNumber>;

export interface TrainingPlanGraph extends TrainingPlanRow {
  plan_days: (PlanDayRow & { training_plan_items: PlanItemRow[] })[];
}
