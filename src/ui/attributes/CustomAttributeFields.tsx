/*
 * Draws an input for each active attribute definition of one kind of record and writes changes
 * back into the record's `custom_attributes`. `CustomAttributeFields` parses what is stored, finds
 * each definition's value by id and hands both to `AttributeInput`. That component picks a control
 * by type and reports a bare value, which is then merged into the stored attributes and passed up.
 * No values are kept in state here, so the caller must feed the result back as `value` before an
 * input shows the change.
 */
import { Checkbox, FileInput, Group, Radio, Select, SimpleGrid, TextInput } from "@mantine/core";
import {
  type AttributeResource,
  attributeText,
  type CustomAttributeDefinition,
  type CustomAttributeValue,
  parseCustomAttributes,
  withAttributeValue,
} from "#shared/customAttributes.ts";
import { readText } from "#shared/values/texts.ts";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { readField } from "#ui/core/kit/fields/inputFilters.ts";
import { translate } from "#ui/i18n/index.ts";
import { useAttributeDefinitions } from "./store.ts";

type Value = CustomAttributeValue["value"];

interface AttributeInputProps {
  definition: CustomAttributeDefinition;
  value: Value | undefined;
  onChange(value: Value): void;
}

function AttributeInput({ definition: { name, type, options }, value, onChange }: AttributeInputProps) {
  // Blank choices are dropped, while the rest keep their spaces, since `trim` serves only the
  // test: "S, M,," gives "S" and " M". Missing options give an empty list.
  const offered = options?.split(",").filter((choice) => choice.trim()) ?? [];
  // A boolean with no choices on offer belongs to a single tick box. It must stay out of `held`,
  // where its text could become a choice and turn the box into a group.
  const isLoneTick = offered.length === 0 && typeof value === "boolean";
  // The record prints what it holds, also when the choices have been edited since.
  const held = isLoneTick ? [] : [value ?? []].flat().map(attributeText).filter(Boolean);
  // The set drops duplicates and keeps the offered choices first: "S,M" on offer with M and L held
  // gives S, M, L.
  const choices = [...new Set([...offered, ...held])];
  // The controls that take one string show a list or a boolean as empty.
  const text = typeof value === "string" ? value : "";
  const setText = (chosen: string | null | undefined) => onChange(chosen ?? "");
  const choiceRow = (Choice: typeof Checkbox | typeof Radio) => (
    <Group gap="md" mih={32}>
      {choices.map((choice) => (
        <Choice key={choice} value={choice} label={choice} />
      ))}
    </Group>
  );

  switch (type) {
    case "text":
    case "email":
    case "password":
    case "number":
    case "time":
      return (
        <TextInput
          // As a text, 0042 keeps its zeros, and a serial number can be scanned into it.
          type={type === "number" ? "text" : type}
          label={name}
          placeholder={name}
          value={text}
          onChange={({ currentTarget }) =>
            setText(type === "number" ? readField(currentTarget, readText) : currentTarget.value)
          }
        />
      );
    case "date":
      return <DateField label={name} clearable value={text || null} onChange={setText} />;
    case "select":
      return (
        <Select
          label={name}
          placeholder={`${translate("Select")} ${name}`}
          clearable
          data={choices}
          value={text || null}
          onChange={setText}
        />
      );
    case "radio":
      return (
        <Radio.Group label={name} value={text} onChange={onChange}>
          {choiceRow(Radio)}
        </Radio.Group>
      );
    case "checkbox":
      // Without any choice, offered or held, the attribute is one tick box that reports a boolean.
      // Comparing with `true` leaves it unticked when no value is stored yet.
      if (choices.length === 0) {
        return (
          <Checkbox
            label={name}
            mt="auto"
            mb="xs"
            checked={value === true}
            onChange={(event) => onChange(event.currentTarget.checked)}
          />
        );
      }
      // The group reports the whole list of ticked choices, so this type stores an array here and
      // a boolean above.
      return (
        <Checkbox.Group label={name} value={held} onChange={onChange}>
          {choiceRow(Checkbox)}
        </Checkbox.Group>
      );
    // Only the file's name becomes the value, not its content, which is why a stored name is shown
    // as the description and not as a chosen file.
    case "file":
      return (
        <FileInput
          label={name}
          description={text && `${translate("Selected: ")}${text}`}
          onChange={(file) => setText(file?.name)}
        />
      );
    default:
      return null;
  }
}

interface CustomAttributeFieldsProps {
  resource: AttributeResource;
  /** The record's `custom_attributes`. The fields always show exactly what it holds. */
  value: unknown;
  /**
   * Receives the complete new `custom_attributes` text, with the other fields' values in it, and
   * not just the changed field.
   */
  onChange(customAttributes: string): void;
  cols?: number;
}

/** The business's own fields for one kind of record; nothing when it has none. */
export function CustomAttributeFields({ resource, value: stored, onChange, cols = 2 }: CustomAttributeFieldsProps) {
  const definitions = useAttributeDefinitions(resource);
  // Ids are compared as texts below, so a value stored under "5" still finds the definition with
  // the id 5.
  const values = parseCustomAttributes(stored);
  if (definitions.length === 0) return null;
  return (
    <SimpleGrid cols={cols} verticalSpacing="sm">
      {definitions.map((definition) => (
        <AttributeInput
          key={definition.id}
          definition={definition}
          value={values.find(({ id }) => String(id) === String(definition.id))?.value}
          onChange={(value) => onChange(withAttributeValue(stored, definition, value))}
        />
      ))}
    </SimpleGrid>
  );
}
