import { terminalOfResourceId } from "#shared/sync/resourceIds.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { hasRight, openTerminals, sha256 } from "../frame/access.ts";
import { lostUntil, mustLeaveRoom } from "../frame/books/lostHistory.ts";
import type { Database } from "../frame/database.ts";
import { forbidden, notFound, Refusal } from "../frame/refusal.ts";
import type { BusinessCall } from "../frame/route.ts";

/** A record id has ten bits for its terminal. */
const LAST_TERMINAL = 1023;

/** How many terminals may have been installed since a backup, and hold bills that never arrived. */
const FORGOTTEN_TERMINALS = 20;

interface TerminalRow {
  id: number;
  device_id: string;
  device_name: string;
  device_type: string;
  is_open: number;
  user_id: number;
  user_name: string;
}

/**
 * A1, A2 and so on. Always two characters: a terminal finds its own document numbers by this prefix, so no code may
 * begin another, and a GST invoice number has room for sixteen characters only.
 */
export function terminalCode(id: number): string {
  return ((id + 360) % 36 ** 2).toString(36).toUpperCase().padStart(2, "0");
}

/**
 * A device's id is what claims its terminal. So the ids of other users' devices are disguised, and all of them to a
 * sign-in that has no terminal open here.
 */
export function listTerminals({ accounts, member, user, tokenId }: BusinessCall) {
  const hasEntered = openTerminals(accounts, tokenId, member.tenantId).length > 0;
  return accounts
    .all<TerminalRow>(
      `SELECT terminals.id, device_id, device_name, device_type, is_open, user_id, name AS user_name
       FROM terminals JOIN memberships USING (tenant_id, user_id) WHERE tenant_id = ? ORDER BY terminals.id`,
      member.tenantId,
    )
    .map(({ user_name, ...terminal }) => ({
      ...terminal,
      device_id: hasEntered && terminal.user_id === user.id ? terminal.device_id : sha256(terminal.device_id),
      terminal_number: terminal.id,
      terminal_code: terminalCode(terminal.id),
      user: { id: terminal.user_id, name: user_name },
    }));
}

export function terminalOfDevice({ accounts, member }: BusinessCall, deviceId: string): number | undefined {
  return accounts.get<{ id: number }>(
    "SELECT id FROM terminals WHERE tenant_id = ? AND device_id = ?",
    member.tenantId,
    deviceId,
  )?.id;
}

/** A backup lacks the terminals that were installed after it. Their records come back, with numbers under their codes. */
function terminalsInBooks(db: Database): (number | null)[] {
  const records = lostUntil(db) ? db.all<{ id: number }>("SELECT id FROM records") : [];
  return records.map(({ id }) => terminalOfResourceId(id));
}

function nextTerminalId({ accounts, db, member }: BusinessCall): number {
  const taken = new Set([SERVER_TERMINAL, ...terminalsInBooks(db)]);
  let { id } = accounts.one<{ id: number }>(
    "SELECT coalesce(max(id), 0) + 1 AS id FROM terminals WHERE tenant_id = ?",
    member.tenantId,
  );
  if (mustLeaveRoom(db)) id += FORGOTTEN_TERMINALS;
  while (taken.has(id)) id++;
  if (id > LAST_TERMINAL) throw new Refusal(409, "terminal.limit", "This business cannot have any more terminals.");
  return id;
}

/** Users take turns on a device. Taking it from one who is still signed in signs them out, which needs the right to. */
function requireFreeTerminal({ accounts, member, user }: BusinessCall, id: number): void {
  const isInUse = accounts.get(
    `SELECT 1 FROM terminals JOIN memberships USING (tenant_id, user_id)
     WHERE tenant_id = ? AND terminals.id = ? AND user_id <> ? AND is_open AND is_active`,
    member.tenantId,
    id,
    user.id,
  );
  if (isInUse && !hasRight(member, "setting")) {
    throw forbidden("Another user is still signed in on this device. They must log out first, while online.");
  }
}

/** Ends the user's sign-ins that work nowhere. They stand in no list of devices, where they could be signed out. */
function endIdleSignIns({ accounts, hub, afterCommit }: BusinessCall, userId: number): void {
  const idle = accounts.all<{ id: number }>(
    `UPDATE tokens SET revoked = 1 WHERE user_id = ? AND NOT revoked
     AND NOT EXISTS (SELECT 1 FROM terminals WHERE token_id = tokens.id AND is_open) RETURNING id`,
    userId,
  );
  for (const { id } of idle) afterCommit(() => hub.withdraw(id));
}

/** Opens the device's terminal for the caller. A device keeps its number in a business for good. */
export function installTerminal(
  call: BusinessCall,
  device: { device_id: string; device_name: string; device_type: string },
): number {
  const id = terminalOfDevice(call, device.device_id) ?? nextTerminalId(call);
  requireFreeTerminal(call, id);
  call.accounts.run(
    `INSERT INTO terminals (tenant_id, id, device_id, device_name, device_type, user_id, token_id)
     VALUES (:tenantId, :id, :device_id, :device_name, :device_type, :userId, :tokenId)
     ON CONFLICT (tenant_id, id) DO UPDATE SET
       is_open = 1, user_id = :userId, token_id = :tokenId, device_name = coalesce(nullif(:device_name, ''), device_name)`,
    { ...device, id, tenantId: call.member.tenantId, userId: call.user.id, tokenId: call.tokenId },
  );
  endIdleSignIns(call, call.user.id);
  return id;
}

/** Signs a terminal out from afar. Its token dies too, so a lost device stays out even if it ignores the order. */
export function signOutTerminal(call: BusinessCall, id: number): void {
  const { accounts, member, hub } = call;
  const terminal = accounts.get<{ token_id: number | null; user_id: number }>(
    "UPDATE terminals SET is_open = 0 WHERE tenant_id = ? AND id = ? RETURNING token_id, user_id",
    member.tenantId,
    id,
  );
  if (!terminal) throw notFound("Terminal");
  call.broadcast("auth.logout", { target_terminal: id, target_user_id: terminal.user_id });

  const tokenId = terminal.token_id;
  if (tokenId === null || tokenId === call.tokenId) return;
  accounts.run("UPDATE tokens SET revoked = 1 WHERE id = ?", tokenId);
  accounts.run("UPDATE terminals SET is_open = 0 WHERE token_id = ?", tokenId);
  call.afterCommit(() => hub.withdraw(tokenId));
}

/** Signs a deactivated user out of this business. Their sign-in lives on, for their other businesses. */
export function dismissUser(call: BusinessCall, userId: number): void {
  const terminals = call.accounts.all<{ id: number; token_id: number | null }>(
    "SELECT id, token_id FROM terminals WHERE tenant_id = ? AND user_id = ? AND is_open",
    call.member.tenantId,
    userId,
  );
  for (const { id } of terminals) call.broadcast("auth.deactive", { target_terminal: id, target_user_id: userId });
  for (const { token_id } of terminals) if (token_id !== null) call.afterCommit(() => call.hub.withdraw(token_id));
}

/** Closes a deleted user's terminals too: their mobile number, and with it their account, may pass to somebody else. */
export function closeTerminalsOf(call: BusinessCall, userId: number): void {
  dismissUser(call, userId);
  call.accounts.run(
    "UPDATE terminals SET is_open = 0 WHERE tenant_id = ? AND user_id = ?",
    call.member.tenantId,
    userId,
  );
  endIdleSignIns(call, userId);
}
