/** The text of anything that was thrown, serialised errors included. */
export function errorMessage(error: unknown): string {
  if (typeof error === "object" && error !== null && "message" in error) return String(error.message);
  return String(error);
}

/** Whether SQLite calls a database's file itself damaged. One that is only locked, or on a full disk, is not. */
export const isDamage = (error: unknown) => /^SQLITE_(NOTADB|CORRUPT)/.test(String(Object(error).code));
