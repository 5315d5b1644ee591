import type { Page } from "@playwright/test";
import { trueNow } from "./clock.ts";

/** The keys on which a keyboard that is set to Hindi has these. */
const places: Record<string, string> = { "\u0942": "KeyT", "\u093e": "KeyE", "\u094b": "KeyA", "१": "Digit1" };

/** The keys carry their own times, so a busy machine cannot stretch the pauses. */
async function send(page: Page, keys: string[], timestamp: number): Promise<void> {
  const device = await page.context().newCDPSession(page);
  for (const key of keys) {
    const sent = key === "Enter" ? { code: key, text: "\r" } : { code: places[key], text: key };
    await device.send("Input.dispatchKeyEvent", { type: "keyDown", key, ...sent, timestamp });
  }
  await device.detach();
}

/** An hour ahead: no key that a test types by hand comes near. */
const nextBurst = () => trueNow() / 1000 + 3600;

/**
 * Gives the keys that a test types by hand a person's pauses, or a fast machine would pass for a scanner. Pages get this
 * function as text, so it uses nothing outside itself.
 */
export function typeByHand(): void {
  const pause = 100;
  let last = 0;
  function slowDown(event: KeyboardEvent) {
    const isScanned = event.timeStamp > performance.now() + 1_000_000;
    if (isScanned) return;
    last = Math.max(event.timeStamp, last + pause);
    Object.defineProperty(event, "timeStamp", { value: last, configurable: true });
  }
  window.addEventListener("keydown", slowDown, { capture: true });
}

/** Sends each code as a scanner does. */
export function scan(page: Page, ...codes: string[]): Promise<void> {
  return send(
    page,
    codes.flatMap((code) => [...code, "Enter"]),
    nextBurst(),
  );
}

/** A scan during which something happens, halfway through the code. */
export async function scanAcross(page: Page, code: string, event: () => Promise<unknown>): Promise<void> {
  const timestamp = nextBurst();
  const half = Math.ceil(code.length / 2);
  await send(page, [...code.slice(0, half)], timestamp);
  await event();
  await send(page, [...code.slice(half), "Enter"], timestamp);
}

/**
 * Types as people do who look at the goods and not at the screen: it waits for nothing to be drawn. `[Tab]` is a key, and
 * `<8901>` a scan.
 */
export async function typeBlindly(page: Page, hands: string): Promise<void> {
  for (const [part] of hands.matchAll(/\[[^\]]+\]|<[^>]+>|[^[<]+/g)) {
    if (part.startsWith("[")) await page.keyboard.press(part.slice(1, -1));
    else if (part.startsWith("<")) await scan(page, part.slice(1, -1));
    else await page.keyboard.type(part);
  }
}
