import type { SubscriptionRow } from "#shared/records/index.ts";

export const statusLooks: Record<SubscriptionRow["status"], { label: string; color: string }> = {
  active: { label: "Active", color: "green" },
  pending: { label: "Pending", color: "blue" },
  inactive: { label: "Inactive", color: "orange" },
  cancelled: { label: "Cancelled", color: "red" },
};
