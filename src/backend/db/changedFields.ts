import { randomUUID } from "node:crypto";
import type { Knex } from "knex";
import { withWholeAttributes } from "#shared/customAttributes.ts";
import { changedItems } from "#shared/sync/listItems.ts";
import type { SyncResourceType } from "#shared/sync/syncResources.ts";
import { isBlank, parseList, parseRecord, type UnknownRecord } from "#shared/values/json.ts";

/** Fields that follow from each other are sent together: a mixture of two terminals' values would not add up. */
const linkedFields: Partial<Record<SyncResourceType, string[][]>> = {
  catalog_product: [
    ["sale_price", "is_tax_included"],
    ["cost_price", "is_tax_included_for_purchase"],
  ],
  voucher: [
    [
      "party_id",
      "gstin",
      "supply_type",
      "place_of_supply",
      "voucher_address",
      "voucher_items",
      "voucher_charges",
      "discount",
      "discount_amount",
      "member_discount",
      "subtotal",
      "taxable_value",
      "tax_total",
      "cgst_total",
      "sgst_total",
      "igst_total",
      "cess_total",
      "roundoff",
      "grand_total",
    ],
  ],
  training_plan: [["is_dynamic", "plan_days", "pdf_path"]],
  payment: [["type", "party_id", "amount", "voucher_payment", "balance", "status"]],
};

/**
 * What a push says of its record: the names of the changed fields, as keys, because `json_patch` joins objects but
 * replaces lists. Their value tells this edit of a field from a later one. It also names the earlier edits that were
 * waiting, since a copy of the data folder may still send these.
 */
export function pushedNames(type: SyncResourceType, names: readonly string[], waiting: UnknownRecord = {}) {
  const linked = (linkedFields[type] ?? []).filter((group) => group.some((name) => names.includes(name)));
  const edit = randomUUID();
  const editOf = (name: string) => (waiting[name] ? `${edit} ${waiting[name]}` : edit);
  return Object.fromEntries([...names, ...linked.flat()].map((name) => [name, editOf(name)]));
}

/** Undefined when the change stands for the whole record. */
export function changedFieldsIn(extraPayload: unknown): UnknownRecord | undefined {
  return parseRecord(parseRecord(extraPayload)?.changed_fields) ?? undefined;
}

/** Columns that a save or a push sets by itself. A change of these alone is no edit. */
const STAMPS = ["id", "created_at", "created_by", "updated_at", "updated_by", "syncstamp", "sync_status"];

/** An empty field has several forms, and a form that is saved may turn one into another. */
const contentOf = (value: unknown) => (isBlank(value) || value === "[]" ? "" : String(value));

/** The names under which a list with ids is pushed after a change: one for each item that differs. */
export const itemNames = (field: string, before: unknown, after: unknown) =>
  changedItems(before, after).map((id) => `${field}.${id}`);

/** Writes columns of a row, and answers the names of the fields that say something else now. */
export async function changeColumns(db: Knex, table: string, id: number, columns: UnknownRecord): Promise<string[]> {
  const row = () => db(table).where({ id });
  const before = await row().first();
  await row().update(withWholeAttributes(columns, before));
  const after = await row().first();
  const names = Object.keys(columns).filter((name) => !STAMPS.includes(name));
  const changed = names.filter((name) => contentOf(before[name]) !== contentOf(after[name]));
  return changed.flatMap((name) =>
    name === "custom_attributes" && parseList(after[name]).length > 0
      ? itemNames(name, before[name], after[name])
      : [name],
  );
}

/** What a row says, apart from its stamps. */
const textOf = (row: UnknownRecord) =>
  JSON.stringify(
    Object.entries(row)
      .filter(([name]) => !STAMPS.includes(name))
      .map(([, value]) => contentOf(value)),
  );

/** Does some work on a record's child rows, and tells whether they say something else now. */
export async function changesRows(rows: () => Knex.QueryBuilder, work: () => Promise<unknown>): Promise<boolean> {
  const contents = async () => JSON.stringify((await rows()).map(textOf));
  const before = await contents();
  await work();
  return before !== (await contents());
}

/** Likewise for rows that keep their ids, which are pushed one by one as items of `field`. Answers their names. */
export async function changedRows(
  field: string,
  rows: () => Knex.QueryBuilder,
  work: () => Promise<unknown>,
): Promise<string[]> {
  const contents = async () => (await rows()).map((row: UnknownRecord) => ({ id: row.id, text: textOf(row) }));
  const before = await contents();
  await work();
  return itemNames(field, before, await contents());
}
