/*
 * Gives a notification type its label, colour and icon. Voucher types share one look with a label
 * made from the type's own name, and the remaining types are looked up in a table.
 */
import {
  type Icon,
  IconBell,
  IconCalendarTime,
  IconChartBar,
  IconCircleCheck,
  IconCircleX,
  IconId,
  IconPackage,
  IconReceipt,
  IconUser,
} from "@tabler/icons-react";
import { isVoucherType, type VoucherType } from "#shared/documents/voucherTypes.ts";
import type { HistoryType } from "#shared/notifications/notification.ts";

interface Look {
  label: string;
  color: string;
  icon: Icon;
}

/**
 * The key type leaves out the vouchers and requires an entry for each other history type, so a
 * newly added type fails to compile until it has a look here.
 */
const looks: Record<Exclude<HistoryType, VoucherType>, Look> = {
  lead: { label: "New lead", color: "#1E3A8A", icon: IconUser },
  check_leads: { label: "Lead reminder", color: "#7C3AED", icon: IconBell },
  membership: { label: "Membership", color: "#0F766E", icon: IconId },
  low_stock: { label: "Low stock", color: "#B45309", icon: IconPackage },
  product: { label: "Product", color: "#B45309", icon: IconPackage },
  leave: { label: "Leave request", color: "#1E3A8A", icon: IconCalendarTime },
  "leave.approved": { label: "Leave approved", color: "#2E7D32", icon: IconCircleCheck },
  "leave.rejected": { label: "Leave rejected", color: "#C62828", icon: IconCircleX },
  sales_summary: { label: "Daily summary", color: "#4C1D95", icon: IconChartBar },
};

/** A type looks the same in a toast and in the notification centre. */
export function lookOf(type: HistoryType): Look {
  // "sales_invoice" becomes "sales invoice". The type check also narrows the other branch to the
  // keys that the table holds.
  return isVoucherType(type) ? { label: type.replaceAll("_", " "), color: "brand", icon: IconReceipt } : looks[type];
}
