import { TextInput, type TextInputProps } from "@mantine/core";
import { translate } from "#ui/i18n/index.ts";
import { selectCurrency } from "../../settings/selectors.ts";
import { useAppSelector } from "../../store/hooks.ts";
import { type BillFigureProps, type FigureProps, useBillFigure, useFigure } from "./useFigure.ts";

type Input = Omit<TextInputProps, "value" | "onChange" | "onBlur">;

/** Whoever clicks the sign of money or percent that stands in a field means the field. */
const signs = { leftSectionPointerEvents: "none", rightSectionPointerEvents: "none" } as const;

/** A figure in a form. Its value is a number, or "" while the field is empty. A refused text changes nothing. */
export function FigureInput(props: Input & FigureProps) {
  return <TextInput {...signs} {...useFigure(props)} />;
}

export function MoneyInput(props: Input & FigureProps) {
  const currency = useAppSelector(selectCurrency);
  return <FigureInput leftSection={currency} placeholder="0" {...props} />;
}

const rightAligned = { input: { textAlign: "right" } } as const;

type BillInput = Input &
  BillFigureProps & {
    /** Why the figure will not be saved, although it is one. */
    refusal?: string;
  };

/** A figure on a bill. There is no room for a refusal below it, which is told by its mark. */
export function BillFigureInput({ refusal, ...props }: BillInput) {
  const field = useBillFigure(props);
  const fault = field["data-refused"] ?? (refusal && translate(refusal));
  return (
    <TextInput
      {...signs}
      styles={rightAligned}
      title={fault}
      {...field}
      data-refused={fault}
      error={props.error || Boolean(field.error || refusal)}
    />
  );
}
