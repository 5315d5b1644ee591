/*
 * Loads the training plans through the `api` bridge and offers the actions that change them. The
 * list query watches the same `changes` constant that the writing actions declare, which is what
 * ties a finished write to a fresh list. An edit first reads the plan again and lays the changed
 * fields over it, so it does not write back a form's outdated copy. Editing days goes to the
 * server before the bridge, and the PDF of a plan comes from the server as well.
 */
import { mediaTypes } from "#shared/files/formats.ts";
import { daysOf, mergeDays, type PlanDay } from "#shared/planDays.ts";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { type Query, querySlice, useQuery } from "#ui/core/store/querySlice.ts";
import type { RootState } from "#ui/core/store/store.ts";
import { type PlanFields, planFieldsOf, planFormOf } from "./form/planForm.ts";

export const PLANS_PATH = "/subscription/trainingPlans";
export const planPath = ({ id }: { id: number }) => `${PLANS_PATH}?plan=${id}`;

const changes = ["training_plan"] as const;

export const trainingPlans = querySlice("trainingPlans", "trainingPlans/fetch", () => dataOf(api.getTrainingPlan()), {
  logAs: "Error while fetching training plan",
  failure: "Unable to fetch training plan data. Please try again later.",
  watches: changes,
  cached: true,
});

export const useTrainingPlans = (): Query<TrainingPlanGraph[]> => useQuery(trainingPlans);

async function readPlan(id: number): Promise<TrainingPlanGraph> {
  // The bridge is asked for the whole list and the plan is searched in it. An id that is not in
  // the list throws, so callers never go on with an undefined plan.
  const plan = (await dataOf(api.getTrainingPlan())).find((entry) => entry.id === id);
  if (!plan) throw new Error("Training plan not found");
  return plan;
}

/** Read once: a pull must not empty an open form. */
export const planToEdit = querySlice("trainingPlanToEdit", "trainingPlans/fetchById", readPlan, { watches: [] });

type StoredPlanFields = PlanFields & { id: number };

/** Whoever saves a plan becomes its trainer. */
const withTrainer = <Fields>(fields: Fields, state: RootState) => ({
  ...fields,
  trainer_id: selectUserId(state) ?? null,
});

export const addPlan = asyncAction(
  "trainingPlans/add",
  (fields: PlanFields, { getState }) => savedData(api.createTrainingPlan(withTrainer(fields, getState()))),
  { logAs: "Error while creating training plan", changes },
);

interface PlanEdit {
  /** The plan as its form opened. */
  opened: TrainingPlanGraph;
  /**
   * Fields to lay over the stored plan. A field left out keeps its stored value.
   */
  changes: Partial<PlanFields>;
}

export const editPlan = asyncAction(
  "trainingPlans/edit",
  async ({ opened, changes }: PlanEdit, { getState }) => {
    const { id } = opened;
    const stored = await readPlan(id);
    // Later spreads win: stored fields, then the changes, then the id. With only `plan_days` in
    // `changes`, the other fields come from the plan as it is stored now, not as the form opened
    // it.
    const fields = { ...planFieldsOf(planFormOf(stored), stored), ...changes, id };
    // The days of a dynamic plan are merged from the opened, edited and stored versions. For other
    // plans the edited days replace the stored ones whole.
    if (changes.plan_days && isFlagOn(stored.is_dynamic)) {
      fields.plan_days = mergeDays({ opened: daysOf(opened), edited: changes.plan_days, stored: daysOf(stored) });
    }
    return savedData(api.editTrainingPlan({ data: withTrainer(fields, getState()) }));
  },
  { logAs: "Error while updating training plan", changes },
);

export const deletePlan = asyncAction(
  "trainingPlans/delete",
  async (id: number) => {
    const { success } = await api.deleteTrainingPlan(id);
    if (!success) throw new Error("Unable to delete training plan. Please try again later.");
  },
  { logAs: "Error while deleting training plan", changes },
);

/**
 * The server is asked first, so days that it refuses are never stored here. It does if it no longer has the `known_days`,
 * since another terminal's change may not have been pulled yet.
 */
export const editPlanDays = asyncAction(
  "trainingPlans/editPlanDaysAndItems",
  async ({ known_days, ...fields }: StoredPlanFields & { known_days: PlanDay[] }, { server, getState }) => {
    // Set after the spread, so these two values win over what the caller passed. The server and
    // the bridge both get this same object.
    const data = withTrainer({ ...fields, pdf_path: null, is_dynamic: true }, getState());
    try {
      const answer = await server.put<{ data?: unknown }>(`training-plans/${data.id}/items`, { ...data, known_days });
      // Thrown inside the `try`, so an empty answer also skips the local save below.
      if (!answer.data) throw new Error("The server's answer was empty");
      await savedData(api.editTrainingPlan({ data }));
    } catch (cause) {
      // One message covers both steps, and the cause keeps which of them failed.
      throw new Error("Failed to update plan days and items", { cause });
    }
  },
  { changes },
);

export const fetchPlanPdf = asyncAction("trainingPlans/generatePdf", (id: number, { server }) =>
  server.get<Blob>(`training-plans/${id}/generate-pdf`, { params: { pdf: true }, responseType: "blob" }),
);

/** This terminal's copy of a file that is not uploaded yet. */
export async function readPlanFile(id: number): Promise<Blob> {
  const { content, format } = await savedData(api.getTrainingPlanFile({ id }));
  // `atob` gives one character per byte, and its code is the byte's value: "QUI=" becomes "AB",
  // then 65 and 66.
  return new Blob([Uint8Array.from(atob(content), (byte) => byte.charCodeAt(0))], { type: mediaTypes[format] });
}
