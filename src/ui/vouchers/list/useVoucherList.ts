import { useMemo } from "react";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { VoucherListRequest } from "#shared/records/index.ts";
import { boundedDays } from "#shared/time/periods.ts";
import type { Period } from "#ui/core/kit/period/usePeriod.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { type ListType, typesOf } from "../families.ts";
import { mergeServiceInvoices, withNewest } from "./rows.ts";
import { serviceGaps } from "./serviceGaps.ts";
import { newestVouchers, periodVouchers } from "./store.ts";

/**
 * The rows and figures of a list. A long period shows its newest rows at once and the rest as soon as they are read.
 * `type` is the list's own, or for a combined list that of its invoices: returns and offers must not swell the figures.
 */
export function useVoucherList(list: ListType, type: VoucherType, { bounds, isComplete }: Period) {
  const isOnline = useOnlineStatus();
  // Without the server's list, the service vouchers that are stored here stand for it.
  const compared = useQuery(serviceGaps, type === "sales_invoice" && isOnline && isComplete ? bounds : skip);
  const gaps = compared.error ? undefined : compared.data;
  const invoices = gaps?.serviceInvoices;

  const request: VoucherListRequest = {
    ...bounds,
    type,
    types: typesOf(list),
    ...gaps,
  };
  const newest = useQuery(newestVouchers, isComplete ? request : skip);
  const isLong = newest.data !== undefined && newest.data.count > newest.data.rows.length;
  const whole = useQuery(periodVouchers, isLong ? request : skip);

  // After a change the newest rows are read again long before the whole period is. Until then they replace its start.
  const stored = useMemo(() => {
    const [first, all] = [newest.data?.rows, whole.data];
    return first && all && whole.loading ? withNewest(all, first) : (all ?? first);
  }, [newest.data, whole.data, whole.loading]);
  const rows = useMemo(
    () => stored && mergeServiceInvoices(stored, invoices ?? [], boundedDays(bounds)),
    [stored, invoices, bounds],
  );

  return {
    rows,
    summary: newest.data?.summary,
    /** Older rows are still on their way, so a filter or a sort does not cover the period yet. */
    isPartial: isLong && !whole.data && !whole.error,
    loading: newest.loading || whole.loading,
    error: newest.error ?? whole.error,
    refresh: () => Promise.all([newest.refresh(), whole.refresh()]),
  };
}
