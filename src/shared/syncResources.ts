export const syncResourceTypes = [
  "voucher",
  "catalog_product",
  "category",
  "payment",
  "party",
  "member",
  "subscription",
  "subscription_product",
  "member_progress",
  "enquiry",
  "enquiry_notes",
  "training_plan",
  "party_notes",
] as const;

export type SyncResourceType = (typeof syncResourceTypes)[number];

/** Kinds of record that change along with another: a voucher brings its payments, and a payment settles vouchers. */
const linkedTypes: Partial<Record<SyncResourceType, SyncResourceType[]>> = {
  voucher: ["payment"],
  payment: ["voucher"],
  subscription: ["voucher", "payment"],
};

export const withLinkedTypes = (type: SyncResourceType) => [type, ...(linkedTypes[type] ?? [])];

/** `add` stands for both a new record and an edit. */
export type SyncOperation = "add" | "delete";
