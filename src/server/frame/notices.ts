import { randomUUID } from "node:crypto";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { Member } from "./access.ts";
import type { Database, Row } from "./database.ts";
import type { Hub } from "./hub.ts";

/** A terminal that comes back after days offline must not bury the owner in notices. */
const MOST_NOTICES_AT_ONCE = 10;

export interface Notice {
  type:
    | `${"voucher" | "membership" | "lead"}.created`
    | `leave.${"requested" | "approved" | "rejected"}`
    | `${"voucher" | "product"}.doubled`
    | "membership.unbilled"
    | "lead.reminder"
    | "low_stock"
    | "sales.summary";
  /** The record that the notice is about. */
  id?: number;
  title: string;
  message: string;
  details?: Row;
  /** This terminal does not show the notice. By default it is the one that made the change. */
  origin_terminal?: number;
}

/** What sending a notice needs of a request or of timed work. */
export interface Sender {
  accounts: Database;
  hub: Hub;
  member: Member;
  /** The terminal that `X-Terminal-Number` names; the server's own number when the request names none. */
  terminalId: number;
  /** Runs once the request's writes are safely stored, and not at all when it fails. */
  afterCommit(action: () => void): void;
}

export function sendNotice(hub: Hub, tenantId: number, userId: number, notice: Notice): void {
  const event = { event_id: randomUUID(), origin_terminal: SERVER_TERMINAL, created_at: nowTimestamp(), ...notice };
  hub.toUser(tenantId, userId, notice.type, event);
}

/** Sends a notice to a member's channel after the commit. */
export function deliverNotice(call: Sender, userId: number, notice: Notice): void {
  call.afterCommit(() =>
    sendNotice(call.hub, call.member.tenantId, userId, { origin_terminal: call.terminalId, ...notice }),
  );
}

/** Sends the notices of the books to the owner. */
export function deliverNotices(call: Sender, notices: readonly Notice[]): void {
  if (notices.length === 0) return;
  const owner = call.accounts.one<{ user_id: number }>(
    "SELECT user_id FROM memberships WHERE tenant_id = ? AND role = 'owner'",
    call.member.tenantId,
  );
  for (const notice of notices.slice(-MOST_NOTICES_AT_ONCE)) deliverNotice(call, owner.user_id, notice);
}
