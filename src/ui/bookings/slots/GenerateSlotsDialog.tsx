/*
 * Creates a run of slots for one block from a start time, an end time and an interval. Each render
 * works out the slot length in minutes from the form, and both the notice under the fields and the
 * submit use that length. The form has no validation of its own: generateSlots checks the range
 * and throws the reason for a refusal, and createSlots sends the slots that it returns.
 */
import { Alert, Group, Select, Text } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { Block } from "#shared/records/bookings.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";
import { toNumber } from "#shared/values/money.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { TimeField } from "#ui/core/kit/fields/TimeField.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { generateSlots } from "./generation.ts";
import { createSlots } from "./store.ts";

/**
 * Marks the option that takes its length from the Hour and Minute fields; 0 keeps it apart from
 * the real choices of 1 to 3 hours.
 */
const CUSTOM = 0;

const SLOT_INTERVAL_OPTIONS = [
  { value: 1, label: "1 Hour" },
  { value: 2, label: "2 Hours" },
  { value: 3, label: "3 Hours" },
  { value: CUSTOM, label: "Custom" },
];

function GenerateSlotsDialog({ block, onClose }: { block: Block; onClose(): void }) {
  const dispatch = useAppDispatch();
  // Hours and minutes start at 2 and 0, so switching to Custom keeps the length of the default
  // interval.
  const form = useForm({
    initialValues: { start_time: "09:00", end_time: "17:00", interval: 2, hours: 2, minutes: 0 },
  });
  const { start_time, end_time, interval } = form.values;
  const [hours, minutes] = [toNumber(form.values.hours), toNumber(form.values.minutes)];
  // Minutes for one slot: a custom 1 hour and 30 minutes give 90, the choice of 2 hours gives 120.
  // A custom length of 0 hides the notice and makes generateSlots throw "Invalid interval".
  const length = interval === CUSTOM ? hours * 60 + minutes : interval * 60;
  const lengthText = interval === CUSTOM ? `${hours}h ${minutes}m` : `${interval} ${translate("hour(s)")}`;
  const times = `${to12HourTime(start_time)} – ${to12HourTime(end_time)}`;

  async function generate() {
    // A refused range throws in generateSlots, before anything is dispatched. A failure inside
    // createSlots can leave the first slots made; submitting the same values again skips those and
    // goes on with the rest.
    await dispatch(createSlots(generateSlots(block, form.values, length))).unwrap();
    notify.success("Slots created successfully");
    onClose();
  }

  return (
    <FormDialog
      title="Create Time Slots"
      size={500}
      submitLabel="Continue"
      isDirty={form.isDirty()}
      onSubmit={generate}
      onClose={onClose}
    >
      <Text fw={600}>{translate("Time Period")}</Text>
      <Group grow gap="sm">
        <TimeField label={translate("Start Time")} {...form.getInputProps("start_time")} />
        <TimeField label={translate("End Time")} {...form.getInputProps("end_time")} />
      </Group>
      <Select
        label={translate("Slot Interval")}
        data={translateOptions(SLOT_INTERVAL_OPTIONS)}
        {...form.getInputProps("interval")}
      />
      {interval === CUSTOM && (
        <Group grow gap="sm">
          <FigureInput label={translate("Hour")} decimals={0} {...form.getInputProps("hours")} />
          <FigureInput label={translate("Minute")} decimals={0} {...form.getInputProps("minutes")} />
        </Group>
      )}
      {length > 0 && (
        <Alert role="note" py="xs">
          {`${translate("Slots will be created every")} ${lengthText} ${translate("between")} ${times}`}
        </Alert>
      )}
    </FormDialog>
  );
}

export const openGenerateSlotsDialog = (block: Block) =>
  openDialog((close) => <GenerateSlotsDialog block={block} onClose={close} />);
