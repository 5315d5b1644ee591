import styles from "./layer.css?inline";

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const created = Object.assign(document.createElement(tag), properties);
  created.append(...children);
  return created;
}

const holder = document.createElement("host-layer");

/** Holds all that the host draws, out of reach of the page's styles. */
export const layer = holder.attachShadow({ mode: "open" });
layer.append(element("style", { textContent: styles }));

export const attachLayer = () => document.body.prepend(holder);

/** Puts the layer above the page as soon as the document has a body, so that the splash is the first thing painted. */
export function mountLayer(): void {
  const observer = new MutationObserver(() => {
    if (!document.body) return;
    observer.disconnect();
    attachLayer();
  });
  observer.observe(document.documentElement, { childList: true });
}
