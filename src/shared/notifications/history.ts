import type { HistoryType, NotificationAccount } from "./notification.ts";

export interface NotificationHistoryEntry {
  id: string;
  tenant_id: string;
  user_id: string;
  type: HistoryType;
  title: string;
  message: string;
  /** The record that it is about; for a daily summary, its date. */
  resource_id: string | null;
  created_at: string;
  received_at: string;
  read_at: string | null;
  dismissed_at: string | null;
}

/** An account's position in the change feed of one run of the back end. */
export interface NotificationHistoryCursor extends NotificationAccount {
  session_id: string;
  revision: number;
}

export interface NotificationChanges {
  /** The entries are the whole list. Otherwise they are those that changed, dismissed ones included. */
  reset: boolean;
  entries: NotificationHistoryEntry[];
  cursor: NotificationHistoryCursor;
}

export function newestFirst(entries: readonly NotificationHistoryEntry[]): NotificationHistoryEntry[] {
  return entries.toSorted((a, b) => Date.parse(b.created_at) - Date.parse(a.created_at));
}

export function mergeNotificationChanges(
  held: NotificationHistoryEntry[],
  { reset, entries }: NotificationChanges,
): NotificationHistoryEntry[] {
  if (!reset && entries.length === 0) return held;
  const latest = new Map([...(reset ? [] : held), ...entries].map((entry) => [entry.id, entry]));
  return newestFirst([...latest.values()].filter((entry) => !entry.dismissed_at));
}
