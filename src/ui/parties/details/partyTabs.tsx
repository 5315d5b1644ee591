/*
 * Builds the tabs of a party's details as plain descriptors, each with a key, a title and an
 * element to show. The profile tab is the same for everyone, while the book tabs depend on the
 * role.
 */
import type { PartyGraph } from "#shared/records/index.ts";
import type { DetailTab } from "#ui/core/kit/page/tabs.tsx";
import { PartyItemwiseTab, PartyLedgerTab, PartyTransactionsTab } from "./bookTabs.tsx";
import { PartyDetailsTab } from "./profileTabs.tsx";

export function profileTab(party: PartyGraph): DetailTab {
  return { key: "profile", title: "Details", component: <PartyDetailsTab party={party} /> };
}

/** Staff see a party's transactions, but not its ledger or what it has bought. */
export function bookTabs(party: PartyGraph, isStaff: boolean): DetailTab[] {
  const transactions = {
    key: "transaction",
    title: "Transactions",
    component: <PartyTransactionsTab partyId={party.id} />,
  };
  // A tab added only to the list below stays hidden from staff.
  if (isStaff) return [transactions];
  return [
    transactions,
    { key: "ledger", title: "Ledger(Statement)", component: <PartyLedgerTab party={party} /> },
    { key: "itemwise-report", title: "Itemwise Report", component: <PartyItemwiseTab partyId={party.id} /> },
  ];
}
