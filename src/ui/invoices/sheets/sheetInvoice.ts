import type { BusinessSettings } from "#shared/records/settings.ts";
import { buildInvoice } from "../model/buildInvoice.ts";
import type { Invoice } from "../model/invoice.ts";
import type { VoucherViewRecord } from "../model/voucherView.ts";

/** Markup shows the business's pictures as they are saved; unlike a PDF, it needs none of them converted. */
export function sheetInvoice(voucher: VoucherViewRecord, settings: BusinessSettings): Invoice {
  const pictures = { logo: settings.logo ?? undefined, signature: settings.signature ?? undefined };
  return buildInvoice({ voucher, settings, pictures });
}
