import {
  type ChangeEvent,
  type FocusEvent,
  type InputEvent,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { type FigureKind, readFigure } from "#shared/values/figures.ts";
import { translate } from "#ui/i18n/index.ts";
import { refusing, shownError } from "./refusal.ts";
import { selectFigure } from "./selectFigure.ts";

interface FigureRules extends FigureKind {
  /** 4 for a quantity, 2 for money and percentages, 0 for a whole number. */
  decimals?: 0 | 2 | 4;
  max?: number;
}

export interface FigureProps extends FigureRules {
  value?: number | string | null;
  /** Given each new figure as it is typed, and `""` for an emptied field. A refused text changes nothing. */
  onChange?(figure: number | ""): void;
  /** Goods that are scanned once more change the figure, but do not mend a refused text. */
  isRaisedByScans?: boolean;
  /** The figure on show follows from another field. Typed here, it counts even if it is the same. */
  isDerived?: boolean;
  onBlur?(event: FocusEvent<HTMLInputElement>): void;
  error?: ReactNode;
  disabled?: boolean;
}

interface Typed {
  text: string;
  /** What the field's owner has made of the text, once it is drawn. */
  made?: number | string;
  isLeft?: boolean;
}

function take(text: string, { decimals = 2, max = Number.POSITIVE_INFINITY, ...kind }: FigureRules) {
  const refuse = (fault: string) => ({ figure: "" as const, fault });
  const figure = readFigure(text, kind);
  if (figure === null) return { figure: "" as const, fault: null };
  if (Number.isNaN(figure) || figure > max) return refuse(translate("Please enter a valid no"));
  if (decimals === 0 && !Number.isInteger(figure)) return refuse(translate("Please enter a whole number"));
  return { figure: Number(figure.toFixed(decimals)), fault: null };
}

/**
 * Makes a text field one of a figure, and answers its properties. What is typed stays as it is until the field is left,
 * and longer if it is refused.
 */
export function useFigure<Props extends FigureProps>(props: Props) {
  const { decimals, max, isPercentage, allowsMinus, isRaisedByScans, isDerived, ...field } = props;
  const { value, onChange, onBlur, error, ...input } = field;
  const rules = { decimals, max, isPercentage, allowsMinus };
  const shown = value ?? "";
  const [held, setTyped] = useState<Typed | null>(null);
  // Nobody can correct a field that is disabled, as during a save. Its text comes back with the keyboard.
  const typed = props.disabled ? null : held;
  const { figure, fault } = take(typed?.text ?? "", rules);

  if (typed && typed.made === undefined) setTyped({ ...typed, made: shown });
  // A figure that is set meanwhile takes the place of the text.
  else if (typed && typed.made !== shown && !(fault && isRaisedByScans)) setTyped(null);

  /** The same figure again would count as a new entry, which undoes what belonged to the first. */
  function handOn(next: number | "", last = shown === "" ? "" : Number(shown)) {
    if (next !== last || (isDerived && !fault)) onChange?.(next);
  }

  // What was refused as an amount may be taken as a percentage.
  useEffect(() => {
    if (!typed?.isLeft || fault) return;
    setTyped(null);
    handOn(figure);
  });

  return {
    inputMode: "decimal" as const,
    autoComplete: "off",
    ...input,
    ...selectFigure,
    ...refusing(fault),
    value: typed?.text ?? shown,
    error: shownError(error, fault, typed?.isLeft),
    onChange({ currentTarget, nativeEvent }: ChangeEvent<HTMLInputElement>) {
      const text = currentTarget.value;
      const next = take(text, rules);
      const isTyped = nativeEvent instanceof InputEvent && nativeEvent.inputType.startsWith("insert");
      const isOlder = !isTyped && !next.fault && typed?.made === next.figure && next.figure !== shown;
      if (fault && (text ? isOlder : typed?.text.length === 1)) {
        // A stray letter that is taken back leaves the figure, marked as it was, also one that scans have raised meanwhile.
        flushSync(() => setTyped(null));
        currentTarget.select();
        return;
      }
      setTyped({ text });
      // What is on show may be less than was typed, as a discount is that exceeds its price.
      if (!next.fault) handOn(next.figure, typed && !fault ? figure : undefined);
    },
    onInput({ currentTarget }: InputEvent<HTMLInputElement>) {
      // React tells of no change where a digit takes the place of the same one.
      if (isDerived && !typed && currentTarget.value === String(shown)) onChange?.(Number(shown));
    },
    onKeyDownCapture(event: KeyboardEvent<HTMLInputElement>) {
      // Goods that were named here by mistake would give way to their quantity.
      if (!fault || !/\p{L}/u.test(typed?.text ?? "")) selectFigure.onKeyDownCapture(event);
      if (typed && fault && event.key === "Enter") setTyped({ ...typed, isLeft: true });
    },
    onBlur(event: FocusEvent<HTMLInputElement>) {
      // Whoever looks something up in another window goes on typing afterwards.
      if (document.activeElement !== event.currentTarget) setTyped(typed && fault ? { ...typed, isLeft: true } : null);
      onBlur?.(event);
    },
  };
}

const notations = {
  quantity: { decimals: 4, placeholder: "0", isRaisedByScans: true },
  count: { decimals: 0, placeholder: "0" },
  percent: { decimals: 2, placeholder: "%", isPercentage: true },
  money: { decimals: 2, placeholder: "0.00" },
  /** A supplier's price for one unit. */
  unitPrice: { decimals: 4, placeholder: "0.00" },
} as const;

export interface BillFigureProps extends Omit<FigureProps, "value" | "onChange"> {
  notation?: keyof typeof notations;
  value: number;
  onChange(figure: number): void;
}

/** Likewise for a figure on a bill, where an empty field is 0. */
export function useBillFigure<Props extends BillFigureProps>({ notation = "quantity", ...props }: Props) {
  const { value, onChange } = props;
  const { decimals } = notations[notation];
  const fixed = value.toFixed(decimals);
  const isMoney = notation === "money" || notation === "unitPrice";
  const figure = isMoney ? fixed.replace(/(?<=\.\d\d\d?)0+$/, "") : Number(fixed);
  return useFigure({
    "data-notation": notation,
    ...notations[notation],
    ...props,
    value: value ? figure : "",
    onChange: (typed) => onChange(Number(typed)),
  });
}
