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

/** A membership product is a catalogue product that arrives by another path. */
export type RecordType = Exclude<SyncResourceType, "subscription_product">;

/** What the server calls a kind of record. */
interface SyncNames {
  /** Takes a POST of the record, and a DELETE with the id appended. */
  push: string;
  /** Where the POST goes when that is not `push`. */
  add?: string;
  /** The last part of the pull's address. */
  pull: string;
  /** In the feed of deletions, where it is not just the type. Our server sends the first; others use the rest. */
  deletions?: readonly [string, ...string[]];
}

export const syncNames: Record<RecordType, SyncNames> = {
  party: { push: "parties", pull: "parties" },
  catalog_product: { push: "catalog/products", pull: "products", deletions: ["product"] },
  voucher: { push: "voucher", pull: "vouchers" },
  category: { push: "category", pull: "categories" },
  payment: { push: "payment", pull: "payments" },
  party_notes: { push: "party-notes", add: "parties/:party_id/notes", pull: "party-notes" },
  member: { push: "subscriptions-members/member", pull: "members" },
  subscription: { push: "subscriptions", pull: "subscriptions" },
  member_progress: { push: "member-progress", pull: "member-progress" },
  enquiry: { push: "enquiry", pull: "enquiries" },
  enquiry_notes: { push: "enquiry-notes", pull: "enquiry-notes", deletions: ["enquiry_notes", "enquiry_note"] },
  training_plan: {
    push: "training-plans",
    pull: "training-plans",
    deletions: ["training_plan", "trainingPlans", "training_plans"],
  },
};

export const deletionNames = (type: RecordType) => syncNames[type].deletions ?? ([type] as const);

/** Kinds of record that change along with another: a voucher brings its payments, and a payment settles vouchers. */
const linkedTypes: Partial<Record<SyncResourceType, SyncResourceType[]>> = {
  voucher: ["payment"],
  payment: ["voucher"],
  subscription: ["voucher", "payment"],
};

export const withLinkedTypes = (type: SyncResourceType) => [type, ...(linkedTypes[type] ?? [])];

/** `add` stands for both a new record and an edit. */
export type SyncOperation = "add" | "delete";
