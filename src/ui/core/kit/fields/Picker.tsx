import { CloseButton, Combobox, InputBase, type InputBaseProps, Loader, useCombobox } from "@mantine/core";
import { useId } from "@mantine/hooks";
import {
  type ComponentProps,
  type FocusEvent,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useMemo,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { translate } from "#ui/i18n/index.ts";
import { chordOf } from "../page/chords.ts";
import { clearButton } from "./clearButton.ts";
import { isInForm, leadOn } from "./leadOn.ts";
import {
  findMatches,
  type Match,
  type Searchable,
  searchKey,
  type Taken,
  takeFirst,
  toSearchable,
} from "./matching.ts";
import { openAtEnter } from "./openAtEnter.ts";
import classes from "./Picker.module.css";
import { refusing, shownError, wasRefused } from "./refusal.ts";
import { selectFigure, selectWhole } from "./selectFigure.ts";

const MOST_SHOWN = 40;
const ACTION = "action";

/** How a kind of record appears in a picker. Define it once, at module level. */
export interface PickerKind<Option> {
  labelOf(option: Option): string;
  /** What an option is found by, if not by its label alone: its name, and then its code, phone number and the like. */
  keywordsOf?(option: Option): (string | number | null | undefined)[];
  /** Reads what was typed, for the search as well as for `action`: a phone number in any of its forms. */
  readTyped?(typed: string): string;
  /** What Enter alone takes, if not the first match. */
  take?(matches: readonly Match<Searchable>[], typed: string): Taken;
  /** Two people may have one name. Neither Enter nor Tab takes one of them for the other. */
  isPerson?: boolean;
  renderOption?(option: Option): ReactNode;
  /** What the list says when nothing matches. */
  empty?: string;
}

type InputProps = InputBaseProps &
  Pick<ComponentProps<"input">, "ref" | "placeholder" | "autoFocus" | "id" | "aria-label" | "onKeyDown">;

interface PickerProps<Option> extends InputProps {
  kind: PickerKind<Option>;
  options: readonly Option[] | undefined;
  /** Keep it null for a picker that adds lines: the field then empties after each choice. */
  value: Option | null | undefined;
  /** `isTab` tells of an option that Tab took. */
  onChange(option: Option | null, isTab?: boolean): void;
  clearable?: boolean;
  /** A last entry of the list, such as "+ Create Party"; it is told what was typed. An empty label hides it. */
  action?: { label(typed: string): ReactNode; run(typed: string): void };
  dropdownWidth?: number;
  /** For an owner who keeps the text that the field was left with. Another one, or "" for none, goes to `onLeave`. */
  left?: string | undefined;
  onLeave?(text: string): void;
  /** Where Enter leads from a name that several people have, if not to the form's next field. */
  moveOn?(): void;
  /** It only narrows a list. A text that was not picked then goes when the field is left, in place of being refused. */
  isFilter?: boolean;
}

interface Typed {
  text: string;
  /** What was on show when the field was left with a text that it refuses. */
  leftOver?: string;
  /** Escape was pressed where nothing had been chosen. The text then goes when the field is left. */
  isGivenUp?: boolean;
}

type Entry<Option> = Searchable & { option: Option; index: number };

const searchIndexes = new WeakMap<object, { kind: object; entries: Entry<unknown>[] }>();

/** Made when a list is first searched, and shared by all pickers over it: a bill has one in every row. */
function entriesOf<Option>(options: readonly Option[], kind: PickerKind<Option>): Entry<Option>[] {
  const held = searchIndexes.get(options);
  if (held?.kind === kind) return held.entries as Entry<Option>[];
  const entries = options.map((option, index) => {
    const [name, ...codes] = kind.keywordsOf?.(option) ?? [kind.labelOf(option)];
    return { option, index, ...toSearchable(name, ...codes) };
  });
  searchIndexes.set(options, { kind, entries });
  return entries;
}

/**
 * Picks one of very many records by typing. Only the best matches are drawn, so its speed does not depend on the list.
 * A text that was not picked stays and is refused; Escape brings back what was chosen.
 */
export function Picker<Option>(props: PickerProps<Option>) {
  const {
    kind,
    options,
    value,
    onChange,
    clearable,
    action,
    dropdownWidth,
    left,
    onLeave,
    moveOn,
    isFilter,
    ...input
  } = props;
  const shownLabel = value ? kind.labelOf(value) : "";
  const [held, setTyped] = useState<Typed | null>(null);
  // Nobody can correct a field that is disabled.
  const typed = input.disabled ? null : held;
  const id = useId(input.id);
  const combobox = useCombobox({
    onDropdownClose(source) {
      combobox.resetSelectedOption();
      if (source !== "keyboard") return;
      setTyped(typed && !value ? { ...typed, isGivenUp: true } : null);
      if (value && left !== undefined) onLeave?.("");
    },
  });
  const entered = typed?.text ?? left;
  const text = entered ?? shownLabel;
  const isLeft = typed ? typed.leftOver !== undefined : left !== undefined;
  const isRefused =
    (text.trim() || shownLabel) && searchKey(text) !== searchKey(shownLabel) && !isFilter && !typed?.isGivenUp;
  const fault = isRefused ? translate("Please choose from the list") : null;
  // What is chosen elsewhere meanwhile takes the place of the text.
  if (typed?.leftOver !== undefined && typed.leftOver !== shownLabel) setTyped(null);

  const wanted = kind.readTyped?.(entered ?? "") ?? entered?.trim() ?? "";
  const isOpen = combobox.dropdownOpened;
  const matches = useMemo(
    () => (isOpen && options ? findMatches(entriesOf(options, kind), wanted, MOST_SHOWN, Boolean(kind.take)) : []),
    [options, kind, wanted, isOpen],
  );
  // While the list loads, Enter must not take a known record for a new one.
  const actionLabel = options && action?.label(wanted);
  const take = kind.take ?? (() => takeFirst(matches, wanted, kind.isPerson));
  const taken = wanted ? take(matches, wanted) : "first";

  // Enter and Tab take what is marked: the best match of what was typed, or what the arrow keys have marked since. A text that
  // was refused or erased marks nothing, but for a filter's, whose first option is all of them.
  const { selectOption, selectFirstOption, resetSelectedOption } = combobox;
  const shown = isOpen && options && matches.map(({ entry: { name, codes } }) => [name.text, ...codes]).join("\n");
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first option is another one whenever the matches change
  useEffect(() => {
    if (!typed || isLeft || taken === "nothing" || !(isFilter || typed.text.trim())) resetSelectedOption();
    else if (taken === "first") selectFirstOption();
    else if (actionLabel) selectOption(matches.length);
    else resetSelectedOption();
  }, [typed, shown, selectFirstOption]);

  // A name that is typed after a wrong one was taken replaces it.
  const hasTyped = typed !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each name that is taken is marked
  useEffect(() => {
    const field = document.activeElement;
    if (!hasTyped && field instanceof HTMLInputElement && field.id === id) selectWhole(field);
  }, [hasTyped, shownLabel, id]);

  function close() {
    setTyped(null);
    combobox.closeDropdown();
  }

  function leave({ currentTarget }: FocusEvent<HTMLInputElement>) {
    // Whoever looks something up in another window goes on typing afterwards.
    if (document.activeElement === currentTarget) return;
    if (fault && text.trim()) {
      setTyped(onLeave ? null : { text, leftOver: shownLabel });
      onLeave?.(text);
      return combobox.closeDropdown();
    }
    close();
    if (left !== undefined) onLeave?.("");
    if (clearable && value && typed?.text === "") onChange(null);
  }

  function submit(chosen: string) {
    // The choice may move the keyboard on, and the field must not be left with the text that it was found by.
    flushSync(close);
    if (chosen === ACTION) action?.run(wanted);
    else onChange(options?.[Number(chosen)] ?? null);
  }

  function answerKey(event: KeyboardEvent<HTMLInputElement>) {
    input.onKeyDown?.(event);
    // Elsewhere than in a form, the list answers Enter by itself. What would be new is left to it.
    const place = combobox.getSelectedOptionIndex();
    const marked = matches[place]?.entry;
    const field = event.currentTarget;
    const chord = chordOf(event);
    if (!isOpen && openAtEnter(event)) return;
    if (chord === "Enter" && place === -1 && kind.isPerson && taken === "nothing") {
      event.preventDefault();
      // Whoever does not look types the goods next. Once a save has refused the name, its list stays for the choice.
      const leadsOn = matches.length > 0 && !wasRefused(field);
      if (leadsOn && moveOn) moveOn();
      else if (!leadsOn || !leadOn(field)) field.setSelectionRange(text.length, text.length);
    }
    if (chord === "Enter" && place !== -1 && isInForm(field)) {
      event.preventDefault();
      flushSync(() => combobox.clickSelectedOption());
      // What is still missing may be on another tab, to which a save leads.
      if (!leadOn(field) && marked) field.form?.requestSubmit();
      return;
    }
    if (chord !== "Tab" || !typed?.text.trim() || !marked) return;
    flushSync(close);
    flushSync(() => onChange(marked.option, true));
    // The choice may have moved the keyboard on already, or closed the field.
    if (document.activeElement !== field) event.preventDefault();
  }

  const emptyText = options ? (kind.empty ?? "No Records Found.") : "Loading...";
  const showsClear = clearable && value && !input.disabled;
  const clear = <CloseButton size="sm" {...clearButton()} onClick={() => onChange(null)} />;
  return (
    <Combobox
      store={combobox}
      onOptionSubmit={submit}
      shadow="md"
      keepMounted={false}
      classNames={{ option: classes.option }}
      position="bottom-start"
      width={dropdownWidth ?? "target"}
    >
      <Combobox.Target withExpandedAttribute>
        <InputBase
          rightSection={showsClear ? clear : options ? <Combobox.Chevron /> : <Loader size={14} />}
          rightSectionPointerEvents={showsClear ? "all" : "none"}
          {...selectFigure}
          {...input}
          {...(fault && refusing(fault))}
          error={shownError(input.error, fault, isLeft)}
          id={id}
          value={text}
          onChange={(event) => {
            setTyped({ text: event.currentTarget.value });
            combobox.openDropdown();
          }}
          onKeyDown={answerKey}
          onFocus={() => fault && combobox.openDropdown()}
          onClick={() => combobox.openDropdown()}
          onBlur={leave}
        />
      </Combobox.Target>
      <Combobox.Dropdown>
        <Combobox.Options
          mah={280}
          style={{ overflowY: "auto" }}
          aria-label={input["aria-label"]}
          labelledBy={input.label ? `${id}-label` : undefined}
        >
          {matches.map(({ entry: { option, index } }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the mark of the chosen row stays with its place
            <Combobox.Option key={place} value={String(index)}>
              {kind.renderOption?.(option) ?? kind.labelOf(option)}
            </Combobox.Option>
          ))}
          {matches.length === 0 && <Combobox.Empty>{translate(emptyText)}</Combobox.Empty>}
          {actionLabel && (
            <Combobox.Option value={ACTION} className={classes.action}>
              {actionLabel}
            </Combobox.Option>
          )}
        </Combobox.Options>
      </Combobox.Dropdown>
    </Combobox>
  );
}
