/*
 * Finds the sample records that the business has come to depend on and takes the sample mark off
 * them. Two readers supply the facts: one gathers the ids that unmarked records name, the other
 * the records that still carry the mark. The shared rule `ownAmongSamples` turns both into ids to
 * keep for each record type. After those are unmarked, further queries add products named by
 * combos and open jobs, then categories and members. Each stage reads what the one before it has
 * written, so their order matters.
 */
import { ownAmongSamples, type SampleRecords } from "#shared/sampleData.ts";
import { recordsIn } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import { allocationsBy } from "../documents/allocations.ts";
import type { Books } from "../frame/books/books.ts";
import { type RecordData, type RecordType, selectRecords } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { LIVE_INVOICES } from "../jobs/links.ts";

/** What the business's own records name. */
function namedByOwn(db: Database): SampleRecords["inUse"] {
  // An id inside JSON may be stored as text or as a number; `Number` makes "12" and 12 one entry
  // in the set. A missing id arrives as null and becomes 0.
  const idsIn = (query: string) => new Set(db.all<{ id: number }>(query).map(({ id }) => Number(id)));
  // The columns carry the alias because `json_each`, joined in some of these queries, has `type`
  // and `id` columns of its own.
  const own = (type: RecordType) => `own.type = '${type}' AND NOT own.is_sample AND own.state <> 'purged'`;
  const lines = (type: RecordType, field: string) =>
    `SELECT value ->> 'product_id' AS id FROM records own, json_each(own.data, '$.${field}') WHERE ${own(type)}`;
  const parties = (["voucher", "subscription", "payment"] as const).map(
    (type) => `SELECT own.data ->> 'party_id' AS id FROM records own WHERE ${own(type)}`,
  );
  return {
    partyIds: idsIn(parties.join(" UNION ")),
    productIds: idsIn(
      `${lines("voucher", "voucher_items")} UNION ${lines("subscription", "subscription_items")}
       UNION SELECT own.data ->> 'product_id' FROM records own WHERE ${own("subscription")}`,
    ),
    voucherIds: idsIn(
      `SELECT voucher_id AS id FROM membership_bills JOIN records own ON own.id = membership_id AND ${own("subscription")}
       UNION SELECT voucher_id FROM allocations JOIN records own ON own.id = payment_id AND ${own("payment")}`,
    ),
  };
}

/** What is marked here as sample data, as the rule of the deletion sees it. */
function readSamples(db: Database): SampleRecords {
  const marked = (type: RecordType) => selectRecords(db, "is_sample AND type = ?", type).map(({ data }) => data);
  const named = (lines: unknown, column: string) => recordsIn(lines).map((line) => toNumber(line[column]));
  const deal = ({ id, party_id }: RecordData, lines: unknown) => ({
    id,
    partyId: toNumber(party_id),
    productIds: named(lines, "product_id"),
  });
  const membershipOf = (voucherId: number) =>
    db.get<{ id: number }>("SELECT membership_id AS id FROM membership_bills WHERE voucher_id = ?", voucherId)?.id;
  // A product without a parent has its 0 turned into null here, and so does a voucher for which
  // `membershipOf` finds no row.
  return {
    partyIds: new Set(marked("party").map(({ id }) => id)),
    products: marked("catalog_product").map(({ id, parent_product }) => ({
      id,
      packageId: toNumber(parent_product) || null,
    })),
    memberships: marked("subscription").map((data) => deal(data, data.subscription_items)),
    vouchers: marked("voucher").map((data) => ({
      ...deal(data, data.voucher_items),
      membershipId: membershipOf(data.id) ?? null,
    })),
    payments: marked("payment").map(({ id, party_id }) => ({
      id,
      partyId: toNumber(party_id),
      voucherIds: named(allocationsBy(db, id), "voucher_id"),
    })),
    inUse: namedByOwn(db),
  };
}

/** Takes the mark off what the business has made its own. The terminal that orders the deletion does the same. */
export function keepOwnRecords(books: Books): void {
  const { db } = books;
  const keep = (type: RecordType, id: number) => {
    // The mark stands in a column and again inside the JSON data, so one statement clears both and
    // they can't disagree.
    const unmarked = "is_sample = 0, data = json_set(data, '$.is_sample_data', 0)";
    // With `AND is_sample`, an id that is already unmarked changes nothing, so repeats across the
    // queries below are harmless and don't touch the record again.
    const changed = db.run(`UPDATE records SET ${unmarked} WHERE type = ? AND id = ? AND is_sample`, type, id);
    if (changed) books.touch(type, id);
  };
  for (const [type, ids] of Object.entries(ownAmongSamples(readSamples(db)))) {
    for (const id of ids) keep(type as RecordType, id);
  }
  // A terminal knows nothing of combos and jobs, and gets what they name back with its next pull.
  const openJobs = `SELECT id FROM service_jobs
    WHERE party_id NOT IN (SELECT id FROM records WHERE type = 'party' AND is_sample)
      AND NOT EXISTS (SELECT 1 FROM ${LIVE_INVOICES} WHERE job_id = service_jobs.id)`;
  // This runs after the loop above, so a party unmarked there already counts as real and its open
  // jobs hold on to their products.
  const parts = `SELECT value ->> 'component_product_id' AS id FROM combos, json_each(combo_items)
    UNION SELECT product_id FROM service_jobs WHERE id IN (${openJobs})
    UNION SELECT product_id FROM service_consumables WHERE service_job_id IN (${openJobs})`;
  for (const { id } of db.all<{ id: number }>(parts)) keep("catalog_product", id);

  // The fragment stops at `type` so that each query below can finish the condition with its own
  // `=` or `IN`.
  const own = "FROM records WHERE NOT is_sample AND state <> 'purged' AND type";
  // It has to come after the products are settled. Say a combo names sample product 7 of category
  // 3: the loop above unmarks 7, so this query now sees it as the business's own and returns
  // category 3 to be kept as well.
  const inUse = db.all<{ type: RecordType; id: number }>(
    `SELECT 'category' AS type, data ->> 'category_id' AS id ${own} IN ('party', 'catalog_product')
     UNION SELECT 'category', category_id FROM expenses WHERE NOT is_sample_data
     UNION SELECT 'member', data ->> 'member_id' ${own} = 'subscription'
     UNION SELECT 'member', value ->> 'member_id' FROM records, json_each(data, '$.membership_member') AS part
       WHERE NOT is_sample AND state <> 'purged' AND records.type = 'subscription'`,
  );
  for (const { type, id } of inUse) keep(type, id);
}
