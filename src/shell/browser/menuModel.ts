import type { Menu, MenuItem, MenuRole } from "../host.ts";
import type { MenuModel } from "./protocol.ts";

/** Zoom, developer tools and window handling are left out: only the browser's own keys reach them. */
const ROLE_LABELS: Partial<Record<MenuRole, string>> = {
  close: "Close Window",
  quit: "Quit",
  reload: "Reload",
  togglefullscreen: "Toggle Full Screen",
};

function toItems(item: MenuItem): MenuModel["items"] {
  if ("label" in item) return [{ label: item.label }];
  if (!("role" in item)) return [];
  const label = ROLE_LABELS[item.role];
  return label ? [{ label, role: item.role }] : [];
}

/** The menus as the page's bar draws them. */
export function toMenuModels(menus: Menu[]): MenuModel[] {
  return menus
    .map(({ label, submenu }) => ({ label, items: submenu.flatMap(toItems) }))
    .filter(({ items }) => items.length > 0);
}

export function chooseMenuItem(menus: Menu[], choice: { menu: string; item: string }): void {
  for (const item of menus.find(({ label }) => label === choice.menu)?.submenu ?? []) {
    if ("label" in item && item.label === choice.item) item.click();
  }
}
