/*
 * Answers a request for a party's statement with a stored PDF. The two name blocks are read from
 * the settings and the books, while the entries come from the checked body and are sorted before
 * `drawStatement` gets them. Both blocks pass through one helper, so their fields are first
 * brought to the same names.
 */
import { z } from "zod";
import { editions, toFlavor } from "#shared/editions.ts";
import { stateName } from "#shared/gst/states.ts";
import { usualAddress } from "#shared/records/parties.ts";
import { localDay } from "#shared/time/dates.ts";
import { recordsIn } from "#shared/values/json.ts";
import { storeFile } from "../files/files.ts";
import type { Area } from "../frame/area.ts";
import { findRecord, partyName } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { idField, optionalText } from "../frame/fields.ts";
import { notFound } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";
import { readSettings } from "../settings/settings.ts";
import { drawStatement } from "./statementPdf.ts";

/**
 * Zod drops the keys that are not named here, so a new column in the PDF needs its field added
 * first. `unallocated` may be missing, but not negative.
 */
const statementLine = z.object({
  type: z.string(),
  invoiceNumber: optionalText,
  invoiceDate: optionalText,
  status: optionalText,
  total: z.number(),
  paid_amount: z.number(),
  unallocated: z.number().nonnegative().optional(),
});

const statementRequest = z.object({
  selected_vouchers: z.array(statementLine).min(1, "Please select at least one voucher"),
  party_id: idField,
  start: z.iso.date(),
  end: z.iso.date(),
  app_flavor: optionalText,
});

/**
 * The name stays first even when it is empty, because the drawing takes the first item for the
 * name. Other empty parts fall out together with their labels and commas.
 */
function nameAndAddress({ name, address, city, state, pincode, phone_number, gstin }: Row): string[] {
  const place = [city, stateName(Number(state)), pincode].filter(Boolean).join(", ");
  const lines = [address, place, phone_number && `Phone: ${phone_number}`, gstin && `GSTIN: ${gstin}`];
  // Line breaks within an address become single spaces, so that each item is one run of text to
  // wrap.
  return [name ?? "", ...lines.filter(Boolean)].map((line) => String(line).replace(/\s+/g, " "));
}

function businessBlock(db: Database): string[] {
  const { business_name: name, business_address: address, business_phone: phone_number, ...rest } = readSettings(db);
  return nameAndAddress({ ...rest, name, address, phone_number });
}

/**
 * The name decides whether the party exists. The party's own fields are spread after the address,
 * so a key found in both is taken from the party.
 */
function partyBlock(db: Database, partyId: number): string[] {
  const name = partyName(db, partyId);
  if (!name) throw notFound("Party");
  const party: Row = findRecord(db, "party", partyId)?.data ?? {};
  const addresses = recordsIn(party.party_addresses);
  const address = usualAddress(addresses, party.default_address_id);
  return nameAndAddress({ ...address, ...party, name });
}

/** The opening balance leads; the rest go by their days. */
const placeOf = (line: z.infer<typeof statementLine>) =>
  line.type === "opening_balance" ? "" : localDay(line.invoiceDate);

/** A party's statement as a PDF. It shows the entries as the terminal sent them, which may not be synchronised yet. */
export const statementsArea: Area = {
  name: "statements",
  routes: [
    businessRoute("POST voucher/invoices", { needs: "voucher", body: statementRequest }, (call) => {
      const { selected_vouchers, party_id, start, end, app_flavor } = call.body;
      // An unknown party is refused in here, before any file is stored. The sort is stable:
      // entries of one day keep the order in which they were sent.
      const pdf = drawStatement({
        business: businessBlock(call.db),
        party: partyBlock(call.db, party_id),
        start,
        end,
        lines: selected_vouchers.toSorted((a, b) => placeOf(a).localeCompare(placeOf(b))),
        colour: editions[toFlavor(app_flavor)].brandColor,
      });
      return { message: "Statement generated successfully", data: storeFile(call, pdf, "statement") };
    }),
  ],
};
