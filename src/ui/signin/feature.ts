/*
 * Registers the sign-in screens, state slices, menu entry and resident component in one object.
 * The screens come by dynamic import, so their code loads when a route first calls for it, whereas
 * the slices and SessionKeeper are imported outright.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { deviceTerminal } from "./devices/terminals.ts";
import { manageAccount } from "./portal/accountQuery.ts";
import { sampleDataSlice } from "./sampleData/sampleDataSlice.ts";
import { entrySlice } from "./session/entrySlice.ts";
import { SessionKeeper } from "./session/SessionKeeper.tsx";

/**
 * The entry slice is spread into a new object that adds outlivesBusiness; the other three go in as
 * they are. The menu entry must name the path of the device route, with a leading slash.
 */
export const signin: Feature = {
  slices: [{ ...entrySlice, outlivesBusiness: true }, sampleDataSlice, manageAccount, deviceTerminal],
  routes: [
    { path: "auth/register", frame: "open", screen: () => import("./login/LoginScreen.tsx") },
    { path: "auth/create-business", frame: "signedIn", screen: () => import("./business/CreateBusinessForm.tsx") },
    { path: "auth/install", frame: "signedIn", screen: () => import("./business/InstallProgressScreen.tsx") },
    { path: "auth/multiple-tenant", frame: "signedIn", screen: () => import("./business/BusinessPicker.tsx") },
    { path: "auth/sample-data-prompt", frame: "signedIn", screen: () => import("./sampleData/SampleDataScreen.tsx") },
    {
      path: "auth/sample-data-dump",
      frame: "signedIn",
      screen: () => import("./sampleData/SampleDataInstallScreen.tsx"),
    },
    { path: "ManageAccounts", frame: "window", screen: () => import("./portal/ManageAccountsPage.tsx") },
    { path: "setting/device", right: "setting", screen: () => import("./devices/ManageDevicesPage.tsx") },
  ],
  menu: [{ group: "Settings", order: 50, label: "Manage Devices", to: "/setting/device" }],
  Resident: SessionKeeper,
};
