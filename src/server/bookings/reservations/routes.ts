import { z } from "zod";
import { paymentModeField, writePayment } from "../../documents/payments.ts";
import { changeBooks } from "../../frame/books/books.ts";
import { dayField, flagField, idField, numberField } from "../../frame/fields.ts";
import { conflict } from "../../frame/refusal.ts";
import { businessRoute } from "../../frame/route.ts";
import { updateSlotProducts } from "../setup/slotProducts.ts";
import { cancelBooking, writeBooking } from "./book.ts";
import { bookingField, checkOrder } from "./order.ts";
import { heldSeats, listReservationRows, listReservations, requireReservation } from "./reads.ts";

/** `light` rows have neither invoice nor seats. */
const listQuery = z.object({
  day: dayField.optional(),
  slot_id: idField.optional(),
  voucher_id: idField.optional(),
  light: flagField,
});

const slotOnDay = z.object({ slot_id: idField, reservation_time: dayField });

const paymentField = z.object({
  reservation_id: idField,
  paid_amount: numberField,
  payment_mode: paymentModeField.default("cash"),
});

export const reservationRoutes = [
  businessRoute("GET reservation", { query: listQuery }, ({ db, query }) => ({
    reservations: (query.light ? listReservationRows : listReservations)(db, query),
  })),

  businessRoute("GET reservation/invoice/:id", {}, ({ db, pathId }) => ({
    reservation: requireReservation(db, pathId()),
  })),

  businessRoute("POST reservation/slot-reserved-seats", { body: slotOnDay }, ({ db, body }) => ({
    seats: heldSeats(db, body.slot_id, body.reservation_time).filter((id) => id !== null),
  })),

  businessRoute("POST reservation/party", { body: bookingField }, (call) => {
    const order = checkOrder(call.db, call.body);
    const id = changeBooks(call, (books) => {
      // After a restore from a backup, the terminals may have sent back products that are ahead of their slots.
      updateSlotProducts(books, order.block.id);
      return writeBooking(books, order);
    });
    return { reservation: requireReservation(call.db, id) };
  }),

  // A booking is paid when it is made, but a terminal may have deleted or lowered that payment since.
  businessRoute("POST reservation/payment", { body: paymentField }, (call) => {
    const { reservation_id, paid_amount: amount, payment_mode: mode } = call.body;
    const { status, voucher_id: voucherId } = requireReservation(call.db, reservation_id);
    if (status === "cancelled") throw conflict("This reservation is already cancelled.");
    changeBooks(call, (books) => writePayment(books, { voucherId, amount, mode }));
    return { reservation: requireReservation(call.db, reservation_id) };
  }),

  // It deletes nothing, so staff may do it too.
  businessRoute("DELETE reservation/cancel/:id", {}, (call) => {
    changeBooks(call, (books) => cancelBooking(books, requireReservation(call.db, call.pathId())));
    return { reservation: requireReservation(call.db, call.pathId()) };
  }),
];
