/*
 * Combines the stored voucher with its membership link into one query for a membership's bill.
 * Both are read side by side under the same id, and data appears only when both have arrived.
 */
import { useMemo } from "react";
import type { SubscriptionRow, VoucherGraph } from "#shared/records/index.ts";
import { type Query, useQuery } from "#ui/core/store/querySlice.ts";
import type { VoucherViewRecord } from "#ui/invoices/index.ts";
import { storedVoucher } from "../sale/queries.ts";
import { useFreshSettings } from "../sale/store.ts";
import { membershipBill, withMembership } from "./membershipBill.ts";
import { withPrintedAddresses } from "./viewedVoucher.ts";

export interface ShownBill {
  voucher: VoucherGraph;
  printed: VoucherViewRecord;
  membership: SubscriptionRow | null;
}

/**
 * Shown when the link query answers null, meaning that the voucher belongs to no membership. An
 * undefined link is merely not there yet and gives no such error.
 */
const notFoundMessage = "Voucher not found.";

/** A membership's bill, printed just as the voucher view prints it. No other voucher is found here. */
export function useMembershipBill(id: number): Query<ShownBill> {
  useFreshSettings();
  const stored = useQuery(storedVoucher, id);
  const link = useQuery(membershipBill, id);
  // Memoised so that `printed` keeps its identity between renders until one of the two sources
  // changes.
  const data = useMemo(() => {
    if (!stored.data || !link.data) return undefined;
    const printed = withMembership(withPrintedAddresses(stored.data), link.data);
    return { voucher: stored.data, printed, membership: link.data.voucher_subscription.subscription };
  }, [stored.data, link.data]);
  return {
    data,
    loading: stored.loading || link.loading,
    error: link.data === null ? notFoundMessage : (link.error ?? stored.error),
    // Reads both sources again, as either may be the one that failed.
    refresh: () => Promise.all([stored.refresh(), link.refresh()]),
  };
}
