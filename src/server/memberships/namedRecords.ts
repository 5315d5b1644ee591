// A terminal deletes no package, plan or member that a membership names, but another may be selling at that moment.
import { isFlagOn } from "#shared/values/flags.ts";
import { recordsIn } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Books, Effect } from "../frame/books/books.ts";
import { findLiveRecord, type RecordType, type StoredRecord, selectRecords } from "../frame/books/records.ts";
import type { Row } from "../frame/database.ts";

function namedBy(membership: Row): [RecordType, number][] {
  const named = (type: RecordType, column: string, children: unknown) =>
    [membership, ...recordsIn(children)].map((row): [RecordType, number] => [type, toNumber(row[column])]);
  return [
    ...named("catalog_product", "product_id", membership.subscription_items),
    ...named("member", "member_id", membership.membership_member),
  ];
}

export const restoreNamedRecords: Effect = (books, { state, data, payload }) => {
  if (state !== "live" || !payload.subscription_items) return;
  for (const [type, id] of namedBy(data)) books.restoreIfDeleted(type, id);
};

export const keepRecordInUse: Effect = (books, { type, id, state, data }) => {
  if (state !== "deleted" || (type === "catalog_product" && !isFlagOn(data.is_subscribable))) return;
  const candidates = selectRecords(books.db, "type = 'subscription' AND state = 'live' AND instr(data, ?)", String(id));
  const isInUse = candidates.some(({ data }) => namedBy(data).some((named) => named[0] === type && named[1] === id));
  if (isInUse) books.restoreIfDeleted(type, id);
};

export function childrenOf({ db }: Books, packageId: number): StoredRecord[] {
  return selectRecords(
    db,
    "type = 'catalog_product' AND state <> 'purged' AND data ->> 'parent_product' = ?",
    packageId,
  );
}

/** A terminal that deletes a package hides its children too, and must get them back if it may not. */
export function resendChildren(books: Books, packageId: number): void {
  for (const { type, id } of childrenOf(books, packageId)) books.touch(type, id);
}

/** For a package that was to come back alone. */
export function removeChildren(books: Books, packageId: number): void {
  for (const { type, id, state } of childrenOf(books, packageId)) if (state === "live") books.remove(type, id);
}

/** A package's plans, add-ons and setup fee go and come back with it, and none of them lives without it. */
export const keepPackageWhole: Effect = (books, { type, id, before, data, state }) => {
  const product = state === "purged" ? before?.data : data;
  if (!isFlagOn(product?.is_subscribable)) return;
  if (product?.parent_product) {
    if (state === "live") books.restoreIfDeleted(type, product.parent_product);
    return;
  }
  if (!before || before.state === state) return;
  for (const child of childrenOf(books, id)) {
    // One that was deleted by itself, before its package, stays in the bin.
    const wentWithIt = String(child.deleted_at) >= String(before.deleted_at);
    if (state === "purged") books.purge(type, child.id);
    else if (state === "live" && wentWithIt) books.restoreIfDeleted(type, child.id);
    // A child that is in use brings its package back at once.
    else if (state === "deleted" && !findLiveRecord(books.db, type, id)) books.remove(type, child.id);
  }
};
