/*
 * Makes a one-column set that draws a row's `reportStatus` as a badge under the caller's heading,
 * while the CSV heading stays fixed.
 */
import type { PaymentStatus } from "#shared/documents/voucherTypes.ts";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { columnsOf } from "./columns.tsx";

export function statusColumn(header: string) {
  return columnsOf<{ reportStatus: PaymentStatus }>().text(header, "reportStatus", {
    csvHeader: "INVOICE STATUS",
    cell: ({ reportStatus }) => <PaymentStatusBadge status={reportStatus} />,
  });
}
