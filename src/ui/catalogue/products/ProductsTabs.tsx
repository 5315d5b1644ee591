/*
 * Draws the tabs over the product list; ProductListPage reads its type from their paths.
 */
import type { ReactNode } from "react";
import { RouteTabsHeader } from "#ui/core/kit/page/tabs.tsx";

const tabs = [
  { title: "Goods", to: "/catalog/products" },
  { title: "Service", to: "/catalog/service" },
];

export const ProductsTabs = ({ action }: { action?: ReactNode }) => <RouteTabsHeader tabs={tabs} action={action} />;
