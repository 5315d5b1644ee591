import type { Flavor } from "#shared/editions.ts";
import { isOpenLead } from "#shared/records/leads.ts";
import { addDays, localDay, today, toLocalTime } from "#shared/time/dates.ts";
import { sumMoney, toNumber } from "#shared/values/money.ts";
import type { Area } from "../frame/area.ts";
import { type RecordType, selectRecords } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { type Notice, sendNotice } from "../frame/notices.ts";
import { readSetting } from "../settings/settings.ts";

type Days = readonly [first: string, last: string];

/**
 * The real records whose date column falls on one of these days. Only those written since `since` are looked at. After an
 * import these can be all, so only what lies within a time zone of the days is read.
 */
function recordsOf(db: Database, type: RecordType, column: string, [first, last]: Days, since = 0): Row[] {
  const written = "type = ? AND state = 'live' AND stamp >= ? AND NOT is_sample";
  const near = [addDays(first, -1), addDays(last, 2)];
  return selectRecords(db, `${written} AND data ->> ? BETWEEN ? AND ?`, type, since, column, ...near)
    .map(({ data }) => data)
    .filter((data) => {
      const day = localDay(String(data[column]));
      return first <= day && day <= last;
    });
}

function total(records: Row[], column: string): number {
  return sumMoney(records.map((record) => toNumber(record[column])));
}

function salesSummary(db: Database, flavor: Flavor): Notice[] {
  const date = addDays(today(), -1);
  const ofYesterday = (type: RecordType, column: string) =>
    recordsOf(db, type, column, [date, date], toLocalTime(date)?.valueOf());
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

/** Names also what fell due since the last reminder, while no owner was there. Who gives a date wants it: no setting is asked. */
function leadReminder(db: Database, remindedOn: string): Notice[] {
  const first = remindedOn && remindedOn < today() ? addDays(remindedOn, 1) : today();
  const leads = recordsOf(db, "enquiry", "followup_date", [first, today()]);
  const due = leads.filter(({ lead_status }) => isOpenLead(lead_status));
  if (due.length === 0) return [];
  const message = `You have ${due.length} ${due.length === 1 ? "lead" : "leads"} to follow up today.`;
  return [{ type: "lead.reminder", title: "Lead reminder", message }];
}

/** Once a day, as soon as an owner is there to hear it: yesterday's figures and the follow-ups that have come due. */
export const notificationsArea: Area = {
  name: "notifications",
  accountMigrations: ["ALTER TABLE tenants ADD COLUMN briefed_on TEXT NOT NULL DEFAULT ''"],
  routes: [],
  everyMinute({ storage, hub }) {
    const waiting = storage.accounts.all<{ id: number; user_id: number; flavor: Flavor; briefed_on: string }>(
      `SELECT id, user_id, flavor, briefed_on FROM tenants JOIN memberships ON tenant_id = id
       WHERE role = 'owner' AND briefed_on <> ?`,
      today(),
    );
    for (const { id, user_id, flavor, briefed_on } of waiting) {
      if (!hub.isListening(id, user_id)) continue;
      storage.accounts.run("UPDATE tenants SET briefed_on = ? WHERE id = ?", today(), id);
      const db = storage.business(id);
      const notices = [...salesSummary(db, flavor), ...leadReminder(db, briefed_on)];
      for (const notice of notices) sendNotice(hub, id, user_id, notice);
    }
  },
};
