import { randomBytes } from "node:crypto";
import { z } from "zod";
import { isOpenLead } from "#shared/records/leads.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { visitorOf } from "../frame/addresses.ts";
import type { Area } from "../frame/area.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import { selectRecords } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { phoneField } from "../frame/fields.ts";
import { notFound, Refusal } from "../frame/refusal.ts";
import { asOwner, businessRoute, openRoute } from "../frame/route.ts";
import { announceLeadAgain } from "../notifications/notices.ts";
import { leadFormUrl } from "../settings/leadFormUrl.ts";
import { leadFormPage, thanksPage } from "./page.ts";

/** The ids of records made here lie above the sample data's and far below those that terminals make. */
const FIRST_ID = 300_000_000_000;
const ENTRIES_PER_HOUR = 30;
/** A tablet at the desk, or a phone company's customers, share an address. */
const ENTRIES_PER_VISITOR = 20;

const lead = z.object({
  name: z.string().trim().min(1).max(100),
  mobile: phoneField,
  notes: z.string().trim().max(1000).default(""),
});

function businessOf(accounts: Database, slug: string | undefined) {
  const business = accounts.get<{ id: number; business_name: string }>(
    "SELECT id, business_name FROM lead_forms JOIN tenants ON id = tenant_id WHERE slug = ?",
    slug,
  );
  if (!business) throw notFound("Form");
  return business;
}

const HOUR_MS = 60 * 60_000;

/** Ids follow the clock, so that a server put back from a backup does not hand one out twice. */
const idAt = (time: number) => FIRST_ID + Math.floor(time / 100);
const idsOfPastHour = () => [idAt(Date.now() - HOUR_MS), idAt(Date.now() + 60_000)] as const;

/** Refuses once the form, or this visitor, has brought its share of entries for the past hour. */
function nextId(db: Database, visitor: string): number {
  const [first, last] = idsOfPastHour();
  const recent = db.one<{ count: number; own: number; last: number | null }>(
    `SELECT count(*) AS count, total(visitor = ?) AS own, max(id) AS last FROM records LEFT JOIN lead_visitors USING (id)
     WHERE type IN ('enquiry', 'enquiry_notes') AND id BETWEEN ? AND ?`,
    visitor,
    first,
    last,
  );
  if (recent.count >= ENTRIES_PER_HOUR || recent.own >= ENTRIES_PER_VISITOR) {
    throw new Refusal(429, "lead.throttled", "Too many enquiries have come in. Please try again later.");
  }
  const id = Math.max(idAt(Date.now()), (recent.last ?? 0) + 1);
  db.run("DELETE FROM lead_visitors WHERE id < ?", first);
  db.run("INSERT OR REPLACE INTO lead_visitors (id, visitor) VALUES (?, ?)", id, visitor);
  return id;
}

/** A visitor whose lead is still open adds a note to it. What is sent twice, as its answer was lost, counts once. */
function takeEntry(books: Books, { name, mobile, notes }: z.output<typeof lead>, visitor: string): void {
  const { db, user } = books;
  const stamps = { created_by: user.id, created_at: nowTimestamp(), updated_at: nowTimestamp() };
  const [open] = selectRecords(db, "type = 'enquiry' AND state = 'live' AND trim(data ->> 'mobile') = ?", mobile)
    .map(({ data }) => data)
    .filter(({ lead_status }) => isOpenLead(lead_status));
  if (!open) {
    books.save("enquiry", { name, mobile, notes, ...stamps, id: nextId(db, visitor), status: 1, lead_status: "new" });
    return;
  }
  const text = [name !== open.name && name, notes].filter(Boolean).join(": ") || name;
  const isRepeated = db.get(
    `SELECT 1 FROM records WHERE id BETWEEN ? AND ? AND (
       type = 'enquiry' AND id = ? AND data ->> 'name' = ? AND data ->> 'notes' = ?
       OR type = 'enquiry_notes' AND data ->> 'enquiry_id' = ? AND data ->> 'notes' = ?)`,
    ...idsOfPastHour(),
    open.id,
    name,
    notes,
    open.id,
    text,
  );
  if (isRepeated) return;
  books.save("enquiry_notes", { enquiry_id: open.id, notes: text, ...stamps, id: nextId(db, visitor) });
  announceLeadAgain(books, open);
}

const linkReadyMessage = "Enquiry URL generated successfully";

export const leadFormArea: Area = {
  name: "leadForm",
  accountMigrations: [
    "CREATE TABLE lead_forms (tenant_id INTEGER PRIMARY KEY REFERENCES tenants ON DELETE CASCADE, slug TEXT NOT NULL UNIQUE)",
  ],
  migrations: ["CREATE TABLE lead_visitors (id INTEGER PRIMARY KEY, visitor TEXT NOT NULL)"],
  routes: [
    // The address is handed to the public, so it is a random slug and holds nothing of the token that the body carries.
    businessRoute("POST subscription-enquiry/enquiry-url", { needs: "setting" }, (call) => {
      call.accounts.run(
        "INSERT OR IGNORE INTO lead_forms (tenant_id, slug) VALUES (?, ?)",
        call.member.tenantId,
        randomBytes(12).toString("base64url"),
      );
      return { message: linkReadyMessage, enquiry_form_url: leadFormUrl(call) };
    }),

    openRoute("GET lead-form/:slug", {}, ({ accounts, request }) =>
      leadFormPage(businessOf(accounts, request.param("slug")).business_name),
    ),

    openRoute("POST lead-form/:slug", { body: lead, fromOwnPage: true }, (visit) => {
      const business = businessOf(visit.accounts, visit.request.param("slug"));
      const call = asOwner(visit, business.id);
      call.db.transaction(() => changeBooks(call, (books) => takeEntry(books, visit.body, visitorOf(visit.request))));
      return thanksPage(business.business_name);
    }),
  ],
};
