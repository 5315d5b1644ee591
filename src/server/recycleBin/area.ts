/*
 * Lists, restores and purges deleted records of five types, for the owner only. The table of bins
 * gives the addresses, and binRoutes makes three routes from each row. Restore and purge both pass
 * through act, which finds the deleted record and runs the action as one change to the books.
 */
import { z } from "zod";
import { isFlagOn } from "#shared/values/flags.ts";
import { isPlain, recordsIn } from "#shared/values/json.ts";
import { hasRestorableVouchers } from "../documents/parties.ts";
import type { Area } from "../frame/area.ts";
import { type Books, changeBooks } from "../frame/books/books.ts";
import {
  findRecord,
  leaveBehind,
  partyName,
  type RecordType,
  type StoredRecord,
  selectRecords,
} from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { flagField } from "../frame/fields.ts";
import { notFound, Refusal } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute, type Route } from "../frame/route.ts";
import { refuseDisownedInvoice, refuseNeededByJob } from "../jobs/links.ts";
import { childrenOf, removeChildren } from "../memberships/namedRecords.ts";
import { presentRecord } from "../sync/pull.ts";
import { refuseTwins } from "./twins.ts";

/**
 * The addresses have no method and no id, as binRoutes adds both.
 */
interface Bin {
  type: RecordType;
  list: string;
  restore: string;
  purge: string;
  /** The list is the whole answer, not its `data`. */
  bareList?: boolean;
}

const bins: Bin[] = [
  {
    type: "catalog_product",
    list: "catalog/deleted/products",
    restore: "catalog/restore/products",
    purge: "catalog/permanent-delete/products",
  },
  { type: "party", list: "deleted/parties", restore: "restore/parties", purge: "permanent-delete/parties" },
  { type: "voucher", list: "deleted/vouchers", restore: "restore/vouchers", purge: "permanent-delete/vouchers" },
  {
    type: "member",
    list: "subscriptions-members/member-deleted",
    restore: "subscriptions-members/member-restore",
    purge: "subscriptions-members/member-force-delete",
  },
  {
    type: "enquiry",
    list: "enquiry-deleted",
    restore: "enquiry/restore",
    purge: "enquiry/permanent-delete",
    bareList: true,
  },
];

/** Lists and objects stay behind: no column shows them, and the page fails on one where it expects a text. */
function listEntry(db: Database, record: StoredRecord): Row {
  const columns = Object.entries(presentRecord(db, record)).filter(([, value]) => isPlain(value));
  // What follows the columns overrides them: a voucher's party becomes an object with just a name,
  // and a product without the flag shows 0.
  return {
    ...Object.fromEntries(columns),
    ...(record.type === "voucher" && { party: { name: partyName(db, record.data.party_id) } }),
    ...(record.type === "catalog_product" && { is_subscribable: record.data.is_subscribable ?? 0 }),
    deleted_at: record.deleted_at,
  };
}

/**
 * All the bins share this body, though only the restoring of a product heeds the flag.
 */
const restoreBody = z.object({ without_children: flagField });

/** A voucher comes back with the products that it names, and a package with its children unless asked otherwise. */
function restore(books: Books, { type, id, data }: StoredRecord, withoutChildren: boolean): void {
  // The order matters. A disowned invoice is refused before anything is written, but the search
  // for twins must wait until the records are back, as it looks for live ones that bear the stamp
  // of this change.
  if (type === "voucher") refuseDisownedInvoice(books.db, id);
  books.restoreIfDeleted(type, id);
  // The children have come back with their package and are taken out again here. This must precede
  // the search for twins, or a plan that is not wanted could block its package because its code is
  // taken.
  if (type === "catalog_product" && withoutChildren) removeChildren(books, id);
  for (const line of recordsIn(data.voucher_items)) books.restoreIfDeleted("catalog_product", line.product_id);
  refuseTwins(books, type);
  // The first search covered the vouchers alone, and the products that came back with them need
  // their own.
  if (type === "voucher") refuseTwins(books, "catalog_product");
}

/** A terminal that has not heard of the purge may be billing the party, or selling the package to the member. */
function neededByLateSale({ type, data }: StoredRecord): Row {
  // Keeps as little as a late sale can do with: a few fields of a party or member, and the whole
  // record of a subscribable product. Anything else leaves an empty object.
  const { created_at, member_name, mobile, member_id } = data;
  if (type === "party") return { name: data.name, type: data.type, created_at };
  if (type === "member") return { member_name, mobile, member_id, created_at };
  return isFlagOn(data.is_subscribable) ? data : {};
}

function purge(books: Books, record: StoredRecord): void {
  const { type, id } = record;
  refuseNeededByJob(books.db, record);
  // Such a voucher could still be restored, and would then name a party that is gone.
  if (type === "party" && hasRestorableVouchers(books.db, id)) {
    throw new Refusal(409, "party.in_use", "This party has vouchers in the recycle bin. Delete those first.");
  }
  // The children must be gathered before the purge, while they can still be found. A package with
  // two plans leaves three records behind.
  const purged = type === "catalog_product" ? [record, ...childrenOf(books, id)] : [record];
  books.purge(type, id);
  for (const each of purged) leaveBehind(books.db, each, neededByLateSale(each));
}

function binRoutes({ type, bareList, ...paths }: Bin): Route[] {
  const act = (call: BusinessCall, message: string, action: (books: Books, record: StoredRecord) => void) => {
    const record = findRecord(call.db, type, call.pathId());
    // A live record is refused in the same way as an unknown id, so nothing can be purged without
    // being deleted first.
    if (record?.state !== "deleted") throw notFound("Deleted record");
    // A refusal thrown inside the action undoes the whole change, so a record that refuseTwins
    // rejects after its return is still in the bin.
    changeBooks(call, (books) => action(books, record));
    return { message, data: { id: record.id } };
  };
  // In the query below, the plus sign before type keeps SQLite from choosing an index on that
  // column instead.
  return [
    businessRoute(`GET ${paths.list}`, { needs: "owner" }, ({ db }) => {
      // The first test is implied by the second, but it is the one that lets SQLite use its index of deletions.
      const records = selectRecords(
        db,
        "state <> 'live' AND state = 'deleted' AND +type = ? ORDER BY deleted_at DESC",
        type,
      );
      const data = records.map((record) => listEntry(db, record));
      return bareList ? data : { data };
    }),
    businessRoute(`POST ${paths.restore}/:id`, { needs: "owner", body: restoreBody }, (call) =>
      act(call, "Restored successfully", (books, record) => restore(books, record, call.body.without_children)),
    ),
    businessRoute(`DELETE ${paths.purge}/:id`, { needs: "owner" }, (call) => act(call, "Deleted permanently", purge)),
  ];
}

export const recycleBinArea: Area = { name: "recycleBin", routes: bins.flatMap(binRoutes) };
