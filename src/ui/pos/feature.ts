/*
 * Registers the counter's state slice, its routes and its menu entries with the app. The three
 * routes ask for the "voucher" right and fetch their screens through dynamic imports, and the
 * "pos" route has no menu entry here.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { counterSlice } from "./engine/counterSlice.ts";

export const pos: Feature = {
  slices: [counterSlice],
  routes: [
    {
      path: "voucher/sales_invoice/pos",
      right: "voucher",
      loadsAhead: true,
      screen: () => import("./keyboard/PosSalesScreen.tsx"),
    },
    { path: "touch-pos", right: "voucher", screen: () => import("./touch/TouchPosScreen.tsx") },
    { path: "pos", right: "voucher", frame: "window", screen: () => import("./quickBill/QuickBillScreen.tsx") },
  ],
  menu: [
    { group: "Sales", order: 80, label: "Open POS", to: "/voucher/sales_invoice/pos" },
    { group: "Sales", order: 90, label: "Touch POS", to: "/touch-pos" },
  ],
};
