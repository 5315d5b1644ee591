import { invoiceThemeIds } from "#ui/invoices/index.ts";
import advance from "./thumbnails/advance.png";
import elegant from "./thumbnails/elegant.png";
import general from "./thumbnails/general.png";
import minimalist from "./thumbnails/minimalist.png";
import modern from "./thumbnails/modern.png";
import professional from "./thumbnails/professional.png";
import tally from "./thumbnails/tally.png";

/** The cards of the gallery. `npm run thumbnails` draws their pictures anew from the themes. */
export const invoiceThemePreviews = [
  { id: invoiceThemeIds.STYLISH, name: "Stylish", previewImage: general },
  { id: invoiceThemeIds.ADVANCED_GST, name: "Advance GST", previewImage: advance },
  { id: invoiceThemeIds.TALLY, name: "Tally", previewImage: tally },
  { id: invoiceThemeIds.MINIMALIST, name: "Minimalist", previewImage: minimalist },
  { id: invoiceThemeIds.ELEGANT, name: "Elegant", previewImage: elegant },
  { id: invoiceThemeIds.MODERN, name: "Modern", previewImage: modern },
  { id: invoiceThemeIds.PROFESSIONAL, name: "Professional", previewImage: professional },
];
