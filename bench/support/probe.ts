import type { Page } from "@playwright/test";

/** Clocks that run inside the page, so that a figure holds nothing of the time that driving a browser takes. */
interface Probe {
  /** When the page showed the element and had nothing more to load, as a time of day. */
  settledAt(selector: string): Promise<number>;
  /** When the first picture that holds the element was drawn, as a time of day. */
  shownAt(selector: string): Promise<number>;
  /** For each key or click, its time of day. */
  inputs: number[];
  /** For each key, the time until the picture after it. */
  keyTimes: number[];
}

declare const probe: Probe;

/** Runs in the page, before its own scripts. */
function installProbe(): void {
  const QUIET_MS = 250;
  const LONGEST_WAIT_MS = 60_000;
  const waiting = new Set<number>();
  const nextPicture = () =>
    new Promise<number>((resolve) => requestAnimationFrame(() => setTimeout(() => resolve(performance.now()))));
  // A tab that is not on show does not load yet.
  const isLoading = () =>
    waiting.size > 0 ||
    [...document.querySelectorAll("[aria-busy=true], .mantine-Loader-root")].some((loader) => loader.checkVisibility());

  async function settledAt(selector: string): Promise<number> {
    const start = performance.now();
    let settled: number | undefined;
    for (let now = start; now - start < LONGEST_WAIT_MS; ) {
      const isFilled = !isLoading() && document.querySelector(selector) !== null;
      now = await nextPicture();
      settled = isFilled ? (settled ?? now) : undefined;
      if (settled && now - settled > QUIET_MS) return performance.timeOrigin + settled;
    }
    throw new Error(`${location.hash} did not come to rest with ${selector}`);
  }

  async function shownAt(selector: string): Promise<number> {
    const start = performance.now();
    while (performance.now() - start < LONGEST_WAIT_MS) {
      await new Promise(requestAnimationFrame);
      if (!document.querySelector(selector)) continue;
      await new Promise((resolve) => setTimeout(resolve));
      return performance.timeOrigin + performance.now();
    }
    throw new Error(`${location.hash} never showed ${selector}`);
  }

  const probe: Probe = { settledAt, shownAt, inputs: [], keyTimes: [] };
  Object.assign(globalThis, { probe });

  globalThis.WebSocket = class extends WebSocket {
    constructor(...args: ConstructorParameters<typeof WebSocket>) {
      super(...args);
      // Only an answer has no name after its id.
      this.addEventListener("message", ({ data }) =>
        waiting.delete(Number(/^\{"id":(\d+)(?!\d|,"name")/.exec(data)?.[1])),
      );
    }

    override send(text: string): void {
      const { id, name } = JSON.parse(text);
      if (name === "request") waiting.add(id);
      super.send(text);
    }
  };

  const noteInput = ({ timeStamp }: Event) => probe.inputs.push(performance.timeOrigin + timeStamp);
  addEventListener("click", noteInput, true);
  addEventListener("keydown", noteInput, true);

  // The keys of a scan all carry one time, which may lie ahead. Each counts from the arrival of the one before.
  let lastArrival = 0;
  async function timeKey({ timeStamp }: Event): Promise<void> {
    const pressed = timeStamp > performance.now() ? lastArrival : Math.max(timeStamp, lastArrival);
    lastArrival = performance.now();
    probe.keyTimes.push((await nextPicture()) - pressed);
  }
  addEventListener("keydown", timeKey, true);
}

export const addProbe = (page: Page) => page.addInitScript(installProbe);

export const settledAt = (page: Page, selector: string) => page.evaluate((wanted) => probe.settledAt(wanted), selector);

/** From following a link until the new screen is filled, or by `shownAt` until the element is drawn. */
export function timeOpening(
  page: Page,
  path: string,
  selector: string,
  clock: "settledAt" | "shownAt" = "settledAt",
): Promise<number> {
  return page.evaluate(
    async ({ path, selector, clock }) => {
      const start = performance.timeOrigin + performance.now();
      location.assign(`#${path}`);
      return (await probe[clock](selector)) - start;
    },
    { path, selector, clock },
  );
}

/** From the last key or click of `act` until the screen is filled. */
export async function timeAfterInput(page: Page, selector: string, act: () => Promise<unknown>): Promise<number> {
  await act();
  return page.evaluate(async (wanted) => (await probe.settledAt(wanted)) - Number(probe.inputs.at(-1)), selector);
}

/** From the last key or click of `act` until the element is drawn, whatever still loads behind it. */
export async function timeUntilShown(page: Page, selector: string, act: () => Promise<unknown>): Promise<number> {
  const shown = page.evaluate(async (wanted) => (await probe.shownAt(wanted)) - Number(probe.inputs.at(-1)), selector);
  await act();
  return shown;
}

/** The time from each key that `type` presses until the picture that follows it. */
export async function timeKeys(page: Page, type: () => Promise<unknown>): Promise<number[]> {
  await page.evaluate(() => probe.keyTimes.splice(0));
  await type();
  await settledAt(page, "main");
  return page.evaluate(() => probe.keyTimes);
}
