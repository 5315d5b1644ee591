/*
 * Turns a voucher and its settings into one PDF by building the invoice model, choosing the theme
 * and drawing a copy for each label. The themes differ only in the component that draws a copy;
 * the model and the writing of the document are shared.
 */
import type { ComponentType } from "react";
import type { CopyProps } from "../blocks/pages.tsx";
import { writeDocument } from "../blocks/writeDocument.tsx";
import { buildInvoice, type InvoiceSource } from "../model/buildInvoice.ts";
import { type InvoiceThemeId, invoiceThemeIds, toThemeId } from "../model/colors.ts";
import { AdvancedGstCopy } from "./advancedGst/AdvancedGst.tsx";
import { ElegantCopy } from "./Elegant.tsx";
import { MinimalistCopy } from "./Minimalist.tsx";
import { ModernCopy } from "./Modern.tsx";
import { ProfessionalCopy } from "./Professional.tsx";
import { StylishCopy } from "./Stylish.tsx";
import { TallyCopy } from "./tally/Tally.tsx";

/**
 * The Record type demands an entry for every theme id, so a new id does not compile until it has a
 * title and a component here.
 */
const invoiceThemes: Record<InvoiceThemeId, { title: string; Copy: ComponentType<CopyProps> }> = {
  [invoiceThemeIds.STYLISH]: { title: "Stylish", Copy: StylishCopy },
  [invoiceThemeIds.ADVANCED_GST]: { title: "Advanced GST", Copy: AdvancedGstCopy },
  [invoiceThemeIds.TALLY]: { title: "Tally", Copy: TallyCopy },
  [invoiceThemeIds.MINIMALIST]: { title: "Minimalist", Copy: MinimalistCopy },
  [invoiceThemeIds.ELEGANT]: { title: "Elegant", Copy: ElegantCopy },
  [invoiceThemeIds.MODERN]: { title: "Modern", Copy: ModernCopy },
  [invoiceThemeIds.PROFESSIONAL]: { title: "Professional", Copy: ProfessionalCopy },
};

/** The voucher in the theme of the settings: one complete copy for each label. The fonts must be registered. */
export function writeInvoicePdf(source: InvoiceSource, copyLabels: string[]): Promise<Blob> {
  const { title, Copy } = invoiceThemes[toThemeId(source.settings.invoice_theme)];
  // The label doubles as the React key, so the labels passed in must differ from one another.
  return writeDocument(buildInvoice(source), title, (invoice) =>
    copyLabels.map((label) => <Copy key={label} invoice={invoice} copyLabel={label} />),
  );
}
