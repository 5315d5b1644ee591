import { registerInvoiceFonts } from "../blocks/fonts.ts";

// The page loads the PDF kit through this module, on first use.
registerInvoiceFonts();

export { writeTheme2Pdf } from "../layouts/theme2/Theme2.tsx";
export { writeInvoicePdf } from "../themes/writeInvoicePdf.tsx";
