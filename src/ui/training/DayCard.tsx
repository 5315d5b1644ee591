/*
 * Draws one day of a training plan as a card with a head, a list of item rows and a button for
 * another item. It is used both where each change is stored by itself and where the days are part
 * of a larger form, so it keeps no data of its own. The row shows the item it is given and passes
 * each keystroke up as a whole new item, and the owner decides what is edited, saved or removed.
 * Clicks and the Enter key go through `useBusy`.
 */
import { Button, Group, Paper, Select, Text, TextInput } from "@mantine/core";
import { IconCheck, IconPencil, IconTrash, IconX } from "@tabler/icons-react";
import type { KeyboardEvent, ReactNode } from "react";
import type { PlanItem } from "#shared/planDays.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { translate } from "#ui/i18n/index.ts";

const itemTypes = [
  { value: "meal", label: "Meal" },
  { value: "exercise", label: "Exercise" },
] as const;

/** Enter in a field ends its own editing, and does not save the form around it. */
export function useEnterKey(action: () => unknown) {
  const { run } = useBusy();
  return (event: KeyboardEvent) => {
    if (event.key !== "Enter") return;
    // Without this, Enter in a text field would also submit a form that surrounds the row, as the
    // browser does by itself.
    event.preventDefault();
    void run(action);
  };
}

interface ItemRowProps {
  item: PlanItem;
  isEditing: boolean;
  withType?: boolean;
  onEdit(): unknown;
  /**
   * Gets a changed copy, so the owner has to pass that copy back as `item` for the typed text to
   * appear.
   */
  onChange(item: PlanItem): void;
  onSave(): unknown;
  /** Gives up the editing. It then takes the place of Delete. */
  onCancel?(): void;
  onDelete(): unknown;
}

/**
 * Which buttons stand at the end depends on two things: a row in editing shows Save, and Cancel
 * only if `onCancel` is given. Without it, Delete stays even while editing. The type list can
 * report null when its chosen entry is picked again, and that is ignored, so an item keeps its
 * type.
 */
export function ItemRow({ item, isEditing, withType, onEdit, onChange, onSave, onCancel, onDelete }: ItemRowProps) {
  // The tick and Enter share one guard, so that a new item is not added twice.
  const { busy, run } = useBusy();
  const save = () => run(onSave);
  const onKeyDown = useEnterKey(save);
  // Builds the props that both text fields share. Typing in the name field calls `onChange` with
  // the item copied and only `name` replaced. While a save runs the fields are read-only, so the
  // text being saved cannot drift from what is shown.
  const field = (name: "name" | "description", text: string) => ({
    "aria-label": text,
    placeholder: text,
    value: item[name],
    readOnly: busy,
    onKeyDown,
    onChange: (event: { currentTarget: HTMLInputElement }) => onChange({ ...item, [name]: event.currentTarget.value }),
  });
  return (
    <Group component="li" gap="sm" wrap="nowrap" px="sm" py={4} style={{ overflowWrap: "anywhere" }}>
      {isEditing ? (
        <>
          <TextInput w="28%" autoFocus {...field("name", translate("Name"))} />
          <TextInput flex={1} {...field("description", translate("Description"))} />
          {withType && (
            <Select
              w={120}
              aria-label={translate("Type")}
              data={translateOptions(itemTypes)}
              value={item.type}
              onChange={(type) => type && onChange({ ...item, type })}
            />
          )}
          <IconButton key="save" label="Save" icon={IconCheck} color="green" onClick={save} />
        </>
      ) : (
        <>
          <Text w="28%" fw={600}>
            {item.name}
          </Text>
          <Text flex={1}>{item.description || "-"}</Text>
          <IconButton key="edit" label="Edit" icon={IconPencil} onClick={onEdit} />
        </>
      )}
      {isEditing && onCancel ? (
        <IconButton key="cancel" label="Cancel" icon={IconX} onClick={onCancel} />
      ) : (
        <IconButton key="delete" label="Delete" icon={IconTrash} color="red" deletesAtOnce onClick={onDelete} />
      )}
    </Group>
  );
}

interface DayCardProps {
  name: string;
  /** Takes the place of the name while that is edited. */
  nameField?: ReactNode;
  action: ReactNode;
  onAdd(): unknown;
  /** Its `ItemRow`s. */
  children: ReactNode;
}

/**
 * `nameField` may be false, as it is when no title is edited, and then the plain name is drawn.
 * The section keeps `name` as its label in both cases.
 */
export function DayCard({ name, nameField, action, onAdd, children }: DayCardProps) {
  const { run } = useBusy();
  return (
    <Paper withBorder component="section" aria-label={name} flex="none" style={{ overflow: "hidden" }}>
      <Group justify="space-between" gap="sm" wrap="nowrap" bg="gray.0" px="sm" py={4}>
        {nameField || <Text fw={600}>{name}</Text>}
        {action}
      </Group>
      <ul style={{ margin: 0, padding: 0 }}>{children}</ul>
      <Button variant="subtle" size="compact-sm" m={4} onClick={() => run(onAdd)}>
        {translate("+ Add Details")}
      </Button>
    </Paper>
  );
}
