/*
 * Builds the sidebar's groups out of the menu entries that the features register. The entries of
 * all features are pooled, reduced to those allowed for this user and edition, sorted, and then
 * dealt out to a fixed list of groups by key. Features thus know only a group's key, while labels,
 * icons and the order of the groups are settled here.
 */
import {
  type Icon,
  IconCalendarTime,
  IconChartBar,
  IconIdBadge2,
  IconLayoutDashboard,
  IconPackage,
  IconReceipt,
  IconSettings,
  IconTool,
  IconTruckDelivery,
  IconUserCog,
  IconUserSearch,
  IconUsers,
  IconWallet,
} from "@tabler/icons-react";
import { use } from "react";
import { flavor } from "#ui/core/branding/edition.ts";
import { FeaturesContext, type MenuEntry, type MenuGroupKey } from "#ui/core/routing/feature.ts";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";

export interface MenuGroup {
  key: MenuGroupKey;
  /** A group without a label is one entry that stands alone. */
  label?: string;
  icon: Icon;
  entries: MenuEntry[];
}

/**
 * The order of this list is the order in the sidebar. An entry reaches a group only if its `group`
 * equals the `key`; the label is mere display text and may differ, as with "Staff" and "Manage
 * Staffs".
 */
const groups: Omit<MenuGroup, "entries">[] = [
  { key: "dashboard", icon: IconLayoutDashboard },
  { key: "Parties", label: "Parties", icon: IconUsers },
  { key: "Catalog", label: "Catalog", icon: IconPackage },
  { key: "Sales", label: "Sales", icon: IconReceipt },
  { key: "Purchases", label: "Purchases", icon: IconTruckDelivery },
  { key: "Expenses", icon: IconWallet },
  { key: "Reports", label: "Reports", icon: IconChartBar },
  { key: "Subscriptions", label: "Subscriptions", icon: IconIdBadge2 },
  { key: "Leads", label: "Leads", icon: IconUserSearch },
  { key: "Staff", label: "Manage Staffs", icon: IconUserCog },
  { key: "SlotManagement", label: "Slot Management", icon: IconCalendarTime },
  { key: "ServiceManagement", label: "Job Orders", icon: IconTool },
  { key: "Settings", label: "Settings", icon: IconSettings },
];

/** The sidebar's groups with the entries that this user may open; a group without any is left out. */
export function useMenuGroups(): MenuGroup[] {
  const mayOpen = useMayOpen();
  // An entry that names no edition passes for every flavor. `flatMap` creates a new array, so
  // sorting in place leaves the features' own menus untouched.
  const entries = use(FeaturesContext)
    .flatMap((feature) => feature.menu ?? [])
    .filter((entry) => mayOpen(entry.to) && (entry.edition ?? flavor) === flavor)
    .sort((a, b) => a.order - b.order);
  // The filter keeps the sorted order within each group: entries of order 30, 10 and 20, the
  // second belonging elsewhere, give 20 and then 30. Each group is copied, so the shared list
  // above never receives one user's entries.
  return groups
    .map((group) => ({ ...group, entries: entries.filter((entry) => entry.group === group.key) }))
    .filter((group) => group.entries.length > 0);
}
