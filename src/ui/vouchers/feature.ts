/*
 * Joins what the entry, list, sale and view folders provide into the single `Feature` value that
 * describes vouchers to the rest of the app. It is plain assembly with no logic of its own.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { entryCommands, entryRoutes } from "./entry/routes.ts";
import { listMenu, listRoutes } from "./list/routes.ts";
import { serviceGaps } from "./list/serviceGaps.ts";
import { newestVouchers, periodVouchers, sideListVouchers, voucherProfits } from "./list/store.ts";
import { billedParty, editedVoucher, memberPricing, storedVoucher } from "./sale/queries.ts";
import { membershipBill } from "./view/membershipBill.ts";
import { serviceInvoices, shownServiceInvoice } from "./view/serviceInvoices.ts";
import { voucherReservation } from "./view/slotInvoice.ts";

/**
 * The view and sale folders add slices only; routes come from entry and list, entry first.
 */
export const vouchers: Feature = {
  slices: [
    storedVoucher,
    editedVoucher,
    billedParty,
    memberPricing,
    membershipBill,
    newestVouchers,
    periodVouchers,
    sideListVouchers,
    voucherProfits,
    serviceGaps,
    serviceInvoices,
    shownServiceInvoice,
    voucherReservation,
  ],
  routes: [...entryRoutes, ...listRoutes],
  menu: listMenu,
  commands: entryCommands,
};
