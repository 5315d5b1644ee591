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

const statusOfType: Record<string, string> = { "import.complete": "completed", "import.failed": "failed" };

/** How an import has ended. Another server may also announce a failure as a completed import that carries its status. */
export function getImportNotificationKind({ type, import_status }: TenantNotification) {
  const status = import_status ?? statusOfType[type];
  return status === "completed" || status === "failed" ? status : undefined;
}

export function getImportResources({ resources, import_type }: TenantNotification): string[] {
  const named = (resources.length > 0 ? resources : [import_type ?? ""]).map((name) => name.trim()).filter(Boolean);
  return [...new Set(named.flatMap((name) => [name].concat(IMPORT_RESOURCE_MAP[name] ?? [])))];
}
