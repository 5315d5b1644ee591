import type { Page } from "@playwright/test";
import { trueNow } from "./clock.ts";

/** Sends each code as a scanner does. The keys carry their own times, so a busy machine cannot stretch the pauses. */
export async function scan(page: Page, ...codes: string[]): Promise<void> {
  const device = await page.context().newCDPSession(page);
  // Far enough ahead not to run on from what was typed just before.
  const timestamp = trueNow() / 1000 + 1;
  for (const key of codes.flatMap((code) => [...code, "Enter"])) {
    const sent = key === "Enter" ? { code: key, text: "\r" } : { text: key };
    await device.send("Input.dispatchKeyEvent", { type: "keyDown", key, ...sent, timestamp });
  }
  await device.detach();
}
