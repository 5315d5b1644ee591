import type { Area } from "../frame/area.ts";
import { Refusal } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";

/** This server has no WhatsApp account: it says so, and its log of sent messages stays empty. */
export const sharingArea: Area = {
  name: "sharing",
  routes: [
    businessRoute("GET voucher-share-invoice", { needs: ["voucher", "subscription"] }, () => {
      throw new Refusal(
        501,
        "whatsapp.unavailable",
        "This server cannot send WhatsApp messages. Download the invoice and share it yourself.",
      );
    }),
    businessRoute("GET party-whatsapp-share-logs/:phone", { needs: "parties" }, () => ({ data: [] })),
  ],
};
