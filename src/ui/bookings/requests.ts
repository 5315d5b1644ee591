/**
 * Bookings live on the server alone. A slot is a product there and a reservation has an invoice, so these kinds of
 * record stand for them: a change to either, on this terminal or another, reloads what is on show.
 */
export const setupKinds = ["catalog_product"] as const;
export const bookingKinds = ["voucher", "payment"] as const;
