/*
 * Supplies the filters that a report can list in its definition: by category, party, product or
 * type. Each is an initial value with a draw function, and the report's screen keeps the chosen
 * value and passes it back in with onChange. The three record filters share RecordSelect, which
 * turns a list of records into a searchable picker and reports the id alone. An empty id means
 * that nothing narrows the report.
 */
import { Select } from "@mantine/core";
import { useMemo } from "react";
import { voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import type { CategoryType } from "#shared/records/catalogue.ts";
import { searchedText } from "#shared/values/identifiers.ts";
import { useCategories, useProducts } from "#ui/catalogue/index.ts";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import type { Query } from "#ui/core/store/querySlice.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { partyChoices } from "#ui/parties/index.ts";
import type { FilterProps, ReportFilter } from "./report.ts";

/** The id of the record that a report is narrowed to; empty for all of them. */
export type ChosenId = number | "";

/**
 * The fields that the picker needs, so that categories, parties and products all fit. The id may
 * be empty for the entry that stands for all records.
 */
interface Entry {
  id: ChosenId;
  name: string | null;
  code?: string | null;
  phone_number?: string | null;
}

/**
 * Tells apart entries of one name, by code where there is one and else by phone number. It also
 * serves as the label of a record without a name.
 */
const detailOf = (entry: Entry) => entry.code || entry.phone_number;

const entryKind: PickerKind<Entry> = {
  labelOf: (entry) => entry.name || detailOf(entry) || "",
  keywordsOf: (entry) => [entry.name, detailOf(entry)],
  // Two parties or products may share a name.
  renderOption: (entry) => [entry.name, detailOf(entry)].filter(Boolean).join(" · "),
};

const partyKind: PickerKind<Entry> = { ...entryKind, readTyped: searchedText, isPerson: true };

interface RecordSelectProps extends FilterProps<ChosenId> {
  /**
   * Partial because categories come as bare data, with no error beside them.
   */
  records: Partial<Query<readonly Entry[]>>;
  kind?: PickerKind<Entry>;
  placeholder: string;
  /** The entry that stands for all records. Without it, one has to be chosen. */
  label?: string;
  empty: string;
}

function RecordSelect(props: RecordSelectProps) {
  const { records, kind = entryKind, placeholder, label, empty, value, onChange } = props;
  const { data, error } = records;
  const all = label && translate(label);
  // The entry for all goes first, when a label is given. Data that has not arrived stays undefined
  // instead of becoming a list with that one entry, so the picker can tell waiting from empty.
  const options = useMemo(() => data && (all ? [{ id: "" as const, name: all }, ...data] : data), [data, all]);
  return (
    <Picker<Entry>
      w={185}
      styles={{ input: { textOverflow: "ellipsis" } }}
      dropdownWidth={300}
      clearable
      isFilter
      kind={kind}
      aria-label={translate(placeholder)}
      placeholder={translate(data?.length === 0 ? empty : placeholder)}
      error={error && translate(error)}
      options={options ?? (error ? [] : undefined)}
      value={value ? data?.find(({ id }) => id === value) : null}
      onChange={(entry) => onChange(entry?.id ?? "")}
    />
  );
}

function ReportCategorySelect({ type, ...select }: FilterProps<ChosenId> & { type: CategoryType }) {
  // The hook gives a plain list, wrapped here to look like a query.
  const records = { data: useCategories(type) };
  return (
    <RecordSelect
      {...select}
      records={records}
      placeholder="Select Category"
      label="All Category"
      empty="No categories available"
    />
  );
}

function ReportPartySelect(select: FilterProps<ChosenId>) {
  return (
    <RecordSelect
      {...select}
      records={useQuery(partyChoices)}
      kind={partyKind}
      placeholder="Select Party"
      label="All Party"
      empty="No party available"
    />
  );
}

function ReportProductSelect({ needsOne, ...select }: FilterProps<ChosenId> & { needsOne?: boolean }) {
  // Leaving out the label removes the entry for all products, for reports that make sense for a
  // single one.
  const texts = needsOne
    ? { empty: "No product available" }
    : { label: "All Products", empty: "No product available." };
  return <RecordSelect {...select} {...texts} records={useProducts()} placeholder="Select Product" />;
}

type IdFilter = ReportFilter<ChosenId>;

export const categoryFilter = (type: CategoryType): IdFilter => ({
  initial: "",
  // Draws a component instead of calling the hooks here, so they belong to that component and not
  // to whatever runs draw.
  draw: (props) => <ReportCategorySelect {...props} type={type} />,
});

export const partyFilter: IdFilter = { initial: "", draw: (props) => <ReportPartySelect {...props} /> };
export const productFilter: IdFilter = { initial: "", draw: (props) => <ReportProductSelect {...props} /> };

export const oneProductFilter: IdFilter = {
  initial: "",
  // Clearing the picker still gives the empty id, the same as at the start, and the prompt is for
  // that state.
  draw: (props) => <ReportProductSelect {...props} needsOne />,
  prompt: "Select an Item first to see the reports",
};

/** Chooses among voucher or payment types, at first the first of them. The empty code stands for all types. */
export function typeFilter<Type extends string>(types: readonly [Type, ...Type[]]): ReportFilter<Type> {
  // Clearing the choice gives null, which matches no type, so the first one returns. The search
  // through types also turns the plain string back into a Type. An empty code is passed on as
  // null, and the placeholder shows in its place.
  return {
    initial: types[0],
    draw: ({ value, onChange }) => (
      <Select<string>
        w={160}
        maxDropdownHeight={380}
        aria-label={translate("Select Type")}
        placeholder={translate("Select Type")}
        data={types.map((type) => ({
          value: type,
          label: type ? translate(voucherTypeLabel(type)) : translate("All Type"),
        }))}
        value={value || null}
        onChange={(chosen) => onChange(types.find((type) => type === chosen) ?? types[0])}
      />
    ),
  };
}
