/*
 * Tells the page the program's version and operating system, and hands links to the system once
 * their protocol has been checked against a short list.
 */
import { release } from "node:os";
import { errorMessage } from "#shared/errors.ts";
import type { Backend } from "../../context.ts";

/** Any other kind of address could make the system run a file or a program. */
const LINK_PROTOCOLS = ["http:", "https:", "mailto:", "tel:"];

export const getVersion = (_: undefined, { shell }: Backend) => shell.version;

export const getAppSystemInfo = (_: undefined) => ({ osName: process.platform as string, osVersion: release() });

export async function openExternalLink(
  link: string,
  { shell, logger }: Backend,
): Promise<{ success: true } | { success: false; message: string }> {
  // `URL.parse` gives null for text that is no address, where `new URL` would throw.
  const url = typeof link === "string" ? URL.parse(link) : null;
  if (!url || !LINK_PROTOCOLS.includes(url.protocol)) return { success: false, message: "Invalid URL" };
  try {
    // The parsed form is opened, so the address that was checked is the one used.
    await shell.openExternal(url.href);
    return { success: true };
  } catch (error) {
    logger.error(`[shell] Failed to open external link: ${errorMessage(error)}`);
    return { success: false, message: errorMessage(error) };
  }
}
