/*
 * Lists the layouts that a voucher can be shown in. Each entry has either `render` or `Markup`,
 * and code that uses one tells the two kinds apart by which property is present.
 */
import type { ComponentType } from "react";
import { type RenderPdf, renderInvoicePdf, renderTheme2Pdf } from "../files/invoiceFiles.ts";
import type { LayoutFlag } from "../sheets/layoutChoice.ts";
import type { LayoutProps } from "./figures.ts";
import { Theme1 } from "./markup/Theme1.tsx";
import { Theme3 } from "./markup/Theme3.tsx";
import { Theme4 } from "./markup/Theme4.tsx";

/** A layout is either a PDF file or markup. */
export type VoucherLayout = { flag: LayoutFlag; title: string; printsRewards?: true } & (
  | { render: RenderPdf }
  | { Markup: ComponentType<LayoutProps> }
);

/**
 * The tuple type guarantees a first entry. Titles run one behind the flags, as "invoice_3" is
 * titled "Theme2", so look an entry up by its flag.
 */
export const voucherLayouts: [VoucherLayout, ...VoucherLayout[]] = [
  { flag: "invoice_1", title: "Default", render: renderInvoicePdf },
  { flag: "invoice_2", title: "Theme1", Markup: Theme1 },
  { flag: "invoice_3", title: "Theme2", render: renderTheme2Pdf, printsRewards: true },
  { flag: "invoice_4", title: "Theme3", Markup: Theme3 },
  { flag: "invoice_5", title: "Theme4", Markup: Theme4 },
];
