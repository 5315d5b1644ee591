/*
 * Compares a notification's account with the tenant and user of the current session. Without a
 * valid session the answer is false, and the session's state is not read.
 */
import { matchesNotificationScope, type NotificationAccount } from "#shared/notifications/notification.ts";
import type { BackendCore } from "../core.ts";
import { hasValidSession } from "../session/sessionState.ts";

export async function isSignedInAccount(backend: BackendCore, account: NotificationAccount): Promise<boolean> {
  const session = await hasValidSession(backend);
  if (!session.valid) return false;
  const { tenantId, userId } = session.sessionState;
  return matchesNotificationScope(account, { tenant_id: tenantId, user_id: userId });
}
