import type { PageNotice } from "../protocol.ts";
import { element, layer } from "./layer.ts";

const NOTICE_MS = 30_000;

const stack = layer.appendChild(element("div", { className: "notices", ariaLive: "polite" }));

/** Shows a notice over the page; a browser would show the system's only after asking leave. Answers whether it was clicked. */
export function notify({ id, title, body, hiddenBody, mustBeSeenMs = NOTICE_MS }: PageNotice): Promise<boolean> {
  const text = element("button", { className: "text" }, element("strong", {}, title), body);
  const dismiss = element("button", { ariaLabel: "Dismiss notice" }, "✕");
  const notice = element("div", { id, className: "notice" }, text, dismiss);
  // Other machines bring these about, and must not push the user's own out of sight.
  if (hiddenBody) stack.append(notice);
  else stack.prepend(notice);
  return new Promise<boolean>((resolve) => {
    text.onclick = () => (hiddenBody ? text.lastChild?.replaceWith(hiddenBody) : resolve(true));
    dismiss.onclick = () => resolve(false);
    setTimeout(resolve, mustBeSeenMs, false);
  }).finally(() => notice.remove());
}

/** Dismisses it, so that its caller no longer waits for an answer. */
export function withdrawNotice(id: string): void {
  stack.children.namedItem(id)?.querySelector<HTMLElement>(":scope > :last-child")?.click();
}
