type Keystroke = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey">;

/** A key press as "F5" or "Ctrl+Shift+S". A letter goes by its place on the keyboard, so any script's layout serves. */
export function chordOf({ key, code, ctrlKey, metaKey, altKey, shiftKey }: Keystroke): string {
  const name = code.startsWith("Key") ? code.slice(3) : key;
  return [(ctrlKey || metaKey) && "Ctrl", altKey && "Alt", shiftKey && "Shift", name].filter(Boolean).join("+");
}
