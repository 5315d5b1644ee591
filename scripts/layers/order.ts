/**
 * What stands on what, from the top down. A folder or file imports only from the rows below its own, types included.
 * Tests stand outside the order.
 */
export const layers: Record<string, string[][]> = {
  "src/backend": [
    ["main"],
    ["createBackend", "dispatcher", "settings"],
    ["handlers", "window"],
    ["context"],
    ["updates", "notifications"],
    ["sync"],
    ["imports"],
    ["core"],
    ["session", "printing"],
    ["db"],
    ["logging", "system"],
  ],
  "src/ui": [
    ["main"],
    ["App"],
    ["features"],
    ["workspace"],
    ["settings", "imports", "dashboards"],
    ["reports"],
    ["bookings", "jobs", "leads", "pos", "payments"],
    ["memberships"],
    ["vouchers", "expenses", "attendance", "training"],
    ["invoices"],
    ["parties", "staff"],
    ["catalogue", "signin"],
    ["attributes", "notifications"],
    ["core"],
    ["i18n"],
  ],
  "src/server": [
    ["main"],
    ["index"],
    ["areas"],
    ["sampleData"],
    ["attendance", "recycleBin"],
    ["bookings", "imports", "leads", "leadForm", "members", "portal", "priceLists", "statements", "trainingPlans"],
    ["sync"],
    ["memberships", "jobs"],
    ["stock", "staff", "rewards"],
    ["documents", "accounts"],
    ["attributes", "businesses", "combos", "expenses", "files", "notifications", "realtime", "sharing"],
    ["support", "taxes", "terminals"],
    ["settings", "history"],
    ["frame"],
  ],
};

/** What each folder of `src` may import of the others, by the start of its path. */
export const reach: Record<string, string[]> = {
  "src/shared": [],
  "src/server": ["src/shared/"],
  "src/backend": ["src/shared/", "src/shell/shell.ts", "src/shell/host.ts"],
  "src/shell": ["src/shared/", "src/backend/", "src/server/index.ts"],
  "src/ui": ["src/shared/"],
};

/** The page's one view of the back end: the types of the operations. */
export const bridge = { file: "src/ui/core/bridge.ts", types: "src/backend/handlers/index.ts" };

/** Folders of the page that are open to all above them. One feature enters another through its `index.ts`. */
export const openFolders = ["core", "i18n"];
