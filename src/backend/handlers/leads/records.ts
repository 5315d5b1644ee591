/*
 * Creates, edits, lists and deletes leads in the `enquiry` table. Input first passes the lead
 * schema, which composes the name and trims the number; the write then makes sure that no other
 * open lead has that number, maps the form to columns and calls the shared record helpers. Full
 * reads go through `readLeads`, which skips leads queued for deletion and attaches the product,
 * and `requireLead` narrows it to one or refuses. The light listing has its own joined query.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type { EnquiryRow, LeadFields, LeadGraph, LightLead, ProductRow } from "#shared/records/index.ts";
import { isOpenLead, listedLeadColumns } from "#shared/records/leads.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { formColumns } from "../../db/columns.ts";
import { addRecord, deleteRecord, editRecord } from "../../db/records.ts";
import { editableFields } from "../frame/fieldRules.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { selectPacked } from "../frame/queries/packed.ts";
import { lookUp } from "../frame/queries/related.ts";
import { whereChosen } from "../frame/queries/sql.ts";

/**
 * `satisfies` makes a field of `LeadFields` without a rule a compile error. A mobile sent as the
 * number 9000000001 is cast to text, so later comparisons deal with strings.
 */
const leadRules = {
  name: Joi.string().normalize(),
  mobile: Joi.alternatives(Joi.string().trim(), Joi.number().cast("string")).allow("", null),
  product_id: Joi.number().integer().allow("", null),
  status: Joi.valid(0, 1, true, false),
  lead_status: Joi.any(),
  notes: Joi.any(),
  followup_date: Joi.any(),
  created_by: Joi.any(),
  created_at: Joi.any(),
  updated_by: Joi.any(),
} satisfies Record<keyof LeadFields, Joi.Schema>;

/**
 * `queued_for_delete` is stripped, so a form cannot set it and pass by the delete operation. Null
 * is let through for the operations to refuse in their own words.
 */
const leadSchema = Joi.object({ ...leadRules, queued_for_delete: Joi.any().strip() })
  .unknown()
  .allow(null);

/**
 * `updated_at` has no rule above and is added by hand, because `editEnquiry` supplies it itself.
 */
const editable = [...editableFields(leadRules, ["created_by", "created_at"]), "updated_at"];

/** A customer, or somebody whose lead was settled, may ask again. */
async function checkMobileIsFree(db: Knex, mobile: LeadFields["mobile"], ownId = 0): Promise<void> {
  // Leads without a number never clash with each other.
  if (!mobile) return;
  // The public form and older versions stored numbers as they were typed.
  const others = db("enquiry").where("queued_for_delete", 0).whereNot("id", ownId);
  // Only the column needs trimming, as the schema has already trimmed the argument: a stored "
  // 9000000001 " is found for "9000000001". The statuses then decide, and a single open lead is
  // enough to refuse.
  const statuses: unknown[] = await others.whereRaw("trim(mobile) = ?", [mobile]).pluck("lead_status");
  if (statuses.some(isOpenLead)) {
    throw new Error(`Lead with mobile number ${mobile} already exists.`);
  }
}

async function readLeads(db: Knex, id?: number): Promise<LeadGraph[]> {
  const leads: EnquiryRow[] = await db("enquiry")
    .where("queued_for_delete", 0)
    .modify(whereChosen("id", id))
    .orderBy("id", "desc");
  // The products are looked up for the whole list together, not lead by lead.
  const productOf = await lookUp<ProductRow>(
    db,
    "catalog_product",
    leads.map(({ product_id }) => product_id),
  );
  return leads.map((lead) => ({ ...lead, product: productOf(lead.product_id) }));
}

async function requireLead(db: Knex, id: number): Promise<LeadGraph> {
  const [lead] = await readLeads(db, id);
  if (!lead) throw new Refusal("Enquiry not found");
  return lead;
}

export const createEnquiry = operation<LeadFields, LeadGraph>({
  schema: leadSchema,
  success: "Successfully saved enquiry to db",
  failure: "Error while saving enquiry to db",
  run: (lead, { write }) =>
    write(async (tx) => {
      if (!lead) throw new Refusal("No enquiry data provided");
      await checkMobileIsFree(tx.db, lead.mobile);
      // Spread before the form's columns, so a value the form brings, such as `created_at`,
      // replaces the default.
      const defaults = { created_at: nowTimestamp(), updated_at: nowTimestamp(), sync_status: "queued" };
      const id = await addRecord(tx, "enquiry", { ...defaults, ...(await formColumns(tx.db, "enquiry", lead)) });
      // Read back from the table, so the answer shows the values as stored, with the product
      // attached.
      return requireLead(tx.db, id);
    }),
});

export const editEnquiry = operation<{ id: number; enquiry: Partial<LeadFields> }, number>({
  schema: Joi.object({ id: idSchema.optional().allow(null), enquiry: leadSchema })
    .unknown()
    .default({}),
  success: "Successfully updated enquiry",
  failure: "Error while editing enquiry in db",
  run: ({ id, enquiry }, { write }) =>
    write(async (tx) => {
      // The schema turns a missing argument into {} and allows a null id, so that those cases end
      // here with a readable refusal.
      if (!id || !enquiry) throw new Refusal("No enquiry ID or data provided");
      const stored = await requireLead(tx.db, id);
      // Both sides are trimmed, so a number stored as " 9000000001 " and sent as "9000000001" is
      // unchanged and not tested; a lead that already shares its number stays editable. When the
      // number is left out the check is called, but returns at once.
      if (enquiry.mobile !== stored.mobile?.trim()) await checkMobileIsFree(tx.db, enquiry.mobile, id);
      const changes = await formColumns(tx.db, "enquiry", { updated_at: nowTimestamp(), ...enquiry });
      return Number(await editRecord(tx, "enquiry", id, changes, editable));
    }),
});

const readTexts = { success: "Enquiry(s) fetched successfully", failure: "Error while fetching enquiry(s) from DB" };

/** One lead when an id is given, else all of them, newest first. */
export const getEnquiry = operation<{ id?: number } | undefined, LeadGraph | LeadGraph[]>({
  ...readTexts,
  // An id of 0 counts as none and yields the list.
  run: (filter, { db }) => (filter?.id ? requireLead(db, filter.id) : readLeads(db)),
});

export const getEnquiryRows = operation({
  ...readTexts,
  // The left join keeps leads without a product. `julianday` orders by moment and not by text, so
  // timestamps written in different formats still sort correctly; the id settles ties.
  run: (_: undefined, { db }) =>
    selectPacked<LightLead>(
      db("enquiry as e")
        .leftJoin("catalog_product as p", "p.id", "e.product_id")
        .where("e.queued_for_delete", 0)
        .select(...listedLeadColumns.map((name) => `e.${name}`), "p.name as product_name")
        .orderByRaw("julianday(e.created_at) desc, e.id desc"),
    ),
});

export const deleteEnquiry = operation<number>({
  schema: idSchema,
  success: "Successfully saved to db",
  failure: "Error while deleting enquiry!",
  async run(id, { write }) {
    // The refusal is thrown after `write` has finished, when the result shows that no lead was
    // deleted.
    if (!(await write((tx) => deleteRecord(tx, "enquiry", id)))) throw new Refusal("Enquiry not found");
    return undefined;
  },
});
