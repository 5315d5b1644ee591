/*
 * Lets a user create or change a maintenance window for one block. The opener passes the block
 * and, for an edit, the window to the dialog, which keeps the editable values in a Mantine form
 * and works out the slot and revenue figures from them on each render. Saving validates first,
 * then dispatches either the create or the update action, and closes only once that action has
 * succeeded. Days travel as strings, and an empty string means that no day is chosen.
 */
import { SimpleGrid, Text, Textarea } from "@mantine/core";
import { useForm } from "@mantine/form";
import { maintenanceFigures } from "#shared/bookings/schedule.ts";
import type { Block, MaintenanceWindow } from "#shared/records/bookings.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { createMaintenance, updateMaintenance } from "./store.ts";

interface MaintenanceDialogOptions {
  block: Block;
  /** The window to edit; without one, a new window is made. */
  edited?: MaintenanceWindow;
}

function MaintenanceDialog({ block, edited, onClose }: MaintenanceDialogOptions & { onClose(): void }) {
  const dispatch = useAppDispatch();
  // These values are also the baseline for later: isDirty and the changes worked out in save both
  // compare against what the form opened with.
  const form = useForm({
    initialValues: {
      start_date: edited?.start_date ?? "",
      end_date: edited?.end_date ?? "",
      notes: edited?.notes ?? "",
    },
    validate: {
      start_date: (day) => (day ? null : translate("Please select a start date")),
      // Days are compared as text, which gives date order because they are written year first, as
      // in "2026-05-04". An end equal to the start passes, so a window may last a single day;
      // "2026-05-03" after a start of "2026-05-04" is refused.
      end_date(day, { start_date }) {
        if (!day) return translate("Please select an end date");
        return day < start_date ? translate("End date must be on or after start date.") : null;
      },
    },
  });
  const { start_date, end_date } = form.values;
  // Uses the values in the form and not those of the stored window, so the figures follow a change
  // of date before anything is saved.
  const { slots_affected, revenue_loss } = maintenanceFigures(block.block_slots, form.values);
  // This bound is given to the date fields alone; the validators above do not check it.
  const tomorrow = addDays(today(), 1);

  function chooseStart(day: string | null) {
    // A new start clears the end, since the old end could now lie before it. Null is read as an
    // empty string before comparing, so picking the same day again, or clearing an empty field,
    // leaves the end as it is.
    if ((day ?? "") !== start_date) form.setValues({ start_date: day ?? "", end_date: "" });
  }

  async function save() {
    if (form.validate().hasErrors) return;
    // Only an update uses these changes. A new window is sent as the whole form together with the
    // id of its block.
    const changes = changedFields(form.getInitialValues(), form.values, ["start_date", "end_date"]);
    // A failed action is returned and not thrown by dispatch, so unwrap is what raises the error.
    // Without it the success notice and onClose below would run after a failure too.
    await (edited
      ? dispatch(updateMaintenance({ id: edited.id, changes }))
      : dispatch(createMaintenance({ ...form.values, block_id: block.id }))
    ).unwrap();
    notify.success(edited ? "Maintenance updated successfully" : "Maintenance created successfully");
    onClose();
  }

  return (
    <FormDialog
      title={edited ? "Edit Maintenance" : "New Maintenance"}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <Text>
        {translate("Block:")} <b>{block.name}</b>
      </Text>
      <SimpleGrid cols={2} spacing="sm">
        <DateField
          label={translate("Start Date")}
          withAsterisk
          minDate={tomorrow}
          value={start_date || null}
          error={form.errors.start_date}
          onChange={chooseStart}
        />
        <DateField
          label={translate("End Date")}
          withAsterisk
          minDate={start_date || tomorrow}
          value={end_date || null}
          error={form.errors.end_date}
          onChange={(day) => form.setFieldValue("end_date", day ?? "")}
        />
        <Detail label="Slots Affected">{slots_affected}</Detail>
        <Detail label="Revenue Loss">
          <PriceText c="red.8" price={revenue_loss} />
        </Detail>
      </SimpleGrid>
      <Textarea
        label={translate("Notes")}
        placeholder={translate("Enter notes")}
        rows={3}
        {...form.getInputProps("notes")}
      />
    </FormDialog>
  );
}

/**
 * The close callback comes from openDialog, so callers give only the block and, for an edit, the
 * window.
 */
export const openMaintenanceDialog = (options: MaintenanceDialogOptions) =>
  openDialog((close) => <MaintenanceDialog {...options} onClose={close} />);
