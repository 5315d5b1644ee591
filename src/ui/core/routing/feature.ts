import { type ComponentType, createContext } from "react";
import type { Access } from "../session/selectors.ts";
import type { AppThunk, MountedSlice } from "../store/store.ts";

export interface FeatureRoute extends Access {
  /** Without a leading slash; may hold parameters such as `:id`. */
  path: string;
  /** Where a user without access is sent; the dashboard by default. */
  refusedTo?: string;
  /** The module whose default export is the screen. It is loaded when the route is first opened. */
  screen: () => Promise<{ default: ComponentType }>;
  /** For the few screens at which a customer waits: their code is loaded behind the dashboard. */
  loadsAhead?: boolean;
  /** Each arrival starts the screen anew, also one by the menu entry of the screen that is open already. */
  startsAfresh?: boolean;
  /**
   * What surrounds the screen. By default it stands in the main layout of an installed business; `window` gives it the
   * whole window there. `signedIn` needs only a sign-in, and `open` nothing.
   */
  frame?: "window" | "signedIn" | "open";
}

export type MenuGroupKey =
  | "dashboard"
  | "Parties"
  | "Catalog"
  | "Sales"
  | "Purchases"
  | "Expenses"
  | "Reports"
  | "Subscriptions"
  | "Leads"
  | "Staff"
  | "SlotManagement"
  | "ServiceManagement"
  | "Settings";

/** An entry of the sidebar. It shows to those who may open its route. */
export interface MenuEntry {
  group: MenuGroupKey;
  /** Its place within the group, which several features may fill. */
  order: number;
  label: string;
  to: string;
  /** The other screens that it stands for, such as the tabs beside its own. A path may end in `/*`. */
  covers?: string[];
  /** Only this edition offers it, although its route opens in both. */
  edition?: Access["edition"];
}

interface CommandBase {
  /** Its entry in the Quick Add menu. */
  quickAdd?: { section: "General" | "Sales" | "Purchase" | "Subscription"; order: number; label: string };
  /** Its page-wide shortcut, such as "alt+S", with its row in the shortcut legend. */
  shortcut?: { keys: string; legend?: { order: number; label: string } };
}

/** Something that can be started from any screen: it opens a route, whose access it shares, or a dialog. */
export type Command = CommandBase &
  (
    | { to: string; prepare?: () => AppThunk }
    | (Access & { dialog: () => Promise<{ default: ComponentType<{ onClose(): void }> }> })
  );

/** Something that a feature shows on another's screens. */
export interface ScreenAddition {
  /** The screens' path, as a route would give it. */
  path: string;
  /** Before the screen's own buttons, or above its content. */
  place: "titleBar" | "top";
  Component: ComponentType;
}

/** All that a feature folder adds to the application. */
export interface Feature {
  slices?: MountedSlice[];
  routes?: FeatureRoute[];
  menu?: MenuEntry[];
  commands?: Command[];
  additions?: ScreenAddition[];
  /** Mounted once above all routes, signed in or not: listeners and page-wide dialogs. */
  Resident?: ComponentType;
}

export const FeaturesContext = createContext<Feature[]>([]);
