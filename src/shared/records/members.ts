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

export const listedMemberColumns = [
  "id",
  "member_name",
  "mobile",
  "member_id",
  "trainer_id",
  "age",
  "weight",
  "height",
  "created_at",
  "sync_status",
  "syncstamp",
  "sync_message",
] as const;

/** What lists and pickers show of a member. */
export type LightMember = Pick<MemberRow, (typeof listedMemberColumns)[number]>;

export type ProgressFields = Pick<MemberProgressRow, "member_id" | "measured_at" | "notes"> &
  Record<"height_cm" | "weight_kg" | "workout_duration_minutes" | "calories_burned", FormNumber>;

export interface TrainingPlanGraph extends TrainingPlanRow {
  plan_days: (PlanDayRow & { training_plan_items: PlanItemRow[] })[];
}

/** A training plan as its form sends it. An edit replaces all of it. */
export interface TrainingPlanPayload extends Pick<TrainingPlanRow, "trainer_id" | "title" | "type"> {
  is_dynamic?: boolean | number;
  /** The stored value while the file stays as it is, or the path of a file on this computer. */
  pdf_path?: string | null;
  /** A new file's content, in base64 or as a data URL. It goes before `pdf_path`. */
  file_content?: string | null;
  plan_days?: {
    day_title: string | null;
    training_plan_items?: Partial<Pick<PlanItemRow, "name" | "description" | "type">>[];
  }[];
}

/** A plan as a write answers it. */
export interface SavedTrainingPlan extends TrainingPlanRow {
  planDays: (PlanDayRow & { trainingPlanItems: PlanItemRow[] })[];
}
