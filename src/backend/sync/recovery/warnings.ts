import type { SyncLink, SyncScope } from "../syncLink.ts";

export const WENT_BACK_MESSAGE =
  "The server has gone back to an earlier copy of your books. This computer is sending its later bills, payments and " +
  "stock to it again. What only the server keeps (such as settings, price lists, users, service jobs and bookings) " +
  "is as old as that copy: please check it.";

export const setAsideMessage = (file: string) =>
  `A file with your books on this computer was damaged. They are fetched from the server again. Bills that had not been ` +
  `sent yet are only in the old file, which was kept as ${file}.`;

/** A user who was deactivated while offline cannot send them, and nobody else would miss them. */
export const OTHER_USERS_BILLS_MESSAGE =
  "Another user of this computer has made bills or payments that have not reached the server. They are sent once that " +
  "user signs in here again. A user who was deactivated or deleted must be activated or invited again first.";

/** The box waits for the user; synchronisation does not. */
export function warnUser({ backend }: Pick<SyncScope, "backend">, message: string, title = "Server"): void {
  backend.shell
    .showMessageBox({ type: "warning", title, message, buttons: ["OK"], cancelId: 0 })
    .catch((error: unknown) => backend.logger.error(`Unable to show "${message}"`, error));
}

/** For a trouble that every run meets again: once for each start of the program. */
export function warnUserOnce(scope: SyncScope, message: string): void {
  if (!scope.warnings.has(message)) warnUser(scope, message);
  scope.warnings.add(message);
}

export async function warnOfRecordsSetAside(link: SyncLink): Promise<void> {
  if (!(await link.db("sync_held_change").whereNotNull("fault").first("id"))) return;
  warnUserOnce(
    link,
    "A record from the server could not be stored on this computer and was set aside. The error log names it.",
  );
}
