// Nothing here loads the PDF kit, the PDF reader or the fonts until it is used.
export { chooseInvoiceCopies } from "./copies/InvoiceCopiesDialog.tsx";
export { InvoicePreview } from "./files/InvoicePreview.tsx";
export { downloadInvoicePdf, printInvoicePdf } from "./files/invoiceFiles.ts";
export { PdfButtons } from "./files/PdfButtons.tsx";
export { preloadPdfKit } from "./files/preloadPdfKit.ts";
export { useLayoutDocument } from "./layouts/useLayoutDocument.tsx";
export { voucherLayouts } from "./layouts/voucherLayouts.ts";
export { type InvoiceThemeId, invoiceThemeIds, palettes, toThemeId } from "./model/colors.ts";
export { previewSampleVoucher } from "./model/previewSampleVoucher.ts";
export type { VoucherViewRecord } from "./model/voucherView.ts";
export type { PaperWidth } from "./receipt/columns.ts";
export { printReceipt } from "./receipt/printing.tsx";
export { openThermalPrintDialog, ThermalPrintDialog } from "./receipt/ThermalPrintDialog.tsx";
export { LayoutSelect, useChosenLayout } from "./sheets/LayoutSelect.tsx";
export { membershipLayouts } from "./sheets/membership/layouts.ts";
export { MembershipSheet } from "./sheets/membership/MembershipSheet.tsx";
export { Sheet } from "./sheets/Sheet.tsx";
