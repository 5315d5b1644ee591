import type { ReactNode } from "react";
import { phoneDigits } from "#shared/values/identifiers.ts";
import { readText } from "#shared/values/texts.ts";
import { translate } from "#ui/i18n/index.ts";
import { refusing, shownError } from "./refusal.ts";

export interface TextProps {
  value?: string;
  error?: ReactNode;
  onChange(text: string): void;
}

/** What a field's text is read as, with the cursor left in its place: React puts it behind a text that it has to change. */
export function readField(field: HTMLInputElement, filter: (text: string) => string): string {
  const { value, selectionStart } = field;
  const text = filter(value);
  if (text !== value) {
    const place = text.length - filter(value.slice(selectionStart ?? value.length)).length;
    field.value = text;
    field.setSelectionRange(place, place);
  }
  return text;
}

// Each takes a text field's form properties, and answers them for the field.

const filtered = <Props extends TextProps>(props: Props, filter: (text: string) => string) => ({
  ...props,
  onChange: (event: { currentTarget: HTMLInputElement }) => props.onChange(readField(event.currentTarget, filter)),
});

export const digitsOnly = (text: string) => readText(text).replace(/\D/g, "");

/** For a code of digits. */
export const digitInput = <Props extends TextProps>(props: Props) => ({
  ...filtered(props, digitsOnly),
  inputMode: "numeric" as const,
});

/** For a phone number, with or without its prefix. The form's rule refuses one of another length than ten. */
export const phoneInput = <Props extends TextProps>(props: Props) => ({
  ...filtered(props, phoneDigits),
  inputMode: "numeric" as const,
});

/** For a code or an address that is often copied with blanks around it or between its groups. */
export const codeInput = <Props extends TextProps>(props: Props) =>
  filtered(props, (text) => readText(text).replace(/\s/g, ""));

/** Likewise for a code that has no small letters. */
export const capitalsInput = <Props extends TextProps>(props: Props) =>
  filtered(props, (text) => readText(text).replace(/\s/g, "").toUpperCase());

/** Refuses a longer text. Cutting it off, as the browser's own limit does, would store something else than was meant. */
export function limited<Props extends Pick<TextProps, "value" | "error">>(props: Props, mostCharacters: number) {
  const fault = String(props.value ?? "").length > mostCharacters ? translate("This is too long") : null;
  return { ...props, ...refusing(fault), error: shownError(props.error, fault, true) };
}
