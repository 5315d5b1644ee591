type Keystroke = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey">;

/** A key press as "F5" or "Ctrl+Shift+S". Letters and digits go by their place on the keyboard, so any script's layout serves. */
export function chordOf({ key, code, ctrlKey, metaKey, altKey, shiftKey }: Keystroke): string {
  const name = /^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? key;
  return [(ctrlKey || metaKey) && "Ctrl", altKey && "Alt", shiftKey && "Shift", name].filter(Boolean).join("+");
}
