import type { SubscriptionRow } from "#shared/records/index.ts";

/** Another server may send a membership without a status. */
export const statusLooks: Partial<Record<SubscriptionRow["status"], { label: string; color: string }>> = {
  active: { label: "Active", color: "green" },
  pending: { label: "Pending", color: "blue" },
  inactive: { label: "Inactive", color: "orange" },
  cancelled: { label: "Cancelled", color: "red" },
};
