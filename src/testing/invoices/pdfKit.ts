import { join } from "node:path";
import type { PDFPageProxy } from "pdfjs-dist/legacy/build/pdf.mjs";
import { registerInvoiceFonts } from "#ui/invoices/blocks/fonts.ts";
import { writeTheme2Pdf } from "#ui/invoices/layouts/theme2/Theme2.tsx";
import type { InvoiceSource } from "#ui/invoices/model/buildInvoice.ts";
import { writeInvoicePdf } from "#ui/invoices/themes/writeInvoicePdf.tsx";
import { pdfPages } from "../pdfPages.ts";

// Outside the page an asset's address is a path: absolute behind "/@fs", else from the project's root.
registerInvoiceFonts((address) => (address.startsWith("/@fs/") ? address.slice(4) : join(process.cwd(), address)));

/** Writes an invoice under Node and opens its pages. */
export async function invoicePages(source: InvoiceSource, copyLabels: string[]): Promise<PDFPageProxy[]> {
  const file = await writeInvoicePdf(source, copyLabels);
  return pdfPages(await file.bytes());
}

export async function theme2Pages(source: InvoiceSource): Promise<PDFPageProxy[]> {
  return pdfPages(await (await writeTheme2Pdf(source)).bytes());
}
