/*
 * Asks for the name and date of a holiday and either creates it or saves what was changed. Whether
 * a holiday was passed in decides the title, the starting values, the days on offer and the action
 * sent. The dialog closes only after the action has succeeded.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { Holiday } from "#shared/records/staff.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { limited } from "#ui/core/kit/fields/inputFilters.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { createHoliday, updateHoliday } from "./store.ts";

export function HolidayModal({ holiday, onClose }: { holiday?: Holiday; onClose(): void }) {
  const dispatch = useAppDispatch();
  const form = useForm({
    initialValues: { name: holiday?.name ?? "", date: holiday?.date ?? null },
    // Reports one fault at a time, the name first. A name of spaces only counts as empty.
    validate: ({ name, date }) => {
      if (!name.trim()) return { name: translate("Please Enter Name") };
      return date ? {} : { date: translate("Please Enter Date") };
    },
  });
  // The first day that can be chosen for a new holiday, so today is already too late.
  const tomorrow = addDays(today(), 1);

  async function save() {
    const { name, date } = form.values;
    // Validating also puts the messages on the fields. The check for the date adds nothing at run
    // time, but tells the compiler that it is not null below.
    if (form.validate().hasErrors || !date) return;
    // Only the differences are sent for an update, so a field the user left alone does not
    // overwrite a newer value on the server.
    const changes = changedFields<Partial<Holiday>>({ name: holiday?.name, date: holiday?.date }, { name, date });
    // Unwrapping makes a failed action throw, which skips the success message and leaves the
    // dialog open with what was typed.
    if (holiday) await dispatch(updateHoliday({ id: holiday.id, changes })).unwrap();
    else await dispatch(createHoliday({ name, date })).unwrap();
    notify.success(holiday ? "Holiday updated successfully" : "Holiday created successfully");
    onClose();
  }

  return (
    <FormDialog
      title={holiday ? "Edit Holiday" : "Create New Holiday"}
      size="sm"
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <TextInput
        data-autofocus
        withAsterisk
        label={translate("Name:")}
        placeholder={translate("Enter Name")}
        {...limited(form.getInputProps("name"), 100)}
      />
      <DateField
        withAsterisk
        label={translate("Date")}
        placeholder={translate("Select Date")}
        // A holiday that has passed keeps its day.
        minDate={holiday && holiday.date < tomorrow ? holiday.date : tomorrow}
        excludeDate={(day) => day < tomorrow && day !== holiday?.date}
        {...form.getInputProps("date")}
      />
    </FormDialog>
  );
}
