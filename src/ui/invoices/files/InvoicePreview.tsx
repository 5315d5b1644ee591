import { useCallback } from "react";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { PdfViewer } from "#ui/core/kit/pdf/PdfViewer.tsx";
import type { VoucherViewRecord } from "../model/voucherView.ts";
import { type RenderPdf, renderInvoicePdf } from "./invoiceFiles.ts";

/** Every push changes these, a moment after the voucher is first shown. */
const unprinted = ["sync_status", "syncstamp", "sync_message", "last_synced_at", "updated_at", "is_invoice_preview"];

interface InvoicePreviewProps {
  voucher: VoucherViewRecord;
  settings: BusinessSettings;
  /** The business's theme unless given. */
  render?: RenderPdf;
}

/** The original copy of a voucher on screen, drawn again whenever what it prints has changed. */
export function InvoicePreview({ voucher, settings, render = renderInvoicePdf }: InvoicePreviewProps) {
  const printed = JSON.stringify(voucher, (name, value) => (unprinted.includes(name) ? undefined : value));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text stands for the voucher
  const load = useCallback((signal: AbortSignal) => render({ voucher, settings, signal }), [printed, settings, render]);
  return <PdfViewer key={voucher.id} load={load} />;
}
