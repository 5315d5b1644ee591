// Nothing here loads the PDF kit, the PDF reader or the fonts until it is used.
export { chooseInvoiceCopies } from "./copies/InvoiceCopiesDialog.tsx";
export { downloadInvoicePdf, printInvoicePdf } from "./files/invoiceFiles.ts";
export { preloadPdfKit } from "./files/preloadPdfKit.ts";
export { printPdf } from "./files/printPdf.ts";
export { buildTotals } from "./model/buildTotals.ts";
export type { VoucherViewRecord } from "./model/voucherView.ts";
export { InvoicePreview } from "./viewer/InvoicePreview.tsx";
export { PdfViewer } from "./viewer/PdfViewer.tsx";
