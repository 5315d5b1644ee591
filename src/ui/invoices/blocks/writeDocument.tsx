import { Document, pdf } from "@react-pdf/renderer";
import type { ReactNode } from "react";
import type { Invoice } from "../model/invoice.ts";
import { FontFamilies, loadFontFamilies, withoutUnknownCharacters } from "./fonts.ts";

/** Writes the pages of an invoice to a file, with the fonts that its texts need. */
export async function writeDocument(
  { pictures, ...contents }: Invoice,
  subject: string,
  draw: (invoice: Invoice) => ReactNode,
): Promise<Blob> {
  const text = JSON.stringify(contents);
  const families = await loadFontFamilies(text);
  const invoice: Invoice = { ...JSON.parse(await withoutUnknownCharacters(text, families)), pictures };
  return pdf(
    <Document title={invoice.number} author={invoice.business.name} subject={subject}>
      <FontFamilies value={families}>{draw(invoice)}</FontFamilies>
    </Document>,
  ).toBlob();
}
