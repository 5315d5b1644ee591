/*
 * Shows a blue badge for a workout plan, a green one for a diet plan, and nothing for another
 * type.
 */
import { Badge } from "@mantine/core";
import type { TrainingPlanRow } from "#shared/records/index.ts";
import { translate } from "#ui/i18n/index.ts";

export function PlanTypeBadge({ type }: Pick<TrainingPlanRow, "type">) {
  if (type === "workout") return <Badge color="blue">{translate("Workout")}</Badge>;
  return type === "diet" && <Badge color="green">{translate("Diet")}</Badge>;
}
