/** What is left of a typed or pasted text in a field that takes digits alone. */
export function digitsOnly(text: string, maxLength?: number): string {
  return text.replace(/\D/g, "").slice(0, maxLength);
}
