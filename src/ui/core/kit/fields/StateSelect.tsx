import { Select, type SelectProps } from "@mantine/core";
import { stateList } from "#shared/states.ts";

interface StateSelectProps extends Omit<SelectProps<number>, "value" | "defaultValue" | "onChange" | "data"> {
  /** A GST state code, which may be held as text. */
  value?: number | string | null;
  onChange(code: number | null): void;
}

/** The state that a typed text names, if it can be no other. */
function stateNamed(typed: string): number | undefined {
  const text = typed.trim().toLowerCase();
  const [state, other] = stateList.filter(({ label }) => text && label.toLowerCase().startsWith(text));
  return other ? undefined : state?.value;
}

export function StateSelect({ value, onChange, ...select }: StateSelectProps) {
  return (
    <Select
      searchable
      selectFirstOptionOnChange
      {...select}
      data={stateList}
      value={Number(value) || null}
      onChange={(code) => onChange(code)}
      // What is typed takes the place of the state on show.
      onFocus={(event) => {
        event.currentTarget.select();
        select.onFocus?.(event);
      }}
      // It also counts when the field is left without Enter.
      onBlurCapture={({ currentTarget }) => {
        const state = stateNamed(currentTarget.value);
        if (state && state !== Number(value)) onChange(state);
      }}
    />
  );
}
