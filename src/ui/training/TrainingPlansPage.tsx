/*
 * Shows the training plans as a searchable list with the chosen plan beside it. The choice lives
 * in the address, in the `plan` parameter, and not in state, so a link can open a certain plan.
 * The detail is keyed by the plan's id, so half-finished edits of one plan do not carry over to
 * the next.
 */
import { Group } from "@mantine/core";
import { useNavigate, useSearchParams } from "react-router";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { SideList, type SideListKind } from "#ui/core/kit/page/SideList.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { TrainingPlanDetail } from "./details/TrainingPlanDetail.tsx";
import { PlanTypeBadge } from "./PlanTypeBadge.tsx";
import { planPath, useTrainingPlans } from "./store.ts";

const listed: SideListKind<TrainingPlanGraph> = {
  nameOf: ({ title }) => title,
  pathOf: planPath,
  placeholder: "Search by Title",
};

/**
 * Two days with 3 and 1 items give the counts 2 and 4.
 */
function describe({ type, plan_days: days }: TrainingPlanGraph) {
  const items = days.flatMap((day) => day.training_plan_items);
  return (
    <Group component="span" gap="xs" mt={2}>
      <PlanTypeBadge type={type} />
      {`${days.length} ${translate("Days")} ● ${items.length} ${translate("planEntries")}`}
    </Group>
  );
}

export default function TrainingPlansPage() {
  const query = useTrainingPlans();
  const navigate = useNavigate();
  const [params] = useSearchParams();
  // Without the parameter, `Number(null)` is 0. If no plan has the id sought, the first one is
  // shown, and `plan` stays undefined only while there is no data or the list is empty.
  const plan = query.data?.find(({ id }) => id === Number(params.get("plan"))) ?? query.data?.[0];
  return (
    <Page title="Training Plans">
      <Loaded query={query}>
        {(plans) => (
          <Group align="stretch" wrap="nowrap" flex={1} mih={0}>
            <SideList
              label="Training Plans"
              kind={listed}
              rows={plans}
              currentId={plan?.id}
              describe={describe}
              empty="Please create new training plan."
              onCreate={() => navigate("/subscription/createTrainingPlan")}
            />
            {plan ? (
              <TrainingPlanDetail key={plan.id} plan={plan} />
            ) : (
              <EmptyState message="Please select a training plan first." />
            )}
          </Group>
        )}
      </Loaded>
    </Page>
  );
}
