/*
 * Lets the days of a stored plan be edited in place, with one title or item saved at a time. What
 * is typed stays in the state of its day until it is saved. A save then fetches the plans again,
 * finds the day by its key, applies a small change function to it and sends the whole list of days
 * together with the list it began from. Changes are therefore written as functions of the stored
 * day, not as finished values taken from the screen. Items are found by key in the same way,
 * because their places may have moved since they were drawn.
 */
import { TextInput } from "@mantine/core";
import { IconCheck, IconPencil, IconX } from "@tabler/icons-react";
import { useState } from "react";
import { blankItem, dayKeys, daysOf, itemKeys, type PlanDay, type PlanItem } from "#shared/planDays.ts";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { without } from "#ui/core/kit/fields/edits.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import { DayCard, ItemRow, useEnterKey } from "../DayCard.tsx";
import { dayTitle, itemFault, withEntry } from "../plans.ts";
import { editPlanDays, trainingPlans } from "../store.ts";

/**
 * Must return a new day and leave the one it is given as it was, since that one is also sent as
 * part of `known_days`.
 */
type DayChange = (day: PlanDay) => PlanDay;

/** Changes one day of the plan as it is stored now, so that nothing pulled meanwhile is written over. */
const changeDay =
  (planId: number, dayKey: string, change: DayChange): AppThunk<Promise<void>> =>
  async (dispatch) => {
    await requireOnline();
    // `unwrap` turns a failed fetch into an exception, so no change is built on an old list.
    const plan = (await dispatch(trainingPlans.fetch()).unwrap()).find(({ id }) => id === planId);
    const days = daysOf(plan);
    const index = dayKeys(days).indexOf(dayKey);
    // A day that is gone or has another key gives index -1, and `days[-1]` is undefined, so this
    // stops before anything is sent.
    if (!plan || !days[index]) throw new Error("Failed to update plan days and items");
    // `with` copies the array, so `days` still holds what was fetched and can go along as
    // `known_days`.
    const plan_days = days.with(index, change(days[index]));
    const { title, type } = plan;
    await dispatch(editPlanDays({ id: planId, title, type, plan_days, known_days: days })).unwrap();
    // Brings the saved days back to the screen. It is not unwrapped, so that a failed reload does
    // not make a finished save look failed.
    await dispatch(trainingPlans.fetch());
    notify.success("Training Plan Items updated successfully");
  };

/** An item, or what is typed in its place. One without a key is new. */
type Draft = { key?: string; item: PlanItem };

interface DayProps {
  planId: number;
  dayKey: string;
  day: PlanDay;
  name: string;
  /** Shared by the days of a plan. */
  guard: ReturnType<typeof useBusy>;
}

function Day({ planId, dayKey, day, name, guard: { run, isRunning } }: DayProps) {
  const dispatch = useAppDispatch();
  // Undefined means that the title is not being edited. An empty text is a title in editing, so
  // the two must not be confused.
  const [title, setTitle] = useState<string>();
  const [draft, setDraft] = useState<Draft>();
  const keys = itemKeys(day.training_plan_items);
  // A draft whose key is not among the stored items is compared with the blank item. A new item
  // thus counts as changed once its name or description differs from the blank one.
  const storedItem = day.training_plan_items[keys.indexOf(draft?.key ?? "")] ?? blankItem;
  const { name: itemName, description } = draft?.item ?? storedItem;
  const isItemChanged = itemName !== storedItem.name || description !== storedItem.description;
  useNavigationGuard(() => (title ?? day.day_title) !== day.day_title);
  // The returned function asks whether the draft may be given up, and is awaited before another
  // row opens. A draft that is being saved does not count as unsaved.
  const mayLeaveItem = useNavigationGuard(() => isItemChanged && !isRunning(draft));

  // Only the keys and the function go into the thunk, so the `day` drawn here, which may be older,
  // is not what gets written.
  const change = (how: DayChange) => dispatch(changeDay(planId, dayKey, how));
  const changeItems = (how: (items: PlanItem[]) => PlanItem[]) =>
    change((stored) => ({ ...stored, training_plan_items: how(stored.training_plan_items) }));

  async function editTitle() {
    await requireOnline();
    setTitle(day.day_title);
  }

  const saveTitle = () =>
    run(async () => {
      const day_title = title?.trim() ?? "";
      // A day is known by its title. Under another, it is drawn anew.
      if (day_title !== day.day_title && !(await mayLeaveItem())) return;
      // Only the title is replaced, so items that changed in the stored day in the meantime are
      // kept.
      await change((stored) => ({ ...stored, day_title }));
      setTitle(without(title));
    }, dayKey);
  const saveTitleOnEnter = useEnterKey(saveTitle);

  async function editItem(opened: Draft) {
    await requireOnline();
    // At most one item of a day is edited at a time, so opening a row replaces the draft that was
    // open.
    if (await mayLeaveItem()) setDraft(opened);
  }

  async function saveItem(row: Draft) {
    const { key, item } = row;
    // Checked before the draft or the server is touched, so the row stays open with its text.
    const fault = itemFault(item);
    if (fault) throw new Error(fault);
    // By its coming key, another try finds a new item that was stored although the answer was lost.
    const saved = key ? row : { key: itemKeys([...day.training_plan_items, item]).at(-1), item };
    // The same object becomes the draft and the name of the running work, which is how
    // `isRunning(draft)` recognises it. A copy in either place would break that link.
    setDraft(saved);
    await run(async () => {
      // On the first try a new item has no `key` and is put last. On another try the row carries
      // the key given above, so a copy that did get stored is replaced, not doubled.
      await changeItems((items) => withEntry(items, itemKeys(items), key, item));
      setDraft(without(saved));
    }, saved);
  }

  async function deleteItem(row: Draft) {
    await requireOnline();
    if (!(await confirmDelete())) return;
    const withoutRow = (items: PlanItem[]) => {
      const place = itemKeys(items).indexOf(row.key ?? "");
      // Without this check, `toSpliced(-1, 1)` would remove the last item in place of the one that
      // is gone.
      if (place < 0) throw new Error("Failed to update plan days and items");
      return items.toSpliced(place, 1);
    };
    await run(() => changeItems(withoutRow), row);
  }

  // Pairs each item with the key at the same place, so `keys` must come from the same list in the
  // same order.
  const stored: Draft[] = day.training_plan_items.map((item, place) => ({ key: keys[place], item }));
  // The draft of a new item stands last, as does that of an item which another terminal has removed meanwhile.
  const rows = draft ? withEntry(stored, keys, draft.key, draft) : stored;

  // The row in editing is found by identity, as `withEntry` puts the draft object itself into the
  // list. With items A and B stored, a draft of B gives A and the draft, while a draft without a
  // key gives A, B and the draft.
  return (
    <DayCard
      name={name}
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
          <>
            <IconButton label="Save" icon={IconCheck} color="green" onClick={saveTitle} />
            <IconButton label="Cancel" icon={IconX} onClick={() => setTitle(undefined)} />
          </>
        )
      }
      onAdd={() => editItem({ item: blankItem })}
    >
      {rows.map((row) => (
        <ItemRow
          key={row.key ?? "new"}
          item={row.item}
          isEditing={row === draft}
          onEdit={() => editItem(row)}
          onChange={(item) => setDraft({ ...row, item })}
          onSave={() => saveItem(row)}
          onCancel={() => setDraft(undefined)}
          onDelete={() => deleteItem(row)}
        />
      ))}
    </DayCard>
  );
}

/** The stored days. Each change is saved by itself, on the server first, and begins with what the one before has left. */
export function PlanDays({ plan }: { plan: TrainingPlanGraph }) {
  // Held here and not in `Day`, because each save sends the whole list of days and so concerns the
  // other days too.
  const guard = useBusy();
  const days = daysOf(plan);
  const keys = dayKeys(days);
  return days.map((day, index) => {
    // Serves React as the key and `changeDay` as the means to find the same day in the freshly
    // fetched plan.
    const key = String(keys[index]);
    return <Day key={key} planId={plan.id} dayKey={key} day={day} name={dayTitle(day, index)} guard={guard} />;
  });
}
