/*
 * Turns the business's print settings into the labels of the copies to print.
 * `readPrintPreferences` makes plain booleans of the stored flags, and `copyLabelsFromPreferences`
 * picks the labels from `invoiceCopies`, whose order and keys the rest relies on.
 */
import type { BusinessSettings } from "#shared/records/settings.ts";
import { isFlagOn } from "#shared/values/flags.ts";

/** The copies of an invoice in the order they print: the setting that switches each on, its label and its switch. */
export const invoiceCopies = [
  {
    key: "print_original_copy",
    label: "ORIGINAL FOR RECIPIENT",
    title: "Original for Recipient",
    subtext: "Default invoice copy",
  },
  {
    key: "print_transporter_copy",
    label: "DUPLICATE FOR TRANSPORTER",
    title: "Duplicate for Transporter",
    subtext: "Used during goods transport",
  },
  {
    key: "print_supplier_copy",
    label: "TRIPLICATE FOR SUPPLIER",
    title: "Triplicate for Supplier",
    subtext: "For supplier/internal records",
  },
] as const;

/**
 * Takes the first entry, so the original must stay at the head of `invoiceCopies`.
 */
export const originalOnly: string[] = [invoiceCopies[0].label];

export type PrintPreferences = Record<"print_preferences_enable" | (typeof invoiceCopies)[number]["key"], boolean>;

/**
 * A setting that was never stored counts as on for the original copy.
 */
export function readPrintPreferences(settings: BusinessSettings): PrintPreferences {
  return {
    print_preferences_enable: isFlagOn(settings.print_preferences_enable),
    print_original_copy: settings.print_original_copy === undefined || isFlagOn(settings.print_original_copy),
    print_transporter_copy: isFlagOn(settings.print_transporter_copy),
    print_supplier_copy: isFlagOn(settings.print_supplier_copy),
  };
}

export function copyLabelsFromPreferences(preferences: PrintPreferences): string[] {
  if (!preferences.print_preferences_enable) return originalOnly;
  // With only the transporter and supplier switches on, this gives the duplicate and then the
  // triplicate label; with none on, an empty list.
  return invoiceCopies.filter(({ key }) => preferences[key]).map(({ label }) => label);
}
