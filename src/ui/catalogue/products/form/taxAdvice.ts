import { translate } from "#ui/i18n/index.ts";
import type { ProductFormValues } from "./productForm.ts";

/** Where the law's rate is not the one that such goods or services start with. */
function rateAdvice({ type, hsn }: Pick<ProductFormValues, "type" | "hsn">): string {
  if (type === "service") return translate("Salons, gyms and catering bear 5%.");
  // The chapters of clothes and shoes.
  if (!/^6[1-4]/.test(hsn)) return "";
  return translate("Stitched clothes and shoes bear 5% up to ₹2,500 a piece after discounts, and 18% above.");
}

export function taxAdvice(product: Pick<ProductFormValues, "type" | "hsn">, isGstEnabled: boolean): string {
  const whileOff = isGstEnabled ? "" : translate("Bills leave it out while GST is off.");
  return [whileOff, rateAdvice(product)].filter(Boolean).join(" ");
}
