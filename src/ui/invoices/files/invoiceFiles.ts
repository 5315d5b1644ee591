import type { BusinessSettings } from "#shared/records/settings.ts";
import { edition } from "#ui/core/branding/edition.ts";
import { downloadFile, safeFileName } from "#ui/core/kit/download.ts";
import { printPdf } from "#ui/core/kit/pdf/printPdf.ts";
import { originalOnly } from "../copies/printPreferences.ts";
import type { VoucherViewRecord } from "../model/voucherView.ts";
import { embeddedPicture } from "./pictures.ts";

interface InvoiceRequest {
  voucher: VoucherViewRecord;
  settings: BusinessSettings;
  /** From `chooseInvoiceCopies`; the original alone unless given. */
  copyLabels?: string[];
  /** Laying out the pages holds up the screen, so it is not begun for a file that is no longer wanted. */
  signal?: AbortSignal;
}

/** The voucher as a PDF file in the business's theme. */
export async function renderInvoicePdf({
  voucher,
  settings,
  copyLabels = originalOnly,
  signal,
}: InvoiceRequest): Promise<Blob> {
  const [{ writeInvoicePdf }, logo, signature] = await Promise.all([
    import("./pdfWriter.ts"),
    embeddedPicture(settings.logo || edition.logo),
    embeddedPicture(settings.signature),
  ]);
  signal?.throwIfAborted();
  return writeInvoicePdf({ voucher, settings, pictures: { logo, signature } }, copyLabels);
}

export async function downloadInvoicePdf(request: InvoiceRequest): Promise<void> {
  downloadFile(await renderInvoicePdf(request), safeFileName(`${request.voucher.voucher_number}-${Date.now()}.pdf`));
}

export async function printInvoicePdf(request: InvoiceRequest): Promise<void> {
  await printPdf(await renderInvoicePdf(request));
}
