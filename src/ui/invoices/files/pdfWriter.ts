import { registerInvoiceFonts } from "../blocks/fonts.ts";

// The page loads the PDF kit through this module, on first use.
registerInvoiceFonts();

export { writeInvoicePdf } from "../themes/writeInvoicePdf.tsx";
