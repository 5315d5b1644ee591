import { readText } from "./texts.ts";

/** The forms of India's tax and bank identifiers. */
export const GSTIN_PATTERN = /^(0[1-9]|1[0-9]|2[0-9]|3[0-8])[A-Z]{5}[0-9]{4}[A-Z][1-9A-Z]Z[0-9A-Z]$/;
export const PAN_PATTERN = /^[A-Z]{5}[0-9]{4}[A-Z]$/;
export const IFSC_PATTERN = /^[A-Za-z]{4}0[A-Z0-9a-z]{6}$/;
export const PHONE_PATTERN = /^[0-9]{10}$/;

/** Whether a GSTIN's last character follows from the other 14, as it seldom does after a slip of the hand. */
export function isGstinSound(gstin: string): boolean {
  const sum = [...gstin.slice(0, 14)].reduce((total, character, place) => {
    const product = Number.parseInt(character, 36) * (place % 2 === 0 ? 1 : 2);
    return total + Math.floor(product / 36) + (product % 36);
  }, 0);
  return gstin.slice(14) === ((36 - (sum % 36)) % 36).toString(36).toUpperCase();
}

/** A number's digits as they are stored: without the country's 91 or the leading 0 where ten digits remain. */
export function phoneDigits(text: string): string {
  const digits = readText(text).replace(/\D/g, "");
  return /^(?:91|0)(\d{10})$/.exec(digits)?.[1] ?? digits;
}

/** What a search looks for: a phone number as it is stored, however it was typed or pasted, or the text itself. */
export function searchedText(typed: string): string {
  const digits = phoneDigits(typed);
  return digits.length === 10 && /^[\d\s()+-]+$/.test(readText(typed)) ? digits : typed.trim();
}

/** Codes, names and headings match whatever their letter case, the blanks around them and the keyboard. */
export const matchKey = (text: string | null | undefined) =>
  readText(String(text ?? ""))
    .trim()
    .toLowerCase();
