import { TextInput } from "@mantine/core";
import { IconCheck, IconPencil } from "@tabler/icons-react";
import { useState } from "react";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { requireOnline } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import { DayCard, ItemRow, useEnterKey } from "../DayCard.tsx";
import { blankItem, daysOf, dayTitle, itemFault, type PlanDay, type PlanItem } from "../plans.ts";
import { editPlanDays, trainingPlans } from "../store.ts";

const requireServer = () => requireOnline("Please check internet connection.");

type DayChange = (day: PlanDay) => PlanDay;

/** Changes one day of the plan as it is stored now, so that nothing pulled meanwhile is written over. */
const changeDay =
  (planId: number, index: number, change: DayChange): AppThunk<Promise<void>> =>
  async (dispatch) => {
    await requireServer();
    const plan = (await dispatch(trainingPlans.fetch()).unwrap()).find(({ id }) => id === planId);
    const days = daysOf(plan);
    if (!plan || !days[index]) throw new Error("Failed to update plan days and items");
    const plan_days = days.with(index, change(days[index]));
    await dispatch(editPlanDays({ id: planId, title: plan.title, type: plan.type, plan_days })).unwrap();
    await dispatch(trainingPlans.fetch());
    notify.success("Training Plan Items updated successfully");
  };

/** The item being typed. One without a place is new. */
type Draft = { place?: number; item: PlanItem };

function Day({ planId, day, index }: { planId: number; day: PlanDay; index: number }) {
  const dispatch = useAppDispatch();
  const [title, setTitle] = useState<string>();
  const [draft, setDraft] = useState<Draft>();
  const change = (how: DayChange) => dispatch(changeDay(planId, index, how));
  const changeItems = (how: (items: PlanItem[]) => PlanItem[]) =>
    change((stored) => ({ ...stored, training_plan_items: how(stored.training_plan_items) }));

  async function editTitle() {
    await requireServer();
    setTitle(day.day_title);
  }

  async function saveTitle() {
    await change((stored) => ({ ...stored, day_title: title?.trim() ?? "" }));
    setTitle(undefined);
  }
  const saveTitleOnEnter = useEnterKey(saveTitle);

  async function editItem(opened: Draft) {
    await requireServer();
    setDraft(opened);
  }

  async function saveItem({ place, item }: Draft) {
    const fault = itemFault(item);
    if (fault) throw new Error(fault);
    await changeItems((items) => items.toSpliced(place ?? items.length, 1, item));
    setDraft(undefined);
  }

  async function deleteItem({ place }: Draft) {
    if (place !== undefined) {
      await requireServer();
      if (!(await confirmDelete())) return;
      await changeItems((items) => items.toSpliced(place, 1));
    }
    setDraft(undefined);
  }

  const rows: Draft[] = day.training_plan_items.map((item, place) => ({ place, item }));
  // The draft of a new item, or of one that has gone from another terminal, stands last.
  if (draft) rows.splice(draft.place ?? rows.length, 1, draft);

  return (
    <DayCard
      name={dayTitle(day, index)}
      nameField={
        title !== undefined && (
          <TextInput
            flex={1}
            autoFocus
            aria-label={translate("Day Title")}
            value={title}
            onChange={(event) => setTitle(event.currentTarget.value)}
            onKeyDown={saveTitleOnEnter}
          />
        )
      }
      action={
        title === undefined ? (
          <IconButton label="Edit" icon={IconPencil} onClick={editTitle} />
        ) : (
          <IconButton label="Save" icon={IconCheck} color="green" onClick={saveTitle} />
        )
      }
      onAdd={() => editItem({ item: blankItem })}
    >
      {rows.map((row) => (
        <ItemRow
          key={row.place ?? "new"}
          item={row.item}
          isEditing={row === draft}
          onEdit={() => editItem(row)}
          onChange={(item) => setDraft({ ...row, item })}
          onSave={() => saveItem(row)}
          onDelete={() => deleteItem(row)}
        />
      ))}
    </DayCard>
  );
}

/** The stored days. Each change is saved by itself, on the server first. */
export function PlanDays({ plan }: { plan: TrainingPlanGraph }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: a day is known by its place, since every save renews its id
  return daysOf(plan).map((day, index) => <Day key={index} planId={plan.id} day={day} index={index} />);
}
