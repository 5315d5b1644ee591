/*
 * Holds what the UI needs to know of each import kind: its settings page, its label, its bridge
 * calls and its background message. Menu order, routes and labels derive from the one table, and
 * its type check demands an entry for each kind.
 */
import { type ImportKind, importKinds } from "#shared/imports/kinds.ts";
import { api } from "#ui/core/bridge.ts";
import { translate } from "#ui/i18n/index.ts";

/** Each kind's page among the settings, in the order of their menu. */
export const settingsPages = {
  product: { label: "Product", title: "Import Product", to: "/setting/import_export" },
  party: { label: "Party", title: "Import Party", to: "/setting/party_import_export" },
  lead: { label: "Lead", title: "Lead", to: "/setting/lead_import_export" },
  voucher: { label: "Sales", title: "Import Sales", to: "/setting/sales_import_export" },
  membership: { label: "Membership", title: "Import Membership", to: "/setting/membership_import_export" },
} satisfies Record<ImportKind, object>;

/**
 * Object.keys gives these names in the order they are written, so moving an entry in the table
 * moves it here too.
 */
export const menuKinds = Object.keys(settingsPages) as ImportKind[];

export const resourceLabel = (kind: ImportKind) => translate(settingsPages[kind].label);

/** The bridge names its members after the kind's label. */
export function bridgeOf(kind: ImportKind) {
  // This label comes from importKinds, not from the table above. It is spliced into member names
  // such as importXStatus-style keys, so it must match the bridge letter for letter.
  const { label } = importKinds[kind];
  return {
    send: api[`import${label}`],
    getStatus: api[`getImport${label}Status`],
    on: api[`onImport${label}Status`],
    off: api[`offImport${label}Status`],
  };
}

export function backgroundText(kind: ImportKind): string {
  const rest = translate("import is being processed in the background. We will notify you once complete.");
  // The label is put in lower case after translation, so it is the translated word that changes.
  return `${translate("Your")} ${translate(importKinds[kind].label).toLowerCase()} ${rest}`;
}
