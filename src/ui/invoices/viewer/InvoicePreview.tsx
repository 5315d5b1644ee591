import { useCallback } from "react";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { renderInvoicePdf } from "../files/invoiceFiles.ts";
import type { VoucherViewRecord } from "../model/voucherView.ts";
import { PdfViewer } from "./PdfViewer.tsx";

/** The original copy of a voucher on screen, drawn again whenever either record is replaced. */
export function InvoicePreview({ voucher, settings }: { voucher: VoucherViewRecord; settings: BusinessSettings }) {
  const load = useCallback(() => renderInvoicePdf({ voucher, settings }), [voucher, settings]);
  return <PdfViewer key={voucher.id} load={load} />;
}
