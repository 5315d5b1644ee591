/*
 * Describes the three kinds of item that a package sells, and gives the addresses of packages and
 * of the items' forms. Lists, tabs, forms and rules take an ItemKind and read their wording from
 * it, so they need few branches of their own. An item belongs to a kind when its sub_type equals
 * the kind's type.
 */
import type { SubscriptionItemRow } from "#shared/records/index.ts";
import type { MembershipPackage, PackageItem } from "#ui/catalogue/index.ts";

export type ItemType = SubscriptionItemRow["type"];

/** What sets plans, add-ons and setup fees apart on their one list and their one form. */
export interface ItemKind {
  /**
   * Compared with the sub_type of stored items and saved as such, unlike key, which serves tabs
   * and addresses. The two differ for setup fees: "setup_fee" here, "setupFees" there.
   */
  type: ItemType;
  /** The key of its tab, which its forms' addresses carry too. */
  key: string;
  /**
   * The texts are keys for translation, not finished wording, which is why one may read
   * "createSetupFee".
   */
  titles: Record<"tab" | "create" | "edit" | "pricing", string>;
  labels: Record<"add" | "edit" | "delete", string>;
  /**
   * Used by itemRules. The short messages spell out the 3 of SHORTEST_TEXT, so a change of that
   * limit has to change them too.
   */
  errorLabels: Record<"noName" | "shortName" | "noCode" | "shortCode", string>;
  toastLabels: Record<"created" | "updated" | "deleted", string>;
}

/**
 * The order here is the order of the tabs on a package's page. The tests also rely on the plan
 * coming first.
 */
export const itemKinds: readonly ItemKind[] = [
  {
    type: "plan",
    key: "plan",
    titles: { tab: "Plans", create: "Create Plan", edit: "Edit Plan", pricing: "Pricing and Renewal" },
    labels: { add: "Add Plan", edit: "Edit Plan", delete: "Delete Plan" },
    errorLabels: {
      noName: "Please enter a plan name",
      shortName: "Plan name must be at least 3 characters.",
      noCode: "Please enter a plan code",
      shortCode: "Plan code must be at least 3 characters.",
    },
    toastLabels: {
      created: "Plan created successfully",
      updated: "Plan updated successfully",
      deleted: "Plan deleted successfully",
    },
  },
  {
    type: "addon",
    key: "addon",
    titles: { tab: "Addons", create: "Create Addon", edit: "Edit Addon", pricing: "Pricing and Occurance" },
    labels: { add: "Add Addon", edit: "Edit Addon", delete: "Delete Addon" },
    errorLabels: {
      noName: "Please enter a addon name",
      shortName: "Addon name must be at least 3 characters.",
      noCode: "Please enter a addon code",
      shortCode: "Addon code must be at least 3 characters.",
    },
    toastLabels: {
      created: "Addon created successfully",
      updated: "Addon updated successfully",
      deleted: "Addon deleted successfully",
    },
  },
  {
    type: "setup_fee",
    key: "setupFees",
    titles: { tab: "Setup Fee", create: "createSetupFee", edit: "Edit Setup Fee", pricing: "Pricing Details" },
    labels: { add: "Add Setup Fee", edit: "Edit SetupFee", delete: "Delete SetupFee" },
    errorLabels: {
      noName: "Please enter a name",
      shortName: "Setup Name must be at least 3 characters.",
      noCode: "Please enter a code",
      shortCode: "Setup code must be at least 3 characters.",
    },
    toastLabels: {
      created: "Setup fee created successfully",
      updated: "Setup fee updated successfully",
      deleted: "Setup fee deleted successfully",
    },
  },
];

/**
 * Without an owner the result is an empty list, so callers need no check of their own. The order
 * is that of child_products.
 */
export const itemsOf = (owner: MembershipPackage | undefined, type: ItemType): PackageItem[] =>
  owner?.child_products.filter((item) => item.sub_type === type) ?? [];

const PACKAGES_PATH = "/subscription/packages";
export const packagePath = (id: number) => `${PACKAGES_PATH}/${id}`;
/**
 * The key becomes part of the last segment: a new setup fee is at create_setupFees, and editing
 * the one with id 7 is at edit_setupFees/7. Renaming a key therefore changes addresses.
 */
export const createItemPath = (kind: ItemKind) => `${PACKAGES_PATH}/create_${kind.key}`;
export const editItemPath = (kind: ItemKind, id: number | string) => `${PACKAGES_PATH}/edit_${kind.key}/${id}`;
