import type { Flavor } from "#shared/editions.ts";
import { addDays, localDay, today, toLocalTime } from "#shared/time/dates.ts";
import { sumMoney, toNumber } from "#shared/values/money.ts";
import type { Area } from "../frame/area.ts";
import { type RecordType, selectRecords } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { type Notice, sendNotice } from "../frame/notices.ts";
import { readSetting } from "../settings/settings.ts";
import { isOpenLead, isWanted } from "./notices.ts";

/**
 * The real records whose date column falls on a day. Only those written since `since` are looked at. After an import these
 * can be all, so only what lies within a time zone of the day is read.
 */
function recordsOfDay(db: Database, type: RecordType, column: string, day: string, since = 0): Row[] {
  const written = "type = ? AND state = 'live' AND stamp >= ? AND NOT is_sample";
  const near = [addDays(day, -1), addDays(day, 2)];
  return selectRecords(db, `${written} AND data ->> ? BETWEEN ? AND ?`, type, since, column, ...near)
    .map(({ data }) => data)
    .filter((data) => localDay(String(data[column])) === day);
}

function total(records: Row[], column: string): number {
  return sumMoney(records.map((record) => toNumber(record[column])));
}

function salesSummary(db: Database, flavor: Flavor): Notice[] {
  const date = addDays(today(), -1);
  const ofYesterday = (type: RecordType, column: string) =>
    recordsOfDay(db, type, column, date, toLocalTime(date)?.valueOf());
  const figures = {
    total: total(
      ofYesterday("voucher", "voucher_date").filter(({ type }) => type === "sales_invoice"),
      "grand_total",
    ),
    payments: total(
      ofYesterday("payment", "payment_date").filter(({ type }) => type === "payment_in"),
      "amount",
    ),
    membership: total(ofYesterday("subscription", "created_at"), "grand_total"),
    lead: ofYesterday("enquiry", "created_at").length,
  };
  if (!Object.values(figures).some(Boolean)) return [];
  const details = { ...figures, date, flavor, currency: readSetting(db, "currency") };
  return [{ type: "sales.summary", title: "Yesterday's Summary", message: "", details }];
}

function leadReminder(db: Database): Notice[] {
  if (!isWanted(db, "is_leads_notify")) return [];
  const due = recordsOfDay(db, "enquiry", "followup_date", today()).filter(isOpenLead);
  if (due.length === 0) return [];
  const message = `You have ${due.length} ${due.length === 1 ? "lead" : "leads"} to follow up today.`;
  return [{ type: "lead.reminder", title: "Lead reminder", message }];
}

/** Once a day, as soon as an owner is there to hear it: yesterday's figures and today's follow-ups. */
export const notificationsArea: Area = {
  name: "notifications",
  accountMigrations: ["ALTER TABLE tenants ADD COLUMN briefed_on TEXT NOT NULL DEFAULT ''"],
  routes: [],
  everyMinute({ storage, hub }) {
    const waiting = storage.accounts.all<{ id: number; user_id: number; flavor: Flavor }>(
      `SELECT id, user_id, flavor FROM tenants JOIN memberships ON tenant_id = id
       WHERE role = 'owner' AND briefed_on <> ?`,
      today(),
    );
    for (const { id, user_id, flavor } of waiting) {
      if (!hub.isListening(id, user_id)) continue;
      storage.accounts.run("UPDATE tenants SET briefed_on = ? WHERE id = ?", today(), id);
      const db = storage.business(id);
      for (const notice of [...salesSummary(db, flavor), ...leadReminder(db)]) sendNotice(hub, id, user_id, notice);
    }
  },
};
