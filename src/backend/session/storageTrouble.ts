const inUseMessage = "Another program is using your books. Trying again…";
const diskFullMessage = "The disk is full. Trying again…";
const unreadableMessage = "Your books cannot be opened. Trying again…";

/** Tells the user why files that are there cannot be used for the moment. */
export function storageTroubleOf(error: unknown): string {
  const code = String(Object(error).code);
  if (/BUSY|LOCKED/.test(code)) return inUseMessage;
  // On a full disk, opening a database that was closed in good order fails with the last of these.
  return /FULL|ENOSPC|IOERR_SHMSIZE/.test(code) ? diskFullMessage : unreadableMessage;
}
