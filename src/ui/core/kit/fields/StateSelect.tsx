import { Select, type SelectProps } from "@mantine/core";
import { useState } from "react";
import { stateList, stateName } from "#shared/gst/states.ts";

interface StateSelectProps extends Omit<SelectProps<number>, "value" | "defaultValue" | "onChange" | "data"> {
  /** A GST state code, which may be held as text. */
  value?: number | string | null;
  onChange(code: number | null): void;
}

const isOld = ({ label }: { label: string }) => /\(old\)/i.test(label);
const [present, old] = [stateList.filter((state) => !isOld(state)), stateList.filter(isOld)];

/** The state of today that a typed text names. One or two letters may be left from a search that was given up. */
function stateNamed(typed: string): number | undefined {
  const text = typed.trim().toLowerCase();
  const [state, other] = present.filter(({ label }) => label.toLowerCase().startsWith(text));
  return text.length < 3 || other ? undefined : state?.value;
}

/** What is typed takes the place of the state on show, also of one that was just chosen. */
export function StateSelect({ value, onChange, ...select }: StateSelectProps) {
  const shown = stateName(value);
  const [search, setSearch] = useState(shown);
  // Enter takes the first of the whole list, which stands open while the field holds the name of its state.
  const chosen = stateList.filter(({ label }) => label === shown);
  return (
    <Select
      searchable
      selectFirstOptionOnChange
      {...select}
      data={[...new Set([...chosen, ...present, ...old])]}
      value={Number(value) || null}
      onChange={(code) => onChange(code)}
      searchValue={search}
      onSearchChange={(text) => setSearch(text === shown ? text : text.replace(shown, ""))}
      onMouseDownCapture={({ currentTarget, button }) => button === 0 && currentTarget.setSelectionRange(0, 0)}
      onClick={({ currentTarget }) => {
        if (currentTarget.value === shown) currentTarget.select();
      }}
      // It also counts if the field is left without Enter.
      onBlurCapture={({ currentTarget }) => {
        const state = stateNamed(currentTarget.value);
        if (state && state !== Number(value)) onChange(state);
      }}
    />
  );
}
