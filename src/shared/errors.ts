/** The text of anything that was thrown, serialised errors included. */
export function errorMessage(error: unknown): string {
  if (typeof error === "object" && error !== null && "message" in error) return String(error.message);
  return String(error);
}

/** The server may stand in the shop, so the internet need not be at fault. */
export const serverAwayMessage = "The server cannot be reached. Check that it is on, and the network.";

/** On a full disk, opening a database that was closed in good order fails with the last of these. */
export const isDiskFull = (error: unknown) => /FULL|ENOSPC|IOERR_SHMSIZE/.test(String(Object(error).code));

/** Whether SQLite calls a database's file itself damaged. One that is only locked, or on a full disk, is not. */
export const isDamage = (error: unknown) => /^SQLITE_(NOTADB|CORRUPT)/.test(String(Object(error).code));
