import type { Permission } from "../permissions.ts";

interface KindFacts {
  /** Its name in messages and notices. */
  label: string;
  /** What the server's history calls it. */
  serverWord: string;
  right: Permission;
  /** The list that its notice opens. */
  route: string;
}

/** In the order in which the title bar looks for a running one. */
export const importKinds = {
  voucher: { label: "Voucher", serverWord: "voucher", right: "voucher", route: "/voucher/sales_invoice" },
  membership: { label: "Membership", serverWord: "subscription", right: "subscription", route: "/subscription/index" },
  product: { label: "Product", serverWord: "catalog_product", right: "catalog", route: "/catalog/products" },
  party: { label: "Party", serverWord: "party", right: "parties", route: "/parties/customer" },
  lead: { label: "Lead", serverWord: "enquiry", right: "parties", route: "/enquiry/index" },
} as const satisfies Record<string, KindFacts>;

export type ImportKind = keyof typeof importKinds;

export const allImportKinds = Object.keys(importKinds) as ImportKind[];

/** The kind that a word of ours or of the server names. */
export function importKindOf(value: unknown): ImportKind | undefined {
  const word = String(value ?? "")
    .trim()
    .toLowerCase();
  if (word === "member") return "membership";
  return allImportKinds.find((kind) => kind === word || importKinds[kind].serverWord === word);
}

export function getImportTypeLabel(value: unknown): string {
  const kind = importKindOf(value);
  return kind ? importKinds[kind].label : "Import";
}
