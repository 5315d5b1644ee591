import type { BusinessSettings } from "#shared/records/settings.ts";
import { edition } from "#ui/core/branding/edition.ts";
import { downloadFile, safeFileName } from "#ui/core/kit/download.ts";
import { printPdf } from "#ui/core/kit/pdf/printPdf.ts";
import { originalOnly } from "../copies/printPreferences.ts";
import type { VoucherViewRecord } from "../model/voucherView.ts";
import { embeddedPicture } from "./pictures.ts";

export interface InvoiceRequest {
  voucher: VoucherViewRecord;
  settings: BusinessSettings;
  /** From `chooseInvoiceCopies`; the original alone unless given. */
  copyLabels?: string[];
  /** A file that is no longer wanted is not begun, so that it holds up no other. */
  signal?: AbortSignal;
}

export type RenderPdf = (request: InvoiceRequest) => Promise<Blob>;

async function prepare({ voucher, settings, signal }: InvoiceRequest, logoSource: string | null | undefined) {
  const [{ writePdf }, logo, signature, paymentCode] = await Promise.all([
    import("./pdfWriter.ts"),
    embeddedPicture(logoSource),
    embeddedPicture(settings.signature),
    embeddedPicture(settings.qr_image),
  ]);
  signal?.throwIfAborted();
  return { writePdf, source: { voucher, settings, pictures: { logo, signature, paymentCode } } };
}

/** The voucher as a PDF file in the business's theme. */
export const renderInvoicePdf: RenderPdf = async (request) => {
  const { writePdf, source } = await prepare(request, request.settings.logo || edition.logo);
  return writePdf("writeInvoicePdf", source, request.copyLabels ?? originalOnly);
};

/** The voucher in the one older layout that is a PDF. */
export const renderTheme2Pdf: RenderPdf = async (request) => {
  const { writePdf, source } = await prepare(request, request.settings.logo);
  return writePdf("writeTheme2Pdf", source);
};

export async function downloadInvoicePdf(request: InvoiceRequest): Promise<void> {
  downloadFile(await renderInvoicePdf(request), safeFileName(`${request.voucher.voucher_number}-${Date.now()}.pdf`));
}

export async function printInvoicePdf(request: InvoiceRequest): Promise<void> {
  await printPdf(await renderInvoicePdf(request));
}
