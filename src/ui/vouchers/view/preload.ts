// Loading the index of the invoices itself on demand would bring along all that it exports.
export { preloadPdfKit } from "#ui/invoices/index.ts";
