/*
 * Gives each of five kinds of deleted record the same three parts: a query for the list, an action
 * that restores one record and an action that purges one. A single factory builds them from a
 * definition, so the kinds differ only in keys, wording and server paths. Nothing here ties the
 * two actions to the list, so a caller that wants the list to follow must fetch it afterwards.
 */
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/** The fields that the lists read; which of them a record has depends on its kind. */
export interface DeletedRecord {
  id: number;
  deleted_at: string;
  created_at?: string;
  name?: string;
  member_name?: string;
  type?: string;
  code?: string | null;
  phone_number?: string | null;
  mobile?: string | null;
  sale_price?: number | string | null;
  is_subscribable?: number | null;
  parent_product?: number | string | null;
  voucher_number?: string;
  is_service?: number | null;
  party?: { name?: string } | null;
  paid_amount?: number | string | null;
}

interface BinDefinition {
  /**
   * Prefixes the types of all three actions, so two bins must not share one.
   */
  storeKey: string;
  /** The kind of record in the singular and the plural, for the log. */
  nouns: [string, string];
  failure: string;
  /**
   * The id is appended to `restore` and `purge` after a slash, so neither ends in one:
   * "restore/parties" and id 7 give "restore/parties/7".
   */
  paths: { list: string; restore: string; purge: string };
  /**
   * The last part of the purge action's type, and no part of a server path. Products set their
   * own; the other bins take the default.
   */
  purgeAction?: string;
}

/** The server's list of the deleted records of one kind. A record leaves it only when the server has agreed. */
function recycleBin({ storeKey, nouns: [one, many], failure, paths, purgeAction = "permanatdelete" }: BinDefinition) {
  const list = querySlice(
    storeKey,
    `${storeKey}/fetch`,
    async (_: undefined, { server }) => {
      // Some answers are the bare array and others wrap it in `data`. Both come out as the array,
      // so readers of the list need not know which it was.
      const answer = await server.get<DeletedRecord[] | { data: DeletedRecord[] }>(paths.list);
      return Array.isArray(answer) ? answer : answer.data;
    },
    { logAs: `Error while fetching all deleted ${many}`, failure },
  );
  const restore = asyncAction(
    `${storeKey}/recreate`,
    // The page asks whether a package's items come back, and then restores each by itself.
    (id: number, { server }) => server.post(`${paths.restore}/${id}`, { without_children: true }),
    {
      logAs: `Error while restoring deleted ${one}`,
    },
  );
  const purge = asyncAction(
    `${storeKey}/${purgeAction}`,
    (id: number, { server }) => server.delete(`${paths.purge}/${id}`),
    {
      logAs: `Error while deleting ${one} permanently`,
    },
  );
  return { list, restore, purge };
}

export type RecycleBin = ReturnType<typeof recycleBin>;

export const bins = {
  products: recycleBin({
    storeKey: "ProductDeletedRecords",
    nouns: ["product", "products"],
    failure: "Error fetching deleted products",
    paths: {
      list: "catalog/deleted/products",
      restore: "catalog/restore/products",
      purge: "catalog/permanent-delete/products",
    },
    purgeAction: "permanentDelete",
  }),
  parties: recycleBin({
    storeKey: "partysDeletedRecords",
    nouns: ["party", "parties"],
    failure: "Error fetching deleted parties",
    paths: { list: "deleted/parties", restore: "restore/parties", purge: "permanent-delete/parties" },
  }),
  vouchers: recycleBin({
    storeKey: "VoucherDeletedRecords",
    nouns: ["voucher", "vouchers"],
    failure: "Error fetching deleted vouchers",
    paths: { list: "deleted/vouchers", restore: "restore/vouchers", purge: "permanent-delete/vouchers" },
  }),
  members: recycleBin({
    storeKey: "membersDeletedRecords",
    nouns: ["member", "members"],
    failure: "Error fetching deleted members",
    paths: {
      list: "subscriptions-members/member-deleted",
      restore: "subscriptions-members/member-restore",
      purge: "subscriptions-members/member-force-delete",
    },
  }),
  leads: recycleBin({
    storeKey: "EnquiryDeletedRecords",
    nouns: ["enquiry", "enquiries"],
    failure: "Error fetching deleted enquiries",
    paths: { list: "enquiry-deleted", restore: "enquiry/restore", purge: "enquiry/permanent-delete" },
  }),
};

/**
 * One path for each kind, such as "setting/deleted_party". These kinds are not the keys of `bins`:
 * "sales" and "purchase" have no bin of their own name, and "enquiries" stands beside the key
 * `leads`.
 */
export const binPaths = ["party", "catalog", "sales", "purchase", "package", "member", "enquiries"].map(
  (kind) => `setting/deleted_${kind}`,
);
