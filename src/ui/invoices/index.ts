// Nothing here loads the PDF kit, the PDF reader or the fonts until it is used.
export { chooseInvoiceCopies, PrintCopyToggle } from "./copies/InvoiceCopiesDialog.tsx";
export { invoiceCopies } from "./copies/printPreferences.ts";
export { downloadInvoicePdf, invoiceFileName, printInvoicePdf, renderInvoicePdf } from "./files/invoiceFiles.ts";
export { printPdf } from "./files/printPdf.ts";
export { buildTotals } from "./model/buildTotals.ts";
export type { VoucherViewRecord } from "./model/voucherView.ts";
export { InvoicePreview } from "./viewer/InvoicePreview.tsx";
export { PdfViewer } from "./viewer/PdfViewer.tsx";
