/*
 * Edits the days of a plan inside the form, where nothing is stored until the whole form is saved.
 * Each change builds a new list and passes it up, from the row to the day and from the day to the
 * form. The only state kept here is the title typed for the next day.
 */
import { Button, Group, TextInput } from "@mantine/core";
import { IconTrash } from "@tabler/icons-react";
import { useState } from "react";
import { blankItem, type PlanDay, type PlanItem } from "#shared/planDays.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { translate } from "#ui/i18n/index.ts";
import { DayCard, ItemRow, useEnterKey } from "../DayCard.tsx";
import { dayTitle } from "../plans.ts";

/** The back end keeps only the fields of an item that it knows. */
type FormItem = PlanItem & { isEditing?: boolean };

/**
 * Whether a row is open is kept in the item itself, so it travels with the item when others are
 * removed and places shift.
 */
interface DayFieldProps {
  name: string;
  items: FormItem[];
  onChange(items: FormItem[]): void;
  onDelete(): void;
}

/**
 * Save in a row only closes it, because the text is already in the form with each keystroke. No
 * `onCancel` is passed, so an open row can be deleted but not set back.
 */
function DayField({ name, items, onChange, onDelete }: DayFieldProps) {
  return (
    <DayCard
      name={name}
      action={<IconButton label="Delete" icon={IconTrash} color="red" deletesAtOnce onClick={onDelete} />}
      onAdd={() => onChange([...items, { ...blankItem, isEditing: true }])}
    >
      {[...items.entries()].map(([place, item]) => (
        <ItemRow
          key={place}
          item={item}
          isEditing={Boolean(item.isEditing)}
          withType
          onEdit={() => onChange(items.with(place, { ...item, isEditing: true }))}
          onChange={(changed) => onChange(items.with(place, changed))}
          onSave={() => onChange(items.with(place, { ...item, isEditing: false }))}
          onDelete={() => onChange(items.toSpliced(place, 1))}
        />
      ))}
    </DayCard>
  );
}

export function DaysField({ days, onChange }: { days: PlanDay[]; onChange(days: PlanDay[]): void }) {
  const [title, setTitle] = useState("");

  // A title of blanks adds nothing. ` Monday ` adds a day called `Monday` without items and
  // empties the field for the next one. `planFault` refuses the plan until that day has an item.
  function addDay() {
    if (!title.trim()) return;
    onChange([...days, { day_title: title.trim(), training_plan_items: [] }]);
    setTitle("");
  }
  // Enter adds the day here and does not submit the plan's form around the field.
  const addOnEnter = useEnterKey(addDay);

  return (
    <>
      {[...days.entries()].map(([index, day]) => (
        <DayField
          key={index}
          name={dayTitle(day, index)}
          items={day.training_plan_items}
          onChange={(training_plan_items) => onChange(days.with(index, { ...day, training_plan_items }))}
          onDelete={() => onChange(days.toSpliced(index, 1))}
        />
      ))}
      <Group gap="sm">
        <TextInput
          w={320}
          aria-label={translate("Day Title")}
          placeholder={translate("Day Title")}
          {...refusing(title.trim() ? translate("Please add this day or clear its title") : null)}
          value={title}
          onChange={(event) => setTitle(event.currentTarget.value)}
          onKeyDown={addOnEnter}
        />
        <Button variant="light" onClick={addDay}>
          {translate("Add")}
        </Button>
      </Group>
    </>
  );
}
