/*
 * Lets a user create or change a price rule of one block. The form holds the slots, kind of day,
 * price, label and active flag; the day chips appear only for custom days. Saving validates, turns
 * the typed price into a number, then dispatches a create with all fields or an update with just
 * the changes. The dialog closes once the action has succeeded.
 */
import { Chip, Group, Input, Select, Switch, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { Block, PriceRule } from "#shared/records/bookings.ts";
import { weekdayLabels } from "#ui/core/kit/calendar/monthDays.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { Advice } from "#ui/core/kit/fields/advice.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import type { TypedNumber } from "#ui/core/kit/fields/rules.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { slotTimesText } from "../slots/times.ts";
import { priorityMessage, ruleTypes } from "./ruleTypes.ts";
import { createPriceRule, updatePriceRule } from "./store.ts";

/**
 * The field props are optional where they can be, so the result of getInputProps can be spread
 * straight into the component.
 */
interface ChipsProps extends Omit<Input.Wrapper.Props, "onChange"> {
  options: { value: number; label: string }[];
  value?: number[];
  onChange(value: number[]): void;
}

/**
 * Mantine's chips work with strings while the form keeps numbers, so values are converted both
 * ways: [3, 5] is shown as ["3", "5"], and unticking the first calls onChange with [5]. The
 * heading is a div because a label element belongs to one input and this group holds several.
 */
function Chips({ options, value = [], onChange, label, description, error, color }: ChipsProps) {
  return (
    <Input.Wrapper label={label} labelElement="div" description={description} error={error}>
      <Chip.Group multiple value={value.map(String)} onChange={(chosen) => onChange(chosen.map(Number))}>
        <Group gap="xs" my={4}>
          {options.map((option) => (
            <Chip key={option.value} size="xs" color={color} value={String(option.value)}>
              {option.label}
            </Chip>
          ))}
        </Group>
      </Chip.Group>
    </Input.Wrapper>
  );
}

interface PriceRuleDialogOptions {
  block: Block;
  /** The rule to edit; without one, a new rule is made. */
  rule?: PriceRule;
}

function PriceRuleDialog({ block, rule, onClose }: PriceRuleDialogOptions & { onClose(): void }) {
  const dispatch = useAppDispatch();
  // A new rule starts active, for weekdays and with no slots chosen, which means all slots. The
  // price starts as an empty string and not as 0, so that a price nobody has typed can be told
  // from a price of zero.
  const form = useForm({
    initialValues: {
      slot_ids: rule?.slot_ids ?? [],
      rule_type: rule?.rule_type ?? "weekdays",
      days_of_week: rule?.days_of_week ?? [],
      price: (rule?.price ?? "") as TypedNumber,
      label: rule?.label ?? "",
      is_active: rule?.is_active ?? true,
    },
    // A missing price returns at once, so missing days are reported only after a price is there. A
    // price of 0 passes, as only the empty string is refused. Days are required for custom_days
    // alone: an empty list is an error there but gives null, meaning no error, for "weekdays".
    validate({ price, rule_type, days_of_week }) {
      if (price === "") return { price: translate("Please Enter Price") };
      const lacksDays = rule_type === "custom_days" && days_of_week.length === 0;
      return { days_of_week: lacksDays ? translate("Please select atleat one day") : null };
    },
  });

  async function save() {
    if (form.validate().hasErrors) return;
    // Both the opening values and the current ones go through this, so prices are compared as
    // numbers. A price held as the text "50" then equals a stored 50 and does not count as an
    // edit.
    const fieldsOf = (values: typeof form.values) => ({ ...values, price: Number(values.price) });
    const fields = fieldsOf(form.values);
    const changes = changedFields(fieldsOf(form.getInitialValues()), fields, ["rule_type", "days_of_week"]);
    // The update gets only the changes and the create gets every field. The call to unwrap throws
    // if the action failed, which keeps the notice and onClose below from running.
    await (rule
      ? dispatch(updatePriceRule({ blockId: block.id, id: rule.id, changes }))
      : dispatch(createPriceRule({ blockId: block.id, fields }))
    ).unwrap();
    notify.success(rule ? "Price Rule updated successfully" : "Price Rule created successfully");
    onClose();
  }

  // The priority text is shown for a new rule only. Day chips count from 1, so the first weekday
  // label stands for 1 and the second for 2 in days_of_week. For rule types other than custom days
  // the same place holds the advice, which has text just for weekdays.
  return (
    <FormDialog
      title={rule ? "Edit Price Rule" : "New Price Rule"}
      size={560}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <Chips
        label={translate("Slots")}
        description={translate("Leave empty to apply all slots")}
        options={block.block_slots.map((slot) => ({ value: slot.id, label: slotTimesText(slot) }))}
        {...form.getInputProps("slot_ids")}
      />
      <Select
        label={translate("Rule Type")}
        description={!rule && translate(priorityMessage)}
        data={translateOptions(ruleTypes)}
        {...form.getInputProps("rule_type")}
      />
      {form.values.rule_type === "custom_days" ? (
        <Chips
          label={translate("Custom Days")}
          color="green"
          options={weekdayLabels.map((label, index) => ({ value: index + 1, label: translate(label) }))}
          {...form.getInputProps("days_of_week")}
        />
      ) : (
        <Advice>
          {form.values.rule_type === "weekdays" &&
            translate("Does not hold on Saturday and Sunday. For those too, choose Custom Days.")}
        </Advice>
      )}
      <Group grow gap="sm" align="flex-start">
        <MoneyInput
          label={translate("Price")}
          placeholder={translate("Enter Price")}
          withAsterisk
          {...form.getInputProps("price")}
        />
        <TextInput label={translate("Label (optional)")} {...form.getInputProps("label")} />
      </Group>
      <Switch label={translate("Active")} {...form.getInputProps("is_active", { type: "checkbox" })} />
    </FormDialog>
  );
}

/**
 * Callers give the block, plus the rule if one is to be edited; openDialog provides the function
 * that closes it.
 */
export const openPriceRuleDialog = (options: PriceRuleDialogOptions) =>
  openDialog((close) => <PriceRuleDialog {...options} onClose={close} />);
