import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";

/** The records that an import of each kind creates besides its own. */
const IMPORT_RESOURCE_MAP: Record<string, string[]> = {
  voucher: ["payment", "party", "catalog_product"],
  subscription: ["member", "party", "voucher", "payment", "catalog_product"],
  membership: ["subscription", "member", "party", "voucher", "payment", "catalog_product"],
  party: ["category"],
  lead: ["enquiry", "enquiry_notes"],
  product: ["catalog_product", "category"],
};

export function getImportNotificationKind({ type, import_status }: TenantNotification) {
  if (type === "import.complete") return "completed";
  if (type === "import.failed") return "failed";
  return import_status === "completed" || import_status === "failed" ? import_status : undefined;
}

export function getImportResources({ resources, import_type }: TenantNotification): string[] {
  const named = (resources.length > 0 ? resources : [import_type ?? ""]).map((name) => name.trim()).filter(Boolean);
  return [...new Set(named.flatMap((name) => [name].concat(IMPORT_RESOURCE_MAP[name] ?? [])))];
}
