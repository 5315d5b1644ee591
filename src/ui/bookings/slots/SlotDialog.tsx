/*
 * Creates a slot, or edits the one passed in. The form checks the typed times against each other
 * and against the other slots of the chosen block. On save, slotFields turns the form values into
 * what the server takes: a new slot goes to createSlots as a list of one, and an edit hands
 * editSlot only its changes.
 */
import { Group, Select, Switch } from "@mantine/core";
import { type FormErrors, useForm } from "@mantine/form";
import { overlapsAny, typedSpan } from "#shared/bookings/schedule.ts";
import type { Block, SlotRow, SlotTimes } from "#shared/records/bookings.ts";
import { to24HourTime } from "#shared/time/clockTime.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { TimeField } from "#ui/core/kit/fields/TimeField.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { slotFields } from "./generation.ts";
import { createSlots, editSlot } from "./store.ts";

/**
 * Checks in order for a missing time, a wrong order and an overlap, as a span can be compared only
 * when both times are there. Beside a slot from 09:00 to 11:00, typing 10:00 to 12:00 marks both
 * fields, while 12:00 to 12:00 marks only the end.
 */
function timeFaults(times: SlotTimes, others: readonly SlotTimes[]): FormErrors {
  if (!times.start_time || !times.end_time) {
    return {
      start_time: times.start_time ? null : translate("Start time is required"),
      end_time: times.end_time ? null : translate("End time is required"),
    };
  }
  const span = typedSpan(times);
  if (span.end <= span.start) return { end_time: translate("End time must be after start time.") };
  const overlap = overlapsAny(span, others) ? translate("Slot is already present for this time.") : null;
  return { start_time: overlap, end_time: overlap };
}

interface SlotDialogOptions {
  /** The slot to edit; without one, a new slot is made. */
  slot?: SlotRow;
  /** The blocks to choose from. The only one is chosen already. */
  blocks: readonly Block[];
}

function SlotDialog({ slot, blocks, onClose }: SlotDialogOptions & { onClose(): void }) {
  const dispatch = useAppDispatch();
  // An edited slot stays in its block, and a single block leaves nothing to choose, so in both
  // cases the Block field is read-only. Otherwise this is undefined and the field is open.
  const fixedBlockId = slot?.block_id ?? (blocks.length === 1 ? blocks[0]?.id : undefined);
  const blockOf = (id: number | null) => blocks.find((block) => block.id === id);
  const form = useForm({
    initialValues: {
      blockId: fixedBlockId ?? null,
      start_time: to24HourTime(slot?.start_time),
      end_time: to24HourTime(slot?.end_time),
      is_flexible: slot?.is_flexible === 1,
    },
    // The edited slot is taken out of the list, or it would overlap with itself: moving
    // 09:00-10:00 to 09:30-10:30 has to pass. For a new slot no id matches and the full list
    // counts. Until a block is chosen the list is empty, and the times are checked only against
    // each other.
    validate: (values) => ({
      blockId: values.blockId ? null : translate("Block is required"),
      ...timeFaults(values, blockOf(values.blockId)?.block_slots.filter(({ id }) => id !== slot?.id) ?? []),
    }),
  });

  async function save() {
    const block = blockOf(form.values.blockId);
    // The fields need the block itself, for its id and its number of seats, so nothing is sent if
    // the chosen id is not among the blocks.
    if (form.validate().hasErrors || !block) return;
    // The typed is_flexible comes last to replace the false that slotFields sets. Initial and
    // current values both pass through here, so the comparison sees the same format on both sides,
    // such as "05:00 PM" for 17:00, and the same capacity.
    const fieldsOf = ({ start_time, end_time, is_flexible }: typeof form.values) => ({
      ...slotFields(block, start_time, end_time),
      is_flexible,
    });
    const fields = fieldsOf(form.values);
    const changes = changedFields(fieldsOf(form.getInitialValues()), fields, ["start_time", "end_time"]);
    await (slot ? dispatch(editSlot({ id: slot.id, changes })) : dispatch(createSlots([fields]))).unwrap();
    notify.success(slot ? "Slot Updated Successfully" : "Slot Created Successfully");
    onClose();
  }

  return (
    <FormDialog title={slot ? "Edit Slot" : "Create Slot"} isDirty={form.isDirty()} onSubmit={save} onClose={onClose}>
      <Select
        label={translate("Block")}
        withAsterisk
        {...(fixedBlockId !== undefined && { readOnly: true, variant: "filled", tabIndex: -1 })}
        data={blocks.map(({ id, name }) => ({ value: id, label: name }))}
        {...form.getInputProps("blockId")}
      />
      <Group grow gap="sm" align="flex-start">
        <TimeField label={translate("Start Time")} withAsterisk {...form.getInputProps("start_time")} />
        <TimeField label={translate("End Time")} withAsterisk {...form.getInputProps("end_time")} />
      </Group>
      <Switch label={translate("Is Flexible")} {...form.getInputProps("is_flexible", { type: "checkbox" })} />
    </FormDialog>
  );
}

export const openSlotDialog = (options: SlotDialogOptions) =>
  openDialog((close) => <SlotDialog {...options} onClose={close} />);
