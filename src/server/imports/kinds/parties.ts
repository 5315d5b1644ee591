import { z } from "zod";
import { stateOf } from "#shared/gst/states.ts";
import { type Cells, filledIn } from "#shared/imports/rows.ts";
import { leadHasPhoneMessage } from "#shared/imports/templates.ts";
import type { CategoryRow, EnquiryRow, PartyRow, PartyType } from "#shared/records/index.ts";
import { GSTIN_PATTERN, matchKey } from "#shared/values/identifiers.ts";
import type { Member } from "../../frame/access.ts";
import type { Books } from "../../frame/books/books.ts";
import { matching } from "../../frame/books/matching.ts";
import { namesakes } from "../../frame/books/records.ts";
import type { Row } from "../../frame/database.ts";
import { type Importer, RowFault } from "../importer.ts";
import { addRecord, updateRecord } from "../records.ts";

/** What people fill in where they know no number, such as 9999999999 or 1234567890. */
const MADE_UP_PHONE = /^((\d)\2+|0123456789|1234567890|9876543210)$/;

/** One number may be both a customer's and a supplier's. A made-up one must not put several people's dues on one party. */
function findParty({ db }: Books, phone: string, type: PartyType, name: string): PartyRow | undefined {
  const holders = matching<PartyRow>(db, "partyPhone", phone);
  const party = holders.find((holder) => holder.type === type) ?? holders[0];
  if (party && MADE_UP_PHONE.test(phone) && matchKey(party.name) !== matchKey(name)) {
    throw new RowFault("phone", `${phone} stands for ${party.name} already. Give each party a number of its own.`);
  }
  return party;
}

/** Without a place of supply, it goes on following its GSTIN or the business's own state. */
function addParty(books: Books, columns: Row): number {
  const defaults = { opening_balance: 0, is_same_as_billing: 1, custom_attributes: "{}", party_addresses: [] };
  return addRecord(books, "party", { ...defaults, ...columns });
}

/** The party of a voucher or a membership. One that exists stays as it is. */
export function partyIdFor(books: Books, cells: { party_name: string; party_phone: string }, type: PartyType): number {
  const stored = findParty(books, cells.party_phone, type, cells.party_name);
  return stored?.id ?? addParty(books, { type, name: cells.party_name.trim(), phone_number: cells.party_phone });
}

function categoryIdFor(books: Books, name: string): number {
  const stored = namesakes<CategoryRow>(books.db, "category", name).find(({ type }) => type === "party");
  return stored?.id ?? addRecord(books, "category", { name, type: "party" });
}

function convertLeads(books: Books, author: Member, phone: string, isConfirmed: boolean): void {
  for (const lead of matching<EnquiryRow>(books.db, "leadMobile", phone)) {
    if (lead.lead_status === "converted") continue;
    if (!isConfirmed) throw new RowFault("phone_number", leadHasPhoneMessage);
    if (author.role === "staff") throw new RowFault("phone_number", "Staff may not convert a lead to a party.");
    updateRecord(books, "enquiry", lead, { lead_status: "converted" });
  }
}

function storeParty(books: Books, cells: Cells<"party">, type: PartyType): number {
  const gstin = filledIn(cells.gstin).toUpperCase() || undefined;
  if (gstin && !GSTIN_PATTERN.test(gstin)) throw new RowFault("gstin", `${gstin} is not a valid GSTIN.`);
  const category = cells.category.trim();
  const columns = {
    name: cells.name.trim(),
    email: filledIn(cells.email) || undefined,
    category_id: category ? categoryIdFor(books, category) : undefined,
    gstin,
    place_of_supply: stateOf({ gstin }) ?? undefined,
  };
  const stored = findParty(books, cells.phone_number, type, cells.name);
  // A customer's row leaves a supplier with the same number as it is, and the other way round.
  if (stored?.type === type) return updateRecord(books, "party", stored, columns);
  return addParty(books, { ...columns, type, phone_number: cells.phone_number });
}

const metadata = z.object({
  party_type: z.enum(["customer", "supplier"]).default("customer"),
  convert_lead_mobiles: z.array(z.string()).default([]),
});

export const parties: Importer<"party", z.infer<typeof metadata>> = {
  metadata,
  recordsOf(rows, { party_type, convert_lead_mobiles }) {
    const confirmed = new Set(convert_lead_mobiles);
    return rows.map((row) => ({
      rows: [row],
      key: { field: "phone_number", value: row.cells.phone_number },
      settle: (books, author) =>
        convertLeads(books, author, row.cells.phone_number, confirmed.has(row.cells.phone_number)),
      store: (books) => storeParty(books, row.cells, party_type),
    }));
  },
};
