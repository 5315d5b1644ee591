/*
 * Turns the raw edit log of a party into entries fit for display and says how their values are
 * worded. Entries without a readable time are dropped, the rest are sorted by minute, grouped by
 * minute and person, and each group is merged into one entry. The result has the same shape as the
 * input, with JSON texts for the old and new values, so the shared history table can read it.
 */
import { stateName } from "#shared/gst/states.ts";
import { formatDate } from "#shared/time/dates.ts";
import { parseRecord, type UnknownRecord } from "#shared/values/json.ts";
import { toFixed2, toNumber } from "#shared/values/money.ts";
import type { ChangeRules, EditHistoryEntry } from "#ui/core/kit/history/changes.ts";
import { translate } from "#ui/i18n/index.ts";

export const partyChangeRules: ChangeRules = {
  hidden: ["default_address_id", "is_donation"],
  texts: {
    // Both sides of a change pass through here, so "100" and "100.00" come out alike.
    opening_balance: (amount) => toFixed2(toNumber(amount)).toFixed(2),
    // A code without a state name is shown as it is stored, and a missing one as nothing.
    place_of_supply: (code) => stateName(toNumber(code)) || String(code ?? ""),
  },
};

/**
 * Makes 5 and "5" equal, and null the same as a missing column or blanks.
 */
const textOf = (value: unknown) => String(value ?? "").trim();

/** Several changes to one column read from its first value to its last, so that a second save hides no balance. */
function merged(first: EditHistoryEntry, entries: EditHistoryEntry[]): EditHistoryEntry {
  const before: UnknownRecord = {};
  const after: UnknownRecord = {};
  for (const entry of entries) {
    // If either side cannot be parsed, the loop runs over nothing and the entry is passed over.
    const old = parseRecord(entry.old_data);
    for (const [column, value] of Object.entries((old && parseRecord(entry.new_data)) ?? {})) {
      if (textOf(value) === textOf(old?.[column])) continue;
      // The first old value stays and the last new one wins, so the entries must come oldest
      // first. Saves of 100 to -50 and -50 to 0 leave 100 and 0. An empty text is not nullish, so
      // a column that began empty keeps that start.
      before[column] ??= textOf(old?.[column]);
      after[column] = textOf(value);
    }
  }
  return {
    ...first,
    created_by_name: first.created_by_name || translate("Unknown User"),
    old_data: JSON.stringify(before),
    new_data: JSON.stringify(after),
  };
}

/**
 * Year first and padded with zeros, so that comparing the texts compares the times.
 */
const minuteOf = (entry: EditHistoryEntry) => formatDate(entry.created_at, "YYYY-MM-DD HH:mm");

/** The edits that one person made in a minute as one, newest first. */
export function editsByMinute(entries: EditHistoryEntry[]): EditHistoryEntry[] {
  // An empty minute is falsy and filters its entry out. The sort is stable: entries of one minute
  // keep the order in which they came, which `merged` depends on.
  const dated = entries.filter(minuteOf).toSorted((a, b) => minuteOf(b).localeCompare(minuteOf(a)));
  const groups = Map.groupBy(dated, (entry) => `${minuteOf(entry)} ${entry.created_by_name}`);
  return [...groups.values()].flatMap((group) => (group[0] ? merged(group[0], group) : []));
}
