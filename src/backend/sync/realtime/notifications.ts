/*
 * Checks raw event data and turns it into one of two kinds of notification, or into null when it
 * is unknown or meant for another receiver. Tenant events are rebuilt field by field, with lists,
 * texts and numbers made uniform, while business events pass through as parsed. Ids are compared
 * as text in both, so 4 matches "4".
 */
import { type BusinessNotification, businessNotificationTypes } from "#shared/notifications/notification.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import { parseRecord } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";

export const NOTIFICATION_TYPES = [
  "sync.changed",
  "settings.changed",
  "batch.complete",
  "batch.failed",
  "import.complete",
  "import.failed",
  "auth.logout",
  "auth.deactive",
];

/**
 * Takes a comma-separated string or an array: "party, voucher," gives ["party", "voucher"], as the
 * empty last piece is filtered out, and [1] gives ["1"]. Any other value gives an empty list.
 */
function hintList(value: unknown): string[] {
  const items: unknown = typeof value === "string" ? value.split(",") : value;
  return Array.isArray(items) ? items.map((item) => String(item).trim()).filter(Boolean) : [];
}

const optionalText = (value: unknown) => (value ? String(value) : undefined);

export const isSameId = (one: unknown, other: unknown) => String(one) === String(other);

export function parseNotification(data: unknown, tenantId: unknown, eventName: string): TenantNotification | null {
  const payload = parseRecord(data);
  // A type in the payload wins over the event name. The renaming must come before the list check,
  // which knows only "import.failed".
  const type = String(payload?.type || eventName).replace("import.failure", "import.failed");
  if (!payload || !NOTIFICATION_TYPES.includes(type) || !isSameId(payload.tenant_id ?? tenantId, tenantId)) return null;
  return {
    type,
    target_terminal: payload.target_terminal,
    resources: hintList(payload.resources),
    ids: type.startsWith("import.") ? [] : hintList(payload.ids),
    import_batch_id: optionalText(payload.import_batch_id),
    import_type: optionalText(payload.import_type),
    import_status: optionalText(payload.import_status),
    total_count: toNumber(payload.total_count),
    processed_count: toNumber(payload.processed_count),
    success_count: toNumber(payload.success_count),
    failed_count: toNumber(payload.failed_count),
    error: optionalText(payload.error),
  };
}

/** Null for an event that is meant for someone else, or that this terminal caused itself. */
export function parseBusinessNotification(
  data: unknown,
  receiver: { tenant_id: unknown; terminal_id: unknown; userId: unknown },
): BusinessNotification | null {
  const payload = parseRecord(data);
  // A missing tenant_id drops the event here, whereas a tenant event without one counts as the
  // receiver's own.
  const isForReceiver =
    payload &&
    businessNotificationTypes.includes(String(payload.type)) &&
    isSameId(payload.tenant_id, receiver.tenant_id) &&
    isSameId(payload.target_user_id, receiver.userId) &&
    !isSameId(payload.origin_terminal, receiver.terminal_id);
  return isForReceiver ? payload : null;
}
