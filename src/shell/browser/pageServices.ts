/*
 * Carries out some of the shell's services by sending them over the link to the page. Requests
 * that need an answer use `page.call` and wait for it, while the rest use `page.tell`. Saving
 * combines two of them, asking for a name and then, if the file exists, for consent.
 */
import { randomUUID } from "node:crypto";
import { existsSync } from "node:fs";
import { basename, dirname, resolve } from "node:path";
import type { MessageBox, SaveDialog, Shell } from "../shell.ts";
import type { PageLink } from "./pageLink.ts";

/** The desktop services that the host's script in the page provides. */
export function pageServices(page: PageLink) {
  // A failed call counts as the cancel button, so the caller still gets an answer.
  const showMessageBox = (box: MessageBox) => page.call("showMessageBox", box).catch(() => box.cancelId);

  async function showSaveDialog(dialog: SaveDialog): Promise<string | null> {
    const typed = await page.call("showSaveDialog", dialog);
    if (!typed) return null;
    // A bare name lands beside the default: `b.pdf` with default `/home/u/a.pdf` gives
    // `/home/u/b.pdf`. An absolute path is taken as typed.
    const path = resolve(dirname(dialog.defaultPath), typed);
    if (!existsSync(path)) return path;
    const answer = await showMessageBox({
      type: "warning",
      title: dialog.title,
      message: `${basename(path)} already exists. Do you want to replace it?`,
      buttons: ["Yes", "No"],
      defaultId: 1,
      cancelId: 1,
    });
    // Anything but "Yes" asks for a name again, starting from the path just refused.
    return answer === 0 ? path : showSaveDialog({ ...dialog, defaultPath: path });
  }

  return {
    showMessageBox,
    showSaveDialog,
    send: (channel, ...[payload]) => page.tell("publish", { channel, payload }),
    reloadPage: () => page.tell("reload"),
    runInPage: (script) => page.call("evaluate", script),
    async notify({ onClick, signal, ...notice }) {
      const id = randomUUID();
      const withdraw = () => page.tell("withdrawNotice", id);
      signal?.addEventListener("abort", withdraw);
      const isClicked = await page.call("notify", { id, ...notice }).catch(() => false);
      // Once the notice is answered, a later abort has nothing left to withdraw.
      signal?.removeEventListener("abort", withdraw);
      if (isClicked) onClick?.();
    },
    // A browser always shows its print dialog, and does not tell what the user chose there.
    async printPage(html, options) {
      await page.call("print", { html, options });
      return { success: true, failureReason: null };
    },
  } satisfies Partial<Shell>;
}
