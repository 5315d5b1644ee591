/** What is left of a typed or pasted text in a field that takes digits alone. */
export function digitsOnly(text: string, maxLength?: number): string {
  return text.replace(/\D/g, "").slice(0, maxLength);
}

/** A text field's form properties, made to take digits alone. */
export function digitInput<Props extends { onChange(text: string): void }>(props: Props, maxLength?: number) {
  return {
    ...props,
    inputMode: "numeric" as const,
    onChange: (event: { currentTarget: HTMLInputElement }) =>
      props.onChange(digitsOnly(event.currentTarget.value, maxLength)),
  };
}
