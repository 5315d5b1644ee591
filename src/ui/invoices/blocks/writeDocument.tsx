import { Document, pdf } from "@react-pdf/renderer";
import type { ReactNode } from "react";
import type { Invoice } from "../model/invoice.ts";
import { FontFamilies, loadFontFamilies } from "./fonts.ts";

/** Writes the pages of an invoice to a file, with the fonts that its texts need. */
export async function writeDocument(invoice: Invoice, subject: string, pages: ReactNode): Promise<Blob> {
  const families = await loadFontFamilies(JSON.stringify({ ...invoice, pictures: null }));
  return pdf(
    <Document title={invoice.number} author={invoice.business.name} subject={subject}>
      <FontFamilies value={families}>{pages}</FontFamilies>
    </Document>,
  ).toBlob();
}
