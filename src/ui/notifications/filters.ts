/*
 * Narrows the notification history by tab, type and date, and splits a list into day groups. The
 * option tables hold both the labels and the rules, and filterEntries looks up the chosen rule by
 * its value. Both main functions take today as a parameter, so they read no clock themselves.
 */
import { isVoucherType } from "#shared/documents/voucherTypes.ts";
import type { NotificationHistoryEntry } from "#shared/notifications/history.ts";
import type { HistoryType } from "#shared/notifications/notification.ts";
import { addDays, daysBetween, localDay } from "#shared/time/dates.ts";

export interface Filters {
  /** "all", or the one type that is shown. */
  tab: string;
  typeFilter: string;
  dateFilter: string;
  /**
   * Read only when dateFilter is "custom". Null leaves that side of the range open.
   */
  from: string | null;
  to: string | null;
  newestFirst: boolean;
}

export const noFilters: Filters = {
  tab: "all",
  typeFilter: "all",
  dateFilter: "all",
  from: null,
  to: null,
  newestFirst: true,
};

export const tabs = [
  { value: "all", label: "All" },
  { value: "leave.approved", label: "Approved" },
  { value: "leave.rejected", label: "Rejected" },
];

/**
 * An option without passes lets every type through, as does a typeFilter value that isn't in this
 * list.
 */
export const notificationTypeFilters: { value: string; label: string; passes?(type: HistoryType): boolean }[] = [
  { value: "all", label: "All types" },
  {
    value: "new",
    label: "newRecords",
    passes: (type) => type === "lead" || type === "membership" || isVoucherType(type),
  },
  { value: "followups", label: "Follow-ups", passes: (type) => type === "check_leads" },
  { value: "leave", label: "Leave", passes: (type) => type.startsWith("leave") },
  { value: "stock", label: "Low stock", passes: (type) => type === "low_stock" },
  { value: "summary", label: "Summary", passes: (type) => type === "sales_summary" },
];

type DayRange = [from: string | null, to: string | null];

/**
 * Both ends of a range are included. On 2026-03-10 "week" starts at 2026-03-04, which makes seven
 * days with today.
 */
export const dateFilters: { value: string; label: string; days?(today: string, filters: Filters): DayRange }[] = [
  { value: "all", label: "All dates" },
  { value: "today", label: "Today", days: (today) => [today, null] },
  { value: "yesterday", label: "Yesterday", days: (today) => [addDays(today, -1), addDays(today, -1)] },
  { value: "week", label: "Last 7 days", days: (today) => [addDays(today, -6), null] },
  { value: "custom", label: "Choose dates", days: (_, { from, to }) => [from, to] },
];

type Entries = readonly NotificationHistoryEntry[];

export const entriesOfTab = (entries: Entries, tab: string) =>
  entries.filter(({ type }) => tab === "all" || type === tab);

/** `entries` come newest first. */
export function filterEntries(entries: Entries, filters: Filters, today: string): Entries {
  const passes = notificationTypeFilters.find(({ value }) => value === filters.typeFilter)?.passes;
  // An option without days, or an unknown value, gives an empty array, so both ends stay undefined
  // and no date is refused.
  const [from, to] = dateFilters.find(({ value }) => value === filters.dateFilter)?.days?.(today, filters) ?? [];
  // The days are compared as text, which matches calendar order because they are written year
  // first with padded months and days.
  const shown = entriesOfTab(entries, filters.tab).filter(
    ({ type, created_at }) =>
      (passes?.(type) ?? true) && (!from || localDay(created_at) >= from) && (!to || localDay(created_at) <= to),
  );
  // Reversing in place is harmless to the caller, since filter has already made a new array.
  return filters.newestFirst ? shown : shown.reverse();
}

/** The groups come in the order of their first entries. */
export function groupByDay(entries: Entries, today: string) {
  // The age in days is held between 0 and 2: an entry dated after today counts as 0, and one from
  // six days ago as 2.
  const groups = Map.groupBy(entries, ({ created_at }) => Math.min(Math.max(daysBetween(created_at, today), 0), 2));
  // A Map keeps the order in which its keys were first added. Age 2 has no title in the array and
  // falls back to "Earlier", where the entries can be of different days and so need their dates.
  return [...groups].map(([age, members]) => ({
    title: ["Today", "Yesterday"][age] ?? "Earlier",
    showsDate: age === 2,
    entries: members,
  }));
}
