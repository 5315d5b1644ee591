import type { HostCalls, MenuModel, Peer } from "../protocol.ts";
import { element, layer } from "./layer.ts";

const BAR_HEIGHT_PX = 24;

function entry(label: string): HTMLButtonElement {
  const button = element("button", { className: "entry", role: "menuitem" });
  button.dataset.label = label;
  return button;
}

function carryOut(host: Peer<HostCalls>, menu: string, { label, role }: MenuModel["items"][number]) {
  switch (role) {
    case undefined:
      return host.call("chooseMenuItem", { menu, item: label });
    case "reload":
      return location.reload();
    case "togglefullscreen":
      return document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen();
    default:
      // Quitting cuts the answer off.
      return host.call("requestClose").catch(() => {});
  }
}

function drawMenu({ label, items }: MenuModel, host: Peer<HostCalls>): HTMLElement[] {
  const title = entry(label);
  const list = element("div", { className: "menu", role: "menu", popover: "auto" });
  for (const item of items) {
    const button = list.appendChild(entry(item.label));
    button.onclick = () => {
      list.hidePopover();
      carryOut(host, label, item);
    };
  }
  title.ariaHasPopup = "menu";
  title.popoverTargetElement = list;
  // As in a native window, using the menu leaves the focus where the user was typing.
  for (const part of [title, list]) part.onmousedown = (event) => event.preventDefault();
  title.onpointerenter = () => layer.querySelector(".menu:popover-open") && list.togglePopover(true);
  list.onbeforetoggle = () => list.style.setProperty("left", `${title.offsetLeft}px`);
  return [title, list];
}

/** The page lays itself out below the bar by this variable. Full screen has no bar. */
function publishHeight(): void {
  const height = document.fullscreenElement ? 0 : BAR_HEIGHT_PX;
  document.documentElement.style.setProperty("--host-bar-height", `${height}px`);
}

/** The bar has no shortcuts: every key belongs to the page. */
export function drawMenuBar(menus: MenuModel[], host: Peer<HostCalls>): void {
  const entries = menus.flatMap((menu) => drawMenu(menu, host));
  layer.append(element("div", { className: "bar", role: "menubar" }, ...entries));
  publishHeight();
  document.addEventListener("fullscreenchange", publishHeight);
}
