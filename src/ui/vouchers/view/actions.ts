import type { VoucherGraph } from "#shared/records/index.ts";
import { flavor } from "#ui/core/branding/edition.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";

export const deleteVoucher = asyncAction("voucher/deletesales", (id: number) => dataOf(api.deleteSalesOrder(id)), {
  logAs: "Error while deleting voucher",
  changes: ["voucher", "payment"],
});

export const sendWhatsAppInvoice = asyncAction(
  "voucher/sendWhatsAppInvoice",
  async ({ id, party_id }: VoucherGraph, { server }) => {
    const params = { invoice_id: id, party_id, app_flavor: flavor };
    const { message } = await server.get<{ message?: string }>("/voucher-share-invoice", { params });
    // The message is on its way whatever becomes of the flag, so that answer is not looked at.
    if (message?.includes("queued")) await api.updatePreviewInvoice({ invoice_id: id, is_preview: 0 });
  },
  { changes: ["voucher"] },
);
