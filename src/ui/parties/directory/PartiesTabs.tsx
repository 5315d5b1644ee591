/*
 * Ties the party lists to the route: the tabs lead to the customer and supplier paths, and the
 * hook reads the list back from the path.
 */
import type { ReactNode } from "react";
import { useMatch } from "react-router";
import { RouteTabsHeader } from "#ui/core/kit/page/tabs.tsx";
import type { ListedType } from "./store.ts";

const tabs = [
  { title: "Customers", to: "/parties/customer" },
  { title: "Suppliers", to: "/parties/supplier" },
];

export function PartiesTabs({ action }: { action?: ReactNode }) {
  return <RouteTabsHeader tabs={tabs} action={action} />;
}

/** The party screens serve three lists; the route says which. */
export function useRouteList(): { type: ListedType; listPath: string } {
  // Lower-casing lets `/parties/Customer` match too; any other segment means the "All" list.
  const list = useMatch("/parties/:list/*")?.params.list?.toLowerCase();
  return { type: list === "customer" || list === "supplier" ? list : "All", listPath: `/parties/${list}` };
}
