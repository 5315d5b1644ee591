/*
 * Draws the tab strip of the Sales or the Purchase section, with an optional action beside the
 * tabs handed on to the header.
 */
import type { ReactNode } from "react";
import { RouteTabsHeader } from "#ui/core/kit/page/tabs.tsx";
import { listPath, type VoucherFamily } from "../families.ts";

/**
 * The voucher tabs take their paths from `listPath`, which also makes the route paths in
 * `routes.ts`, so the two stay in step. The payment tabs hold literal paths, which must be changed
 * by hand.
 */
const tabs = {
  sales: [
    { title: "Sales Invoice", to: listPath("sales_invoice") },
    { title: "Payment In", to: "/voucher/payment_in" },
    { title: "Sales Return", to: listPath("sales_return") },
    { title: "Quotation", to: listPath("quote") },
    { title: "Credit Note", to: listPath("credit_note") },
    { title: "Proforma Invoice", to: listPath("proforma_invoice") },
  ],
  purchase: [
    { title: "Purchase Order", to: listPath("purchase_order") },
    { title: "Purchase", to: listPath("purchase_invoice") },
    { title: "Payment Out", to: "/voucher/payment_out" },
    { title: "Purchase Return", to: listPath("purchase_return") },
    { title: "Debit Note", to: listPath("debit_note") },
  ],
};

/** The strip at the top of every list of the Sales or the Purchase section. */
export function VoucherTypeTabs({ side, action }: { side: VoucherFamily["side"]; action?: ReactNode }) {
  return <RouteTabsHeader tabs={tabs[side]} action={action} />;
}
