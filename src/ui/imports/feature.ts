/*
 * Ties imports into the UI by handing over store slices, routes, a menu entry, screen additions
 * and a resident component as one feature. The routes, buttons and banners are built from the
 * tables in kinds.ts and lists.ts, so an entry added there is picked up here. The page components
 * load through a dynamic import when a route's screen function runs.
 */
import { createElement } from "react";
import { importKinds } from "#shared/imports/kinds.ts";
import type { Feature, FeatureRoute, ScreenAddition } from "#ui/core/routing/feature.ts";
import { ImportFailureBanner } from "./history/ImportFailureBanner.tsx";
import { importItems, pastImports } from "./history/store.ts";
import { ImportButton } from "./ImportButton.tsx";
import { menuKinds, settingsPages } from "./kinds.ts";
import { importLists, importPathOf } from "./lists.ts";
import { ImportChip } from "./status/ImportChip.tsx";
import { ImportsResident } from "./status/ImportsResident.tsx";
import { importStatuses } from "./status/store.ts";

/**
 * A list without a title gets neither an import page nor a button, though the failure banner below
 * is still added for it.
 */
const listsWithPage = importLists.filter((list) => list.title);

/**
 * The leading slash is cut for the route, so "/setting/import_export" becomes
 * "setting/import_export".
 */
const settingsRoutes = menuKinds.map(
  (kind): FeatureRoute => ({
    path: settingsPages[kind].to.slice(1),
    right: "setting",
    async screen() {
      const { ImportSettingsPage } = await import("./ImportPages.tsx");
      return { default: () => createElement(ImportSettingsPage, { kind }) };
    },
  }),
);

const listRoutes = listsWithPage.map(
  (list): FeatureRoute => ({
    path: importPathOf(list).slice(1),
    right: importKinds[list.kind].right,
    async screen() {
      const { ListImportPage } = await import("./ImportPages.tsx");
      // The wrapper binds the list, so the loaded screen needs no props from the router.
      return { default: () => createElement(ListImportPage, { list }) };
    },
  }),
);

export const imports: Feature = {
  slices: [importStatuses, pastImports, importItems],
  routes: [...settingsRoutes, ...listRoutes],
  menu: [
    {
      group: "Settings",
      order: 60,
      label: "importExport",
      to: settingsPages.product.to,
      covers: menuKinds.map((kind) => settingsPages[kind].to),
    },
  ],
  additions: [
    { path: "*", place: "titleBar", Component: ImportChip },
    ...listsWithPage.map(
      (list): ScreenAddition => ({
        path: list.path,
        place: "titleBar",
        Component: () => createElement(ImportButton, { list }),
      }),
    ),
    ...importLists.map(
      (list): ScreenAddition => ({
        path: list.path,
        place: "top",
        Component: () => createElement(ImportFailureBanner, { list }),
      }),
    ),
  ],
  Resident: ImportsResident,
};
