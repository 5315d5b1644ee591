/*
 * Sorts the events of a user's channel into the types that the history keeps, and tells whose
 * account an event belongs to. A voucher notice takes its type from the voucher named in its
 * details, while other types are looked up in a fixed table. Events arrive as loose records, so
 * ids are compared as trimmed text and an unknown event gives undefined instead of an error.
 */
import { isVoucherType, type VoucherType } from "../documents/voucherTypes.ts";
import { parseRecord, type UnknownRecord } from "../values/json.ts";

/** An event of the signed-in user's own channel, as the server sent it. */
export type BusinessNotification = UnknownRecord;

/** Kept under the type of the voucher that they are about. */
const voucherNotices: unknown[] = ["voucher.created", "voucher.doubled"];

/** Every other type. */
const historyTypes = {
  "lead.created": "lead",
  "lead.reminder": "check_leads",
  "membership.created": "membership",
  "membership.unbilled": "membership",
  low_stock: "low_stock",
  "product.doubled": "product",
  "sales.summary": "sales_summary",
  "leave.requested": "leave",
  "leave.approved": "leave.approved",
  "leave.rejected": "leave.rejected",
} as const;

export const businessNotificationTypes = [...Object.keys(historyTypes), ...voucherNotices];

export type HistoryType = (typeof historyTypes)[keyof typeof historyTypes] | VoucherType;

export function isHistoryType(value: unknown): value is HistoryType {
  return isVoucherType(value) || Object.values(historyTypes).some((type) => type === value);
}

/**
 * Null and undefined become "", while 0 becomes "0" and so still counts as an id.
 */
export const trimmedText = (value: unknown) => String(value ?? "").trim();

/**
 * The empty record lets callers destructure the result even when the details are missing or
 * unreadable.
 */
export const detailsOf = (notification: BusinessNotification) => parseRecord(notification.details) ?? {};

/** Undefined for a notification that the program does not know. */
export function historyTypeOf(notification: BusinessNotification): HistoryType | undefined {
  if (!voucherNotices.includes(notification.type)) {
    // Searching the table's own entries, instead of indexing it, keeps a type such as
    // "constructor" from finding an inherited property.
    return Object.entries(historyTypes).find(([type]) => type === notification.type)?.[1];
  }
  const { resource_type } = detailsOf(notification);
  // A voucher notice about an unknown resource type is unknown as a whole, so it gets no general
  // type instead.
  return isVoucherType(resource_type) ? resource_type : undefined;
}

/** One user in one business. */
export interface NotificationAccount {
  tenant_id: number | string;
  user_id: number | string;
}

export function accountOf(notification: BusinessNotification) {
  // Events name their user `target_user_id`; renaming it here lets the result go straight into
  // matchesNotificationScope.
  return { tenant_id: trimmedText(notification.tenant_id), user_id: trimmedText(notification.target_user_id) };
}

type AccountFields = { tenant_id?: unknown; user_id?: unknown };

export function matchesNotificationScope(one: AccountFields, account: AccountFields): boolean {
  // Both ids must be present and equal. Without the check for "", two records that both lack a
  // user would match. As text, 7 matches " 7 ".
  return (["tenant_id", "user_id"] as const).every(
    (key) => trimmedText(one[key]) !== "" && trimmedText(one[key]) === trimmedText(account[key]),
  );
}
