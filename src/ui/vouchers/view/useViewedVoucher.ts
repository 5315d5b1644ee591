import { useMemo, useState } from "react";
import type { VoucherGraph } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { type Query, skip, useQuery } from "#ui/core/store/querySlice.ts";
import type { VoucherViewRecord } from "#ui/invoices/index.ts";
import { storedVoucher } from "../sale/queries.ts";
import { useFreshSettings } from "../sale/store.ts";
import { membershipBill, withMembership } from "./membershipBill.ts";
import { shownServiceInvoice } from "./serviceInvoices.ts";
import { voucherReservation, withReservation } from "./slotInvoice.ts";
import { withPrintedAddresses } from "./viewedVoucher.ts";

export interface ViewedVoucher {
  voucher: VoucherGraph;
  /** As its document shows it. */
  printed: VoucherViewRecord;
  membershipId: number | null | undefined;
}

/** A service invoice is the server's; the copy stored here stands in while the server does not answer. */
function useVoucher(id: number, isServiceInvoice: boolean): Query<VoucherGraph> {
  const stored = useQuery(storedVoucher, id);
  const isService = isServiceInvoice || isFlagOn(stored.data?.is_service);
  const service = useQuery(shownServiceInvoice, isService ? id : skip);
  return isService ? { ...service, data: service.data ?? stored.data } : stored;
}

/** A voucher of any origin, with what its membership or its booking adds to the document. */
export function useViewedVoucher(id: number, isServiceInvoice = false): Query<ViewedVoucher> {
  useFreshSettings();
  const { data: voucher, ...query } = useVoucher(id, isServiceInvoice);
  const { data: link, loading } = useQuery(membershipBill, isFlagOn(voucher?.is_subscription) ? id : skip);
  const { data: reservation } = useQuery(voucherReservation, isFlagOn(voucher?.is_slot) ? id : skip);
  // Once on show, the voucher stays there while a link that failed is read again: an amount may be typed over it.
  const [shownId, setShownId] = useState<number>();
  const awaitsLink = link === undefined && loading && shownId !== id;
  if (voucher && !awaitsLink && shownId !== id) setShownId(id);
  const data = useMemo(() => {
    if (!voucher || awaitsLink) return undefined;
    const printed = withReservation(withMembership(withPrintedAddresses(voucher), link), reservation);
    return { voucher, printed, membershipId: link?.subscription_id };
  }, [voucher, awaitsLink, link, reservation]);
  return { ...query, data };
}
