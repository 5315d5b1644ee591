/*
 * Turns a notification into the title and body that the program shows, choosing the wording by its
 * history type. The helpers dig names, figures and leave dates out of the details first, and out
 * of the server's English sentences where those lack them. Most types prefer the server's message
 * and fall back to a fixed sentence, while leads, summaries and leaves are worded anew.
 */
import type { VoucherType } from "../documents/voucherTypes.ts";
import { formatDate, localDay } from "../time/dates.ts";
import type { UnknownRecord } from "../values/json.ts";
import { formatFixedAmount, toNumber } from "../values/money.ts";
import { type BusinessNotification, detailsOf, type HistoryType } from "./notification.ts";

interface Content {
  title: string;
  body: string;
}

const textOf = (value: unknown) => (typeof value === "string" ? value.trim() : "");

/**
 * The lazy group stops at the first of these phrases, so "Asha not interested in yoga" gives
 * "Asha". Without the "not" alternative it would give "Asha not".
 */
const LEAD_SENTENCE = /^(.+?)\s+(?:not interested in|interested in|enquired about|new enquiry for)\s+\S/i;

export function leadNameFromNotification(notification: BusinessNotification): string {
  const message = textOf(notification.message);
  const given = textOf(detailsOf(notification).name) || /^New lead:\s*(.+)/is.exec(message)?.[1];
  if (given) return given;
  const subject = textOf(LEAD_SENTENCE.exec(message)?.[1]);
  // In "New lead interested in yoga" the subject is no name, so the result is empty and the caller
  // leaves the name out.
  return subject.toLowerCase() === "new lead" ? "" : subject;
}

export function summaryFigures(notification: BusinessNotification): { label: string; value: string }[] {
  const { flavor, currency, total, membership, payments, lead } = detailsOf(notification);
  // `||` rather than `??`, so an empty currency also becomes the rupee sign.
  const money = (amount: unknown) => `${currency || "₹"}${formatFixedAmount(toNumber(amount))}`;
  const paid = { label: "Payments", value: money(payments) };
  if (flavor !== "vestramolin") return [{ label: "Sales", value: money(total) }, paid];
  return [{ label: "Memberships", value: money(membership) }, paid, { label: "Leads", value: String(lead ?? 0) }];
}

function formatLeaveDate(value: unknown): string {
  const day = textOf(value).slice(0, 10);
  // The first ten characters count as a day only if `localDay` gives them back unchanged; other
  // text is dropped.
  return localDay(day) === day ? formatDate(day) : "";
}

/** The day of a leave, or its first and last; empty when they are not known. */
export function leaveDates(notification: BusinessNotification, request?: UnknownRecord | null): string {
  // A request replaces the details as a whole: if it lacks dates, those in the details are not
  // consulted, only the title.
  const { leave_from, leave_to } = request ?? detailsOf(notification);
  // The set folds a one-day leave, whose first and last day are equal, into a single date.
  const days = new Set([leave_from, leave_to].map(formatLeaveDate).filter(Boolean));
  const inTitle = /^Your leave request \((.+)\) has been (?:approved|rejected)\.$/i.exec(
    textOf(notification.title),
  )?.[1];
  return [...days].join(" – ") || (inTitle?.replace(" to ", " – ") ?? "");
}

function voucherContent(type: VoucherType, message: string): Content {
  // A `sales_invoice` is headed "New sales invoice".
  const title = `New ${type === "quote" ? "quotation" : type.replace("_", " ")}`;
  let body = message || `${title} created.`;
  // The lookahead limits this to a message that opens with a numbered invoice: "Invoice #12
  // created" becomes "Sales invoice #12 created".
  if (type === "sales_invoice") body = body.replace(/^invoice(?= #)/i, "Sales invoice");
  if (type === "purchase_invoice") body = body.replace(/^purchase(?= #)/i, "Purchase invoice");
  return { title, body };
}

/** They tell of trouble with a record. Headed like the others of its kind, they would pass for news of a further one. */
const troubles: unknown[] = ["voucher.doubled", "membership.unbilled"];

/** The program's own wording of a notification of the given type. */
export function getBusinessNotificationContent(
  type: HistoryType,
  notification: BusinessNotification,
  leaveRequest?: UnknownRecord | null,
): Content {
  const message = textOf(notification.message).replaceAll(" • ", " · ");
  const serverTitle = textOf(notification.title);
  // This tests the notification's own type, not the history type, and must come before the switch,
  // which would give it an ordinary heading.
  if (troubles.includes(notification.type)) return { title: serverTitle, body: message };
  const days = leaveDates(notification, leaveRequest);
  // Stays empty without days, so the sentences below close properly with no dangling "for".
  const dates = days && ` for ${days}`;
  switch (type) {
    case "lead": {
      const name = leadNameFromNotification(notification);
      return { title: "New lead", body: name ? `New lead - ${name}` : "New lead" };
    }
    case "check_leads":
      return { title: "Lead reminder", body: message || "You have leads to follow up today." };
    case "membership":
      return { title: "New membership", body: message || "New membership created." };
    case "low_stock":
      return { title: "Low Stock Alert", body: message || "Some products are running low on stock." };
    case "product":
      return { title: serverTitle, body: message };
    case "sales_summary": {
      const figures = summaryFigures(notification).map(({ label, value }) => `${label}: ${value}`);
      return { title: "Yesterday's Summary", body: figures.join(" · ") };
    }
    case "leave": {
      const requester = /^New leave request by (.+)/.exec(serverTitle)?.[1]?.trim();
      return {
        title: "Leave request",
        body: `New leave request${requester ? ` by ${requester}` : " received"}${dates}`,
      };
    }
    case "leave.approved":
      return { title: "Leave approved", body: `Leave request approved${dates}.` };
    case "leave.rejected":
      return { title: "Leave rejected", body: `Leave request declined${dates}.` };
    // Only voucher types are left here. A new history type of another kind needs its own case, or
    // this call no longer type-checks.
    default:
      return voucherContent(type, message);
  }
}
