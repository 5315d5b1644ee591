import { isVoucherType, type VoucherType } from "../documents/voucherTypes.ts";
import { type BusinessNotification, detailsOf, type HistoryType, historyTypeOf, trimmedText } from "./notification.ts";

export type NoticeStatus = `${"lead" | "record" | "low-stock" | "summary" | "leave"}-notification`;

/** What the list at the destination finds in its location's state. */
export interface NotificationState {
  notificationResourceId?: string;
  leaveRequestId?: string;
}

export interface NotificationDestination {
  /** The kind of its in-app notice. */
  status: NoticeStatus;
  route: string;
  navigationState?: NotificationState;
  /** A right that is needed besides that of the route. */
  right?: "reports";
}

type Destination = (id: string, flavor: unknown) => NotificationDestination;

const recordIn =
  (status: NoticeStatus, route: string, idField: keyof NotificationState = "notificationResourceId"): Destination =>
  (id) => ({ status, route, navigationState: { [idField]: id } });

const productWith =
  (status: NoticeStatus): Destination =>
  (id) => ({ status, route: /^\d+$/.test(id) ? `/catalog/products/view/${id}` : "/catalog/products" });

const ownLeaveRequests = recordIn("leave-notification", "/shared/Myattendance/leaverequests", "leaveRequestId");

const destinations: Record<Exclude<HistoryType, VoucherType>, Destination> = {
  lead: recordIn("lead-notification", "/enquiry/index"),
  check_leads: () => ({ status: "lead-notification", route: "/enquiry/followupcalendar" }),
  membership: recordIn("record-notification", "/subscription/index"),
  low_stock: productWith("low-stock-notification"),
  product: productWith("record-notification"),
  sales_summary: (_, flavor) => ({
    status: "summary-notification",
    route: flavor === "vestramolin" ? "/dashboard/subscription" : "/dashboard/sales",
    right: "reports",
  }),
  leave: recordIn("leave-notification", "/setting/user/leave-requests", "leaveRequestId"),
  "leave.approved": ownLeaveRequests,
  "leave.rejected": ownLeaveRequests,
};

/** Where a notification leads, whether it is opened from a toast, a desktop notice or the history. */
export function notificationRoute(
  { type, resource_id }: { type: HistoryType; resource_id: string | null },
  flavor: unknown,
): NotificationDestination {
  const destination = isVoucherType(type)
    ? recordIn("record-notification", `/voucher/${type === "quote" ? "quotation" : type}`)
    : destinations[type];
  return destination(resource_id ?? "", flavor);
}

/** A notification without a destination is not handled at all. */
export function getNotificationDestination(notification: BusinessNotification): NotificationDestination | undefined {
  const type = historyTypeOf(notification);
  const { date, flavor } = detailsOf(notification);
  if (!type || (type === "sales_summary" && !date)) return undefined;
  return notificationRoute({ type, resource_id: trimmedText(notification.id) }, flavor);
}
