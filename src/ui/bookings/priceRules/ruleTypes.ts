/*
 * Holds the kinds of price rule with their labels, the text on which rule wins, and the lookup
 * from a kind to its translated label.
 */
import type { RuleType } from "#shared/records/bookings.ts";
import { translate } from "#ui/i18n/index.ts";

/**
 * The constant assertion keeps each value as a literal type. The order here is not the order of
 * priority described below.
 */
export const ruleTypes = [
  { value: "weekdays", label: "Weekdays" },
  { value: "weekends", label: "Weekends" },
  { value: "holidays", label: "Holidays" },
  { value: "custom_days", label: "Custom Days" },
] as const;

export const priorityMessage =
  "Price is chosen by priority: Holiday rules first, then custom days, then weekends/weekdays. For the same kind of day, slot rules override block rules. Default price is used if nothing matches.";

/** Without a rule, the block's own price applies. */
export function dayTypeLabel(type: RuleType | null): string {
  // A type that is not in the list finds nothing either, and gets the same label as null.
  const found = ruleTypes.find(({ value }) => value === type);
  return found ? translate(found.label) : translate("Block Base");
}
