/*
 * Gives the page the notification history of the signed-in account. Each call passes through
 * `accountOperation`, which checks the account, runs the request against the history store and
 * checks again before it answers.
 */
import type { NotificationHistoryCursor } from "#shared/notifications/history.ts";
import type { NotificationAccount } from "#shared/notifications/notification.ts";
import type { Backend } from "../../context.ts";
import type { HistoryAction, NotificationHistoryStore } from "../../notifications/historyStore.ts";
import { isSignedInAccount } from "../../notifications/signedInAccount.ts";

async function requireSignedIn(backend: Backend, account: NotificationAccount | undefined): Promise<void> {
  const isActive = account && (await isSignedInAccount(backend, account));
  // A missing account fails in the same way as one that is no longer signed in.
  if (!isActive) throw new Error("Notification account is no longer active");
}

/** Answers a bare value or fails. The second check keeps one account's history from reaching the page of the next. */
function accountOperation<Args extends NotificationAccount, Answer>(
  run: (args: Args, history: NotificationHistoryStore) => Promise<Answer>,
) {
  return async (args: Args, backend: Backend): Promise<Answer> => {
    await requireSignedIn(backend, args);
    const answer = await run(args, backend.notifications.history);
    // This withholds the answer but undoes nothing: an update that `run` has made stays made.
    await requireSignedIn(backend, args);
    return answer;
  };
}

const updating = (action: HistoryAction) =>
  accountOperation(async (args: NotificationAccount & { id?: string; ids?: string[] }, history) => {
    // `id: "a"` becomes `["a"]`, and a list in `ids` stays flat. `ids` wins when both are given.
    const entries = await history.update(args, [args.ids ?? args.id].flat(), action);
    // The answer mirrors the request: a list for `ids`, even an empty one, and a single entry for
    // `id`.
    return args.ids ? entries : entries[0];
  });

export const notificationHistory = {
  getCapabilities: accountOperation(async () => ({ bulkActions: true, incremental: true })),
  list: accountOperation((account, history) => history.list(account)),
  getChanges: accountOperation((args: NotificationAccount & { cursor?: NotificationHistoryCursor }, history) =>
    history.changes(args, args.cursor),
  ),
  markRead: updating("read"),
  dismiss: updating("dismiss"),
  restore: updating("restore"),
};
