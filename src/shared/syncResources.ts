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

/** `add` stands for both a new record and an edit. */
export type SyncOperation = "add" | "delete";
