import { randomUUID } from "node:crypto";
import { nowTimestamp } from "#shared/dates.ts";
import { isFlagOn } from "#shared/flags.ts";
import { formatFixedAmount, toNumber } from "#shared/money.ts";
import { SERVER_TERMINAL } from "#shared/terminals.ts";
import type { Database, Row } from "../frame/database.ts";
import type { BusinessWork } from "../frame/route.ts";
import type { Hub } from "../realtime/hub.ts";
import { readSetting } from "../settings/settings.ts";
import type { Books } from "../sync/books.ts";
import { findLiveRecord, partyName, type RecordData } from "../sync/records.ts";
import type { Effect } from "../sync/resource.ts";

/** A terminal that comes back after days offline must not bury the owner in notices. */
const MOST_NOTICES_AT_ONCE = 10;

export interface Notice {
  type:
    | `${"voucher" | "membership" | "lead"}.created`
    | `leave.${"requested" | "approved" | "rejected"}`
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

export function isWanted(db: Database, setting: string): boolean {
  return isFlagOn(readSetting(db, setting));
}

function whenCreated(setting: string, notice: (data: RecordData, db: Database) => Omit<Notice, "id">): Effect {
  return ({ db, notices }, { id, before, state, data }) => {
    if (!before && state === "live" && isWanted(db, setting)) notices.push({ id, ...notice(data, db) });
  };
}

function describeSale(db: Database, number: unknown, { party_id, grand_total }: Row): string {
  const amount = `${readSetting(db, "currency") ?? "₹"}${formatFixedAmount(toNumber(grand_total))}`;
  return [`#${number}`, partyName(db, party_id), amount].filter(Boolean).join(" • ");
}

export const announceVoucher = whenCreated("is_order_notify", (voucher, db) => ({
  type: "voucher.created",
  title: "New voucher",
  message: describeSale(db, voucher.voucher_number, voucher),
  details: { resource_type: voucher.type },
}));

export const announceMembership = whenCreated("is_membership_notify", (membership, db) => ({
  type: "membership.created",
  title: "New membership",
  message: describeSale(db, membership.subscription_number, membership),
}));

export const announceLead = whenCreated("is_leads_notify", ({ name }) => ({
  type: "lead.created",
  title: "New lead",
  message: `New lead: ${name}`,
  details: { name },
}));

/** Warns once, as the stock falls to the product's limit, and also on the terminal that made the sale. */
export function announceLowStock({ db, notices }: Books, productId: number, was: number, left: number): void {
  const product = isWanted(db, "is_low_stock_notify") && findLiveRecord(db, "catalog_product", productId)?.data;
  if (!product) return;
  const limit = toNumber(product.low_stock_limit);
  if (limit <= 0 || was <= limit || left > limit) return;
  notices.push({
    type: "low_stock",
    id: productId,
    title: "Low Stock Alert",
    message: `${product.name} • ${[left, product.unit, "left"].filter((word) => word != null).join(" ")}`,
    origin_terminal: SERVER_TERMINAL,
  });
}

export function sendNotice(hub: Hub, tenantId: number, userId: number, notice: Notice): void {
  const event = { event_id: randomUUID(), origin_terminal: SERVER_TERMINAL, created_at: nowTimestamp(), ...notice };
  hub.toUser(tenantId, userId, notice.type, event);
}

/** Sends a notice to a member's channel after the commit. */
export function deliverNotice(call: BusinessWork, userId: number, notice: Notice): void {
  call.afterCommit(() =>
    sendNotice(call.hub, call.member.tenantId, userId, { origin_terminal: call.terminalId, ...notice }),
  );
}

/** Sends the notices of the books to the owner. */
export function deliverNotices(call: BusinessWork, notices: readonly Notice[]): void {
  if (notices.length === 0) return;
  const owner = call.accounts.one<{ user_id: number }>(
    "SELECT user_id FROM memberships WHERE tenant_id = ? AND role = 'owner'",
    call.member.tenantId,
  );
  for (const notice of notices.slice(-MOST_NOTICES_AT_ONCE)) deliverNotice(call, owner.user_id, notice);
}
