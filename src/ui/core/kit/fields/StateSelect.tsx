import { Select, type SelectProps } from "@mantine/core";
import { type InputEvent, type KeyboardEvent, useState } from "react";
import { stateList, stateName } from "#shared/gst/states.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { translate } from "#ui/i18n/index.ts";
import { refusing, shownError } from "./refusal.ts";

interface StateSelectProps extends Omit<SelectProps<number>, "value" | "defaultValue" | "onChange" | "data"> {
  /** A GST state code, which may be held as text. */
  value?: number | string | null;
  onChange(code: number | null): void;
}

const isOld = ({ label }: { label: string }) => /\(old\)/i.test(label);
/** Those of today come first. */
const states = [...stateList.filter((state) => !isOld(state)), ...stateList.filter(isOld)];

/** From three letters on, a text names a state if one of today alone has it in its name. */
function namesState(text: string): boolean {
  const has = ({ label }: { label: string }) => matchKey(label).includes(matchKey(text));
  return text.length > 2 && states.filter((state) => has(state) && !isOld(state)).length === 1;
}

interface Entry {
  /** The value that it was entered over. */
  over: number | string | null | undefined;
  text?: string;
  /** Whether leaving the field takes what the list marks. */
  isMarked?: boolean;
  isLeft?: boolean;
}

/** What is typed takes the place of the state on show, also of one that was just chosen. */
export function StateSelect({ value, onChange, onBlur, error, ...select }: StateSelectProps) {
  const shown = stateName(value);
  const [entry, setEntry] = useState<Entry | null>(null);
  // A state that is chosen or set meanwhile takes the place of the text.
  if (entry && entry.over !== value) setEntry(null);
  const text = entry?.text?.trim();
  const fault = text ? translate("Please enter a valid state") : null;
  // Enter takes the first of the list, which is the chosen state until another is typed.
  const wanted = matchKey(text || shown);
  const leading = states.filter((state) => matchKey(state.label).startsWith(wanted) && !(text && isOld(state)));

  function type({ currentTarget: { value: whole }, nativeEvent }: InputEvent<HTMLInputElement>) {
    // A click may have put the cursor into the name on show.
    const typed = entry?.text === undefined ? (nativeEvent.data ?? whole.replace(shown, "")) : whole;
    setEntry(whole === shown ? null : { over: value, text: typed, isMarked: namesState(typed.trim()) });
  }

  function answerKey({ key }: KeyboardEvent) {
    if (key === "Escape") setEntry(null);
    if (key === "ArrowDown" || key === "ArrowUp") setEntry({ ...entry, over: value, isMarked: true });
  }

  return (
    <Select
      searchable
      selectFirstOptionOnChange
      nothingFoundMessage={translate("No Records Found.")}
      {...select}
      {...refusing(fault)}
      error={shownError(error, fault, entry?.isLeft)}
      data={[...new Set([...leading, ...states])]}
      value={Number(value) || null}
      onChange={(code) => onChange(code)}
      onOptionSubmit={() => setEntry(null)}
      autoSelectOnBlur={entry?.isMarked ?? false}
      searchValue={entry?.text ?? shown}
      onInput={type}
      onKeyDown={answerKey}
      onMouseDownCapture={({ currentTarget, button }) => button === 0 && currentTarget.setSelectionRange(0, 0)}
      onClick={({ currentTarget }) => {
        if (fault || currentTarget.value === shown) currentTarget.select();
      }}
      onBlur={(event) => {
        setEntry((left) => (left?.text?.trim() ? { ...left, isMarked: false, isLeft: true } : null));
        onBlur?.(event);
      }}
    />
  );
}
