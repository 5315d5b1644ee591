/*
 * Gives a chosen layout as a view together with its download and print actions. A layout with
 * `render` makes its PDF anew for each action, while a markup layout works from the sheet mounted
 * on the page, reached through a ref.
 */
import { useRef } from "react";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { downloadFile } from "#ui/core/kit/download.ts";
import { printElement } from "#ui/core/kit/pdf/picturePdf.ts";
import { printPdf } from "#ui/core/kit/pdf/printPdf.ts";
import { InvoicePreview } from "../files/InvoicePreview.tsx";
import type { VoucherViewRecord } from "../model/voucherView.ts";
import { Sheet, sheetFile } from "../sheets/Sheet.tsx";
import { sheetInvoice } from "../sheets/sheetInvoice.ts";
import type { VoucherLayout } from "./voucherLayouts.ts";

const save = (file: Blob) => downloadFile(file, `sales_invoice_${Date.now()}.pdf`);

/** A voucher in a layout: what to show, and the ways to take that away. */
export function useLayoutDocument(layout: VoucherLayout, voucher: VoucherViewRecord, settings: BusinessSettings) {
  // Called before the branch, although only markup needs it, because React requires the same hooks
  // in the same order on every render.
  const sheet = useRef<HTMLDivElement>(null);
  if ("render" in layout) {
    const file = () => layout.render({ voucher, settings });
    return {
      view: <InvoicePreview key={layout.flag} voucher={voucher} settings={settings} render={layout.render} />,
      download: async () => save(await file()),
      print: async () => printPdf(await file()),
    };
  }
  return {
    view: (
      <Sheet key={layout.flag} ref={sheet}>
        <layout.Markup invoice={sheetInvoice(voucher, settings)} />
      </Sheet>
    ),
    // Until the sheet is mounted the ref is null, and both actions then end without doing
    // anything.
    download: async () => sheet.current && save(await sheetFile(sheet.current)),
    print: async () => sheet.current && printElement(sheet.current),
  };
}
