import { randomBytes } from "node:crypto";
import { z } from "zod";
import { nowTimestamp } from "#shared/dates.ts";
import type { Area } from "../frame/area.ts";
import { changeBooks } from "../frame/books/books.ts";
import type { Database } from "../frame/database.ts";
import { phoneField } from "../frame/fields.ts";
import { notFound, Refusal } from "../frame/refusal.ts";
import { asOwner, businessRoute, openRoute } from "../frame/route.ts";
import { leadFormUrl } from "../settings/leadFormUrl.ts";
import { leadFormPage, thanksPage } from "./page.ts";

/** The ids of leads made here lie above the sample data's and far below those that terminals make. */
const FIRST_ID = 300_000_000_000;
const LEADS_PER_HOUR = 30;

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

/** Ids follow the clock, so that a server put back from a backup does not hand one out twice. */
const idAt = (time: number) => FIRST_ID + Math.floor(time / 100);

/**
 * The id for a new lead, or null for one that came in within the past hour and is sent again, as its answer was lost.
 * Refuses once the form has brought its share of leads for that hour.
 */
function nextLeadId(db: Database, sent: z.output<typeof lead>): number | null {
  const recent = db.one<{ count: number; last: number | null; repeated: number | null }>(
    `SELECT count(*) AS count, max(id) AS last,
       max(data ->> 'name' = :name AND data ->> 'mobile' = :mobile AND data ->> 'notes' = :notes) AS repeated
     FROM records WHERE type = 'enquiry' AND id BETWEEN :from AND :to`,
    { ...sent, from: idAt(Date.now() - 60 * 60_000), to: idAt(Date.now() + 60_000) },
  );
  if (recent.repeated) return null;
  if (recent.count >= LEADS_PER_HOUR) {
    throw new Refusal(429, "lead.throttled", "Too many enquiries have come in. Please try again later.");
  }
  return Math.max(idAt(Date.now()), (recent.last ?? 0) + 1);
}

export const leadFormArea: Area = {
  name: "leadForm",
  accountMigrations: [
    "CREATE TABLE lead_forms (tenant_id INTEGER PRIMARY KEY REFERENCES tenants ON DELETE CASCADE, slug TEXT NOT NULL UNIQUE)",
  ],
  routes: [
    // The address is handed to the public, so it is a random slug and holds nothing of the token that the body carries.
    businessRoute("POST subscription-enquiry/enquiry-url", { needs: "setting" }, (call) => {
      call.accounts.run(
        "INSERT OR IGNORE INTO lead_forms (tenant_id, slug) VALUES (?, ?)",
        call.member.tenantId,
        randomBytes(12).toString("base64url"),
      );
      return { message: "Enquiry URL generated successfully", enquiry_form_url: leadFormUrl(call) };
    }),

    openRoute("GET lead-form/:slug", {}, ({ accounts, request }) =>
      leadFormPage(businessOf(accounts, request.param("slug")).business_name),
    ),

    openRoute("POST lead-form/:slug", { body: lead, fromOwnPage: true }, (visit) => {
      const business = businessOf(visit.accounts, visit.request.param("slug"));
      const call = asOwner(visit, business.id);
      const stamps = { created_by: call.user.id, created_at: nowTimestamp(), updated_at: nowTimestamp() };
      call.db.transaction(() => {
        const id = nextLeadId(call.db, visit.body);
        const entry = { ...visit.body, ...stamps, id, status: 1, lead_status: "new" };
        if (id) changeBooks(call, (books) => books.save("enquiry", entry));
      });
      return thanksPage(business.business_name);
    }),
  ],
};
