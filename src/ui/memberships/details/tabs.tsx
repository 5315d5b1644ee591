import type { SubscriptionWithBills } from "#shared/records/index.ts";
import type { DetailTab } from "#ui/core/kit/page/tabs.tsx";
import { SubscriptionInvoiceHistory } from "./SubscriptionInvoiceHistory.tsx";
import { SubscriptionOverview } from "./SubscriptionOverview.tsx";

/** The tabs that the dialog and the full page share. */
export const membershipTabs = (membership: SubscriptionWithBills): DetailTab[] => [
  { key: "overview", title: "Overview", component: <SubscriptionOverview membership={membership} /> },
  {
    key: "invoices",
    title: "Invoice History",
    component: <SubscriptionInvoiceHistory bills={membership.subscription_voucher} />,
  },
];
