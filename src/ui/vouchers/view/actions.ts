import type { VoucherGraph } from "#shared/records/index.ts";
import { flavor } from "#ui/core/branding/edition.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";

export const deleteVoucher = asyncAction(
  "voucher/deletesales",
  (id: number) => savedData(api.deleteSalesOrder(id), "Unable to delete voucher"),
  {
    logAs: "Error while deleting voucher",
    changes: ["voucher", "payment"],
  },
);

/** The invoice no longer waits to be sent, so it opens like any other. */
export const endPreview = asyncAction(
  "voucher/endPreview",
  (invoice_id: number) => dataOf(api.updatePreviewInvoice({ invoice_id, is_preview: 0 })),
  { changes: ["voucher"] },
);

export const sendWhatsAppInvoice = asyncAction(
  "voucher/sendWhatsAppInvoice",
  async ({ id, party_id }: VoucherGraph, { server, dispatch }) => {
    const params = { invoice_id: id, party_id, app_flavor: flavor };
    const { message } = await server.get<{ message?: string }>("/voucher-share-invoice", { params });
    // The message is on its way whatever becomes of the flag, so that answer is not looked at.
    if (message?.includes("queued")) await dispatch(endPreview(id));
  },
);
