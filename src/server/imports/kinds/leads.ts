/*
 * Turns each row of a lead list into one record keyed by mobile number, which adds an enquiry or
 * updates the one the books hold for that number. storeLead checks the product, the phone and the
 * author's rights before its first write. Notes are read from the raw table and added beside those
 * already held, so a list that comes in twice does not double them.
 */
import { z } from "zod";
import { type Cells, notePlaces } from "#shared/imports/rows.ts";
import {
  leadActiveTokens,
  normalizeLeadStatus,
  partyHasPhoneMessage,
  unknownProductMessage,
} from "#shared/imports/templates.ts";
import type { EnquiryNoteRow, EnquiryRow, ProductRow } from "#shared/records/index.ts";
import { isOpenLead } from "#shared/records/leads.ts";
import type { Member } from "../../frame/access.ts";
import type { Books } from "../../frame/books/books.ts";
import { matching } from "../../frame/books/matching.ts";
import { forbidden } from "../../frame/refusal.ts";
import { mayMarkLead } from "../../sync/resources/club.ts";
import { dayOf, type Importer, RowFault } from "../importer.ts";
import { addRecord, updateRecord } from "../records.ts";

function storeLead(books: Books, author: Member, cells: Cells<"lead">, notes: string[]): number {
  const { db } = books;
  const { name, mobile, product_code } = cells;
  const [product] = product_code ? matching<ProductRow>(db, "productCode", product_code) : [];
  if (product_code && !product) throw new RowFault("product_code", unknownProductMessage);
  if (matching(db, "partyPhone", mobile).length > 0) throw new RowFault("mobile", partyHasPhoneMessage);

  const namesakes = matching<EnquiryRow>(db, "leadMobile", mobile);
  // An open lead goes first. With none open the first match is updated, so a closed lead is taken
  // up again instead of getting a twin.
  const stored = namesakes.find(({ lead_status }) => isOpenLead(lead_status)) ?? namesakes[0];
  const columns = {
    name,
    status: leadActiveTokens.get(cells.status.toLowerCase()) ?? stored?.status ?? 1,
    lead_status: normalizeLeadStatus(cells.lead_status) || stored?.lead_status || "new",
    followup_date: cells.followup_date ? dayOf(cells, "followup_date") : undefined,
    product_id: product?.id,
  };
  if (!mayMarkLead(author, columns, stored && { ...stored })) throw new RowFault("lead_status", forbidden().message);
  const id = stored
    ? updateRecord(books, "enquiry", stored, columns)
    : addRecord(books, "enquiry", { ...columns, mobile });

  // A note counts as known whether it stands on the enquiry itself or in a row of its own. For a
  // new lead `stored` is undefined, which equals no text.
  const known = [stored, ...matching<EnquiryNoteRow>(db, "noteLead", id)].map((holder) =>
    holder?.notes?.trim().normalize(),
  );
  for (const text of new Set(notes)) {
    if (!known.includes(text)) addRecord(books, "enquiry_notes", { enquiry_id: id, notes: text });
  }
  return id;
}

export const leads: Importer<"lead"> = {
  metadata: z.object({}),
  recordsOf(rows, _metadata, table) {
    const places = notePlaces(table.header);
    return rows.map((row, index) => {
      // The index joins the two lists, so `rows` and `table.rows` must run in step. A blank cell
      // becomes an empty list, which flatMap drops.
      const notes = places.flatMap((at) => table.rows[index]?.cells[at]?.trim() || []);
      return {
        rows: [{ ...row, cells: { ...row.cells, notes } }],
        key: { field: "mobile", value: row.cells.mobile },
        store: (books, author) => storeLead(books, author, row.cells, notes),
      };
    });
  },
};
