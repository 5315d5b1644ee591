/*
 * Lists a business's live leads and converts a lead into a customer. A conversion marks the lead
 * first and then either reuses the live party with the same number or makes a new one, answering
 * that party's id. The status on the lead is what keeps a second request from converting it again.
 */
import { z } from "zod";
import { stateName } from "#shared/gst/states.ts";
import type { EnquiryRow } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { readHomeState } from "../documents/pricing.ts";
import { serverSeries } from "../documents/series.ts";
import type { Area } from "../frame/area.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import { nameFinder, readRecord, selectRecords, withSyncColumns } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { idField, optionalText } from "../frame/fields.ts";
import { notFound, Refusal } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";

/** The name and number come with the request, since the terminal may hold an edit that it has not pushed yet. */
const conversion = z.object({
  id: idField,
  name: z.string().trim().min(1),
  mobile: optionalText,
  place_of_supply: z.coerce
    .number()
    .refine((code) => stateName(code))
    .nullable()
    .catch(null),
});

/**
 * An empty number matches no party; otherwise leads without a number could all end up at one party
 * whose number is blank. The stored number is trimmed but otherwise has to be equal.
 */
function partyWithNumber(db: Database, mobile: string): number | undefined {
  const sql = "SELECT id FROM records WHERE type = 'party' AND state = 'live' AND trim(data ->> 'phone_number') = ?";
  return mobile ? db.get<{ id: number }>(sql, mobile)?.id : undefined;
}

/** Answers the id of the lead's party. */
function convert(books: Books, { id, name, mobile, place_of_supply }: z.infer<typeof conversion>): number {
  const { db, user } = books;
  const lead = readRecord<EnquiryRow & { is_sample_data?: number }>(db, "enquiry", id, "live");
  if (!lead) throw notFound("Lead");
  // Without this check, a repeated request for a lead without a number would make another party
  // each time.
  if (lead.lead_status === "converted") {
    throw new Refusal(409, "lead.converted", "This lead is already converted to a party.");
  }
  const stamps = { updated_by: user.id, updated_at: nowTimestamp() };
  // The spread keeps the lead's other fields, and the stamps and status must follow it to replace
  // the old ones.
  books.save("enquiry", { ...lead, ...stamps, lead_status: "converted" });

  const knownId = partyWithNumber(db, mobile);
  // A known party is left as it is, even if the request carries another name.
  if (knownId) return knownId;
  const partyId = serverSeries(db).nextId();
  // The sample flag is handed on from the lead. A `place_of_supply` that is blank or no known
  // state code has already become null in the schema, so the home state is used.
  books.save("party", {
    ...stamps,
    id: partyId,
    created_by: user.id,
    is_sample_data: lead.is_sample_data ?? 0,
    name,
    type: "customer",
    phone_number: mobile || null,
    opening_balance: 0,
    party_addresses: [],
    place_of_supply: place_of_supply ?? readHomeState(db),
  });
  return partyId;
}

export const leadsArea: Area = {
  name: "leads",
  routes: [
    businessRoute("GET enquiry", {}, ({ db }) => {
      // One finder serves the whole list; a lead without a product passes null to it.
      const productName = nameFinder(db, "catalog_product");
      const leads = selectRecords(db, "type = 'enquiry' AND state = 'live' ORDER BY id DESC").map(withSyncColumns);
      return { data: leads.map((lead) => ({ ...lead, product_name: productName(lead.product_id ?? null) })) };
    }),

    businessRoute("POST enquiry/convert-party", { needs: "parties", notForStaff: true, body: conversion }, (call) => ({
      message: "Party converted Successfully",
      data: { party_id: changeBooks(call, (books) => convert(books, call.body)) },
    })),
  ],
};
