import { CloseButton, Combobox, InputBase, type InputBaseProps, Loader, useCombobox } from "@mantine/core";
import { type ComponentProps, type ReactNode, useEffect, useMemo, useState } from "react";
import { translate } from "#ui/i18n/index.ts";
import { bestMatches } from "./matching.ts";
import classes from "./Picker.module.css";

const MOST_SHOWN = 40;
const ACTION = "action";

/** How a kind of record appears in a picker. Define it once, at module level. */
export interface PickerKind<Option> {
  labelOf(option: Option): string;
  /** Further texts by which an option is found: a code, a phone number. */
  keywordsOf?(option: Option): (string | number | null | undefined)[];
  renderOption?(option: Option): ReactNode;
}

type InputProps = InputBaseProps &
  Pick<ComponentProps<"input">, "ref" | "placeholder" | "autoFocus" | "id" | "aria-label">;

interface PickerProps<Option> extends InputProps {
  kind: PickerKind<Option>;
  options: readonly Option[] | undefined;
  /** Keep it null for a picker that adds lines: the field then empties after each choice. */
  value: Option | null | undefined;
  onChange(option: Option | null): void;
  clearable?: boolean;
  /** A last entry of the list, such as "+ Create Party"; it is told what was typed. */
  action?: { label(typed: string): ReactNode; run(typed: string): void };
  dropdownWidth?: number;
}

/** Picks one of very many records by typing. Only the best matches are drawn, so its speed does not depend on the list. */
export function Picker<Option>(props: PickerProps<Option>) {
  const { kind, options, value, onChange, clearable, action, dropdownWidth, ...input } = props;
  const [typed, setTyped] = useState<string | null>(null);
  const combobox = useCombobox({ onDropdownClose: () => combobox.resetSelectedOption() });

  const entries = useMemo(
    () =>
      (options ?? []).map((option, index) => ({
        option,
        index,
        text: [kind.labelOf(option), ...(kind.keywordsOf?.(option) ?? [])].join(" ").toLowerCase(),
      })),
    [options, kind],
  );
  const isOpen = combobox.dropdownOpened;
  const matches = useMemo(
    () => (isOpen ? bestMatches(entries, typed ?? "", MOST_SHOWN) : []),
    [entries, typed, isOpen],
  );

  // Enter takes the best match of what was typed.
  const { selectFirstOption } = combobox;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first option is another one whenever the matches change
  useEffect(() => void (typed && selectFirstOption()), [typed, matches, selectFirstOption]);

  function close() {
    setTyped(null);
    combobox.closeDropdown();
  }

  function submit(chosen: string) {
    close();
    if (chosen === ACTION) action?.run(typed?.trim() ?? "");
    else onChange(options?.[Number(chosen)] ?? null);
  }

  const showsClear = clearable && value && !input.disabled;
  const clear = <CloseButton size="sm" tabIndex={-1} aria-label={translate("Clear")} onClick={() => onChange(null)} />;
  return (
    <Combobox
      store={combobox}
      onOptionSubmit={submit}
      shadow="md"
      position="bottom-start"
      width={dropdownWidth ?? "target"}
    >
      <Combobox.Target withExpandedAttribute>
        <InputBase
          rightSection={showsClear ? clear : options ? <Combobox.Chevron /> : <Loader size={14} />}
          rightSectionPointerEvents={showsClear ? "all" : "none"}
          {...input}
          value={typed ?? (value ? kind.labelOf(value) : "")}
          onChange={(event) => {
            setTyped(event.currentTarget.value);
            combobox.openDropdown();
          }}
          onFocus={(event) => event.currentTarget.select()}
          onClick={() => combobox.openDropdown()}
          onBlur={close}
        />
      </Combobox.Target>
      <Combobox.Dropdown>
        <Combobox.Options mah={280} style={{ overflowY: "auto" }}>
          {matches.map(({ option, index }) => (
            <Combobox.Option key={index} value={String(index)}>
              {kind.renderOption?.(option) ?? kind.labelOf(option)}
            </Combobox.Option>
          ))}
          {matches.length === 0 && <Combobox.Empty>{translate("No Records Found.")}</Combobox.Empty>}
          {action && (
            <Combobox.Option value={ACTION} className={classes.action}>
              {action.label(typed?.trim() ?? "")}
            </Combobox.Option>
          )}
        </Combobox.Options>
      </Combobox.Dropdown>
    </Combobox>
  );
}
