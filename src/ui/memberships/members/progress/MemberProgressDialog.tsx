/*
 * Lets the user add a progress entry for a member or edit an existing one; whether `entry` is
 * given decides between the two throughout. The form starts from the entry or from empty fields,
 * is validated on saving, and is then sent through one of two store actions. The dialog closes
 * itself only after the action has succeeded.
 */
import { SimpleGrid, Textarea } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { MemberProgressRow } from "#shared/records/index.ts";
import { localDay, today } from "#shared/time/dates.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { measureFault } from "../form/memberForm.ts";
import { addProgress, updateProgress } from "./store.ts";

/**
 * Gives the units "min" and "kcal" the same room, so the two fields line up.
 */
const RIGHT_WIDTH = 44;

/**
 * An empty field counts as 0 and is refused, which makes the measure required. With the limit in
 * `measureFault`, a value has to be above 0 and below 1000: 999 passes, 0 and 1000 do not.
 */
const requiredMeasure = (value: number | string) =>
  Number(value) > 0 ? measureFault(value) : translate("Please enter a valid no");

interface MemberProgressDialogProps {
  memberId: number;
  /** The entry to edit; without one, a new entry is made. */
  entry?: MemberProgressRow;
  onClose(): void;
}

export function MemberProgressDialog({ memberId, entry, onClose }: MemberProgressDialogProps) {
  const dispatch = useAppDispatch();
  // Missing figures start as "" so that the inputs have a defined value from the beginning. A new
  // entry starts with today's date.
  const form = useForm({
    initialValues: {
      height_cm: entry?.height_cm ?? "",
      weight_kg: entry?.weight_kg ?? "",
      measured_at: localDay(entry?.measured_at) || today(),
      workout_duration_minutes: entry?.workout_duration_minutes ?? "",
      calories_burned: entry?.calories_burned ?? "",
      notes: entry?.notes ?? "",
    },
    validate: { height_cm: requiredMeasure, weight_kg: requiredMeasure },
  });

  // `unwrap` throws when the action fails, so a failed save skips both the message and `onClose`,
  // and what was typed stays in the open dialog.
  async function save() {
    if (form.validate().hasErrors) return;
    const values = form.getValues();
    // A date that was cleared is saved as today.
    const fields = { ...values, measured_at: values.measured_at || today() };
    // Compared with what the form started from, not with the entry itself, whose nulls became ""
    // there.
    const changes = changedFields(form.getInitialValues(), fields);
    // An edit sends the changes and the entry's id; the member's id goes along only with a new
    // entry.
    if (entry) await dispatch(updateProgress({ ...changes, id: entry.id })).unwrap();
    else await dispatch(addProgress({ ...fields, member_id: memberId })).unwrap();
    notify.success(entry ? "Progress updated successfully" : "Progress added successfully");
    onClose();
  }

  return (
    <FormDialog
      title={entry ? "Edit Member Progress" : "Add Member Progress"}
      size={560}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <SimpleGrid cols={3} verticalSpacing="sm">
        <FigureInput
          withAsterisk
          data-autofocus
          label={translate("Height (cm)")}
          {...form.getInputProps("height_cm")}
        />
        <FigureInput withAsterisk label={translate("Weight (kg)")} {...form.getInputProps("weight_kg")} />
        <DateField
          withAsterisk
          label={translate("Measure Date")}
          placeholder={translate("Select date")}
          maxDate={today()}
          {...form.getInputProps("measured_at")}
        />
        <FigureInput
          decimals={0}
          rightSectionWidth={RIGHT_WIDTH}
          label={translate("Workout Duration")}
          rightSection="min"
          {...form.getInputProps("workout_duration_minutes")}
        />
        <FigureInput
          decimals={0}
          rightSectionWidth={RIGHT_WIDTH}
          label={translate("Calories Burned")}
          rightSection="kcal"
          {...form.getInputProps("calories_burned")}
        />
      </SimpleGrid>
      <Textarea label={translate("Notes")} rows={2} {...form.getInputProps("notes")} />
    </FormDialog>
  );
}
