import { isDiskFull } from "#shared/errors.ts";

const inUseMessage = "Another program is using your books. Trying again…";
const diskFullMessage = "The disk is full. Trying again…";
const unreadableMessage = "Your books cannot be opened. Trying again…";

/** The next start puts a new file in the place of the damaged one. */
export const damagedMessage = "Your books on this computer are damaged. Please restart the app.";

/** Tells the user why files that are there cannot be used for the moment. */
export function storageTroubleOf(error: unknown): string {
  if (/BUSY|LOCKED/.test(String(Object(error).code))) return inUseMessage;
  return isDiskFull(error) ? diskFullMessage : unreadableMessage;
}
