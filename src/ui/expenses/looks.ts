/*
 * Decides how expenses look: the label and colour of a payment mode, the text of a date and time,
 * and the colour of a category. Category colours depend on the whole set of names, so
 * categoryColors takes that set first and returns the lookup for single names.
 */
import type { EXPENSE_PAYMENT_MODES } from "#shared/records/expenses.ts";
import { formatDate, type StoredDate } from "#shared/time/dates.ts";
import { matchKey } from "#shared/values/identifiers.ts";

type Mode = (typeof EXPENSE_PAYMENT_MODES)[number];

/**
 * One object serves as both the last entry of the list and the fallback of modeOf, so an unknown
 * mode looks exactly like "other".
 */
const otherMode = { value: "other", label: "Other", color: "#7B8490" } as const;

export const expenseModes: { value: Mode; label: string; color: string }[] = [
  { value: "cash", label: "Cash", color: "#20C47D" },
  { value: "upi", label: "Upi", color: "#8B3AD4" },
  { value: "card", label: "Card", color: "#3B75EB" },
  { value: "bank_transfer", label: "Bank Transfer", color: "#25847D" },
  otherMode,
];

export const modeOf = (mode: unknown) => expenseModes.find(({ value }) => value === mode) ?? otherMode;

export const formatExpenseDateTime = (time: StoredDate) => formatDate(time, "DD-MM-YYYY, h:mm A") || "—";

const CATEGORY_COLORS = [
  "#0F766E",
  "#BE185D",
  "#4338CA",
  "#B45309",
  "#6D28D9",
  "#0369A1",
  "#C2410C",
  "#15803D",
  "#A21CAF",
  "#475569",
  "#B91C1C",
  "#4D7C0F",
];

/**
 * In degrees. Steps of this angle round the hue circle keep landing in the gaps between earlier
 * ones, so neighbouring places get clearly different hues.
 */
const GOLDEN_ANGLE = 137.508;

/** Gives each of the names a colour of its own, by its place in the alphabet. */
export function categoryColors(names: readonly (string | null)[]): (name: string) => string {
  // Names are deduplicated again after matchKey, since different spellings can share a key; a
  // repeated key would shift every later colour. Adding a name can move the colours of those
  // sorted after it.
  const keys = [...new Set([...new Set(names)].map(matchKey))].filter(Boolean).sort();
  return (name) => {
    const place = keys.indexOf(matchKey(name));
    // Places 0 to 11 use the palette. From 12 on the hue is computed: 12 × 137.508 = 1650.096,
    // less 1440, gives 210.
    return CATEGORY_COLORS[place] ?? `hsl(${Math.round((place * GOLDEN_ANGLE) % 360)}, 80%, 32%)`;
  };
}
