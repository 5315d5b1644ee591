/*
 * Lets a staff member ask for leave by dates, length and reason. The dates pass through helpers
 * that return a whole new set of form values, and the number of days they span decides whether the
 * length is chosen from a list or typed in. Saving runs in fixed steps: validate, compare with
 * earlier requests, check the balance, create. Each step can end it before anything is created.
 */
import { Select, SimpleGrid, Textarea, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import {
  type LeaveSpan,
  leaveDayCount,
  leaveDurationDays,
  leaveOverlapMessage,
  overlapsEarlierLeave,
  validateLeaveRequest,
} from "#shared/leave.ts";
import { readText } from "#shared/values/texts.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { limited } from "#ui/core/kit/fields/inputFilters.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { blankLeave, withDates, withDuration } from "./leaveForm.ts";
import { isRequestOf } from "./rows.ts";
import { checkLeaveCount, createLeave, leaveRequests } from "./store.ts";

const confirmLossOfPay = () =>
  confirm({
    title: "Confirmation",
    message: "Your leave balance is exhausted. Do you want to proceed with LOP (Loss of Pay)?",
    confirmLabel: "Confirm",
  });

export function LeaveRequestModal({ staffId, onClose }: { staffId: number; onClose(): void }) {
  const dispatch = useAppDispatch();
  const form = useForm({ initialValues: blankLeave });
  const { values } = form;
  // Worked out anew on each render, so it fits the values on screen. Saving looks at this one,
  // which is there even while no message is shown.
  const fault = validateLeaveRequest(values, translate);
  // Holds the message back in a fresh form, until a length is filled in or its field has been
  // touched.
  const error = (values.leave_days !== "" || form.isTouched("leave_days")) && fault;

  async function submitLeaveRequest() {
    // Brings the message into view if the user saves without having filled in anything.
    form.setTouched({ leave_days: true });
    if (fault) return;
    // Going through a number brings the typed text into one form, so "2.0" is sent as "2".
    const leave = { ...values, leave_days: String(Number(values.leave_days)), staff_id: staffId };
    // Fetched afresh, because a request made elsewhere since the last load would be missed in the
    // comparison. The list may hold other people's requests, which do not count here.
    const earlier = (await dispatch(leaveRequests.fetch()).unwrap()).filter((other) => isRequestOf(other, staffId));
    if (overlapsEarlierLeave(leave, earlier)) throw new Error(leaveOverlapMessage);
    // The question comes up only if the balance check answers with a falsy value. Refusing it
    // leaves the form open and unsent.
    if (!(await dispatch(checkLeaveCount(leave)).unwrap()) && !(await confirmLossOfPay())) return;
    await dispatch(createLeave(leave)).unwrap();
    notify.success("Leave request created successfully");
    onClose();
  }

  // The props shared by both date fields. An empty string in the form stands for no date, which
  // the field expects as null.
  const day = (field: keyof LeaveSpan) => ({
    placeholder: translate("Select Date"),
    value: values[field] || null,
    // The message stands below the days, but a refused save leads here.
    error: Boolean(error && !values[field]),
    // Replaces all values at once through withDates, since the length depends on the dates.
    // Setting the date alone would skip that step.
    onChange: (picked: string | null) => form.setValues(withDates(values, { [field]: picked ?? "" })),
  });

  return (
    <FormDialog title="Create Leave Request" isDirty={form.isDirty()} onSubmit={submitLeaveRequest} onClose={onClose}>
      <SimpleGrid cols={2} spacing="sm">
        <DateField label={translate("Leave From")} maxDate={values.leave_to || undefined} {...day("leave_from")} />
        <DateField
          clearable
          label={translate("Leave To")}
          minDate={values.leave_from || undefined}
          {...day("leave_to")}
        />
      </SimpleGrid>
      {leaveDayCount(values) === 1 ? (
        <Select
          withAsterisk
          label={translate("Duration")}
          data={translateOptions(leaveDurationDays)}
          value={values.duration_code}
          error={error}
          onChange={(code) => code && form.setValues(withDuration(values, code))}
        />
      ) : (
        <TextInput
          withAsterisk
          label={translate("Leave Days")}
          placeholder={translate("Enter no of Days")}
          inputMode="numeric"
          value={values.leave_days}
          error={error}
          onChange={(event) => form.setFieldValue("leave_days", readText(event.currentTarget.value))}
          onBlur={() => form.setTouched({ leave_days: true })}
        />
      )}
      <Textarea
        rows={3}
        label={translate("Reason")}
        placeholder={translate("Enter Reason")}
        {...limited(form.getInputProps("notes"), 1000)}
      />
    </FormDialog>
  );
}
