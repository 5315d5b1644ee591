import { isAlreadySaved } from "../server/apiRequest.ts";

/**
 * Waits for a save, and leaves its form if that was refused because the form's first one has gone through. Another save
 * would enter a second record next to the one that the user is being told of.
 */
export async function leaveIfSaved<Saved>(saving: Promise<Saved>, leave: () => unknown): Promise<Saved> {
  try {
    return await saving;
  } catch (error) {
    if (isAlreadySaved(error)) await leave();
    throw error;
  }
}
