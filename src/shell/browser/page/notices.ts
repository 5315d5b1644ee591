import { element, layer } from "./layer.ts";

const NOTICE_MS = 30_000;

const stack = layer.appendChild(element("div", { className: "notices", ariaLive: "polite" }));

/** Shows a notice over the page; a browser would show the system's only after asking leave. Answers whether it was clicked. */
export function notify({ id, title, body }: { id: string; title: string; body: string }): Promise<boolean> {
  const text = element("button", { className: "text" }, element("strong", {}, title), body);
  const dismiss = element("button", { ariaLabel: "Dismiss notice" }, "✕");
  const notice = stack.appendChild(element("div", { id, className: "notice" }, text, dismiss));
  return new Promise<boolean>((resolve) => {
    text.onclick = () => resolve(true);
    dismiss.onclick = () => resolve(false);
    setTimeout(resolve, NOTICE_MS, false);
  }).finally(() => notice.remove());
}

export function withdrawNotice(id: string): void {
  stack.children.namedItem(id)?.remove();
}
