/*
 * Draws the filter control of one table column and writes what the user enters into the table's
 * filters under the column's header. The controls keep no value of their own: they show the
 * table's entry, and each change goes back through `setFilter`, which also returns the table to
 * page 1. A select holds a list of values, a day or a text one string. Where a select has no fixed
 * options, they are gathered from the table's data.
 */
import { Checkbox, Combobox, Group, InputBase, Text, TextInput, useCombobox } from "@mantine/core";
import { useMemo } from "react";
import { translate } from "#ui/i18n/index.ts";
import { DateField } from "../fields/DateField.tsx";
import type { Column, FilterOption } from "./columns.tsx";
import type { Table } from "./useTable.ts";

interface ChoiceFilterProps {
  options: readonly FilterOption[];
  chosen: string[];
  /**
   * Receives the whole new list, not just the value that was toggled.
   */
  onChange(chosen: string[]): void;
  placeholder?: string;
  "aria-label": string;
}

/** A multi-select that stays one line high, whatever is chosen. */
function ChoiceFilter({ options, chosen, onChange, placeholder, ...input }: ChoiceFilterProps) {
  const combobox = useCombobox();
  const toggle = (value: string) =>
    onChange(chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value]);
  // Follows the order of the options, whereas `chosen` follows the order of the clicks.
  const summary = options.flatMap(({ value, label }) => (chosen.includes(value) ? translate(label) : [])).join(", ");
  return (
    <Combobox store={combobox} onOptionSubmit={toggle} shadow="md" position="bottom-start" width="max-content">
      <Combobox.Target>
        <InputBase
          {...input}
          size="xs"
          readOnly
          pointer
          value={summary}
          placeholder={placeholder}
          rightSection={<Combobox.Chevron size="xs" />}
          rightSectionPointerEvents="none"
          onClick={() => combobox.toggleDropdown()}
          onBlur={() => combobox.closeDropdown()}
        />
      </Combobox.Target>
      <Combobox.Dropdown miw={140}>
        <Combobox.Options mah={260} style={{ overflowY: "auto" }}>
          {options.map(({ value, label }) => (
            <Combobox.Option key={value} value={value} active={chosen.includes(value)}>
              <Group gap="sm" wrap="nowrap">
                <Checkbox.Indicator size="xs" checked={chosen.includes(value)} />
                <Text inherit>{translate(label)}</Text>
              </Group>
            </Combobox.Option>
          ))}
        </Combobox.Options>
      </Combobox.Dropdown>
    </Combobox>
  );
}

function optionsOf<Row>({ filter, value }: Column<Row>, rows: readonly Row[] = []): readonly FilterOption[] {
  if (filter?.kind !== "select") return [];
  if (filter.options) return filter.options;
  // The same text form that `filterRows` compares with, so a number also matches its option. Asha,
  // null, Bala, Asha gives Asha and Bala: the set drops the repeat, and the blank goes below.
  const present = new Set(rows.map((row) => String(value?.(row) ?? "")));
  return [...present]
    .filter(Boolean)
    .sort()
    .map((text) => ({ value: text, label: text }));
}

export function FilterControl<Row>({ table, column }: { table: Table<Row>; column: Column<Row> }) {
  // Reads the unfiltered data, so choosing one value does not take the others off the list. The
  // hook must stay above the early return, as hooks have to run in the same order at each drawing.
  const options = useMemo(() => optionsOf(column, table.data), [column, table.data]);
  const { filter, header } = column;
  if (!filter) return null;

  const wanted = table.filters[header];
  const text = typeof wanted === "string" ? wanted : "";
  const input = {
    "aria-label": `${translate("Filter")}: ${translate(header)}`,
    placeholder: translate(filter.placeholder ?? (filter.kind === "text" ? "Search" : "All")),
  };
  // A cleared control's null becomes undefined. An empty string or list is stored as it is, and
  // filters nothing either.
  const set = (value: string | string[] | null) => table.setFilter(header, value ?? undefined);

  if (filter.kind === "select") {
    return <ChoiceFilter {...input} options={options} chosen={Array.isArray(wanted) ? wanted : []} onChange={set} />;
  }
  if (filter.kind === "day")
    return <DateField {...input} size="xs" clearable leftSection={null} value={text || null} onChange={set} />;
  return <TextInput {...input} size="xs" value={text} onChange={(event) => set(event.currentTarget.value)} />;
}
