import type { DiscountType, Flag } from "./columns.ts";
import type { PartyRow } from "./parties.ts";
import type { PaymentMode, VoucherAddressRow, VoucherItemRow, VoucherRow } from "./vouchers.ts";

export type SeatType = "fixed_seats" | "no_seats";

/** A facility that can be booked: seat by seat, or as a whole. */
export interface BlockRow {
  id: number;
  name: string;
  description: string;
  block_seat_type: SeatType;
  /** Of one slot of a block without seats. */
  block_price: number | null;
  per_person_cost: number | null;
  tax_code: string;
  is_tax_included: Flag;
  created_by: number;
  created_at: string;
}

export interface Block extends BlockRow {
  block_seats: BlockSeat[];
  block_slots: BlockSlot[];
  price_rules: PriceRule[];
  maintenances: MaintenanceWindow[];
}

export interface BlockSeat {
  id: number;
  block_id: number;
  seat_number: string;
  row: number;
  column: number;
  seat_price: number;
}

/** Times are on the 24-hour clock: "17:00:00". */
export interface SlotTimes {
  start_time: string;
  end_time: string;
}

/** A time of day at which a block can be booked, on any day. */
export interface SlotRow extends SlotTimes {
  id: number;
  block_id: number;
  /** The places that it sells on one day. */
  capacity: number;
  is_flexible: Flag;
  /** What its invoices name. */
  product: { id: number; sale_price: number };
  created_at: string;
}

export interface BlockSlot extends SlotRow {
  /** Cancelled ones count too. */
  has_reservations: boolean;
}

export interface Slot extends SlotRow {
  block: Pick<Block, "id" | "name" | "maintenances"> & Partial<Pick<Block, "block_seats">>;
  /** Its bookings of seats. */
  reservations: ReservationRow[];
  /** Its bookings of a block without seats, which may hold further slots. */
  multi_slot_reservation: ReservationRow[];
  /** What another server wants shown as its status today. */
  forcedStatus?: string | null;
}

export type RuleType = "weekdays" | "weekends" | "holidays" | "custom_days";

export interface PriceRule {
  id: number;
  /** Empty for every slot of the block. */
  slot_ids: number[] | null;
  rule_type: RuleType;
  /** Monday is 1. */
  days_of_week: number[] | null;
  price: number;
  label: string;
  is_active: boolean;
}

export interface MaintenanceWindow {
  id: number;
  block_id: number;
  start_date: string;
  end_date: string;
  notes: string;
  slots_affected: number;
  revenue_loss: number;
}

type BookedSlot = SlotTimes & { id: number; block_id: number };

/** A reservation as lists show it. */
export interface ReservationRow<HeldSlot = BookedSlot> {
  id: number;
  reservation_number: string;
  reserved_by: number | null;
  guest_name: string | null;
  party: { name: string | null } | null;
  /** Of a booking of seats. */
  slot: HeldSlot | null;
  /** Of a block without seats. */
  reservation_slots: { slot_id: number; slot: HeldSlot }[];
  /** The booked day, which a time may follow. */
  reservation_time: string;
  /** 0 in a block without seats. */
  seats_reserved: number;
  /** Null unless it was priced per person. */
  reserved_persons: number | null;
  status: "booked" | "cancelled" | "partially_paid";
  /** The invoice's total, tax included. */
  grand_total: number;
  paid_amount: number;
  created_at: string;
}

export interface ReservationVoucher extends VoucherRow {
  party: Partial<PartyRow> | null;
  voucher_items: VoucherItemRow[];
  voucher_address?: VoucherAddressRow[];
}

export interface Reservation extends ReservationRow<BookedSlot & { block?: BlockRow }> {
  party: (Partial<PartyRow> & { name: string }) | null;
  slot_seat_reservation: { seat: BlockSeat }[];
  subscription_id: number | null;
  is_slot_membership_discounted: Flag;
  /** The plan that made it free, as it was named at the time. */
  membership_plan_name: string | null;
  voucher_id: number;
  credit_note_id: number | null;
  voucher: ReservationVoucher | null;
}

/** What the page sends to book. */
export interface ReservationRequest {
  slot_id: number | null;
  reservation_number: null;
  reference_number: string;
  reserved_by: number;
  guest_name: null;
  subscription_id: number | null;
  /** DD-MM-YYYY. */
  reservation_time: string;
  seats_reserved: number;
  seat_id: number[];
  seat_numbers: string[];
  status: "booked";
  /** Without a tax that is added on top, which `paid_amount` includes. */
  grand_total: number;
  paid_amount: number;
  payment_mode: PaymentMode;
  block_seat_type: SeatType;
  multi_slots_ids: number[];
  reserved_persons: number | null;
  discount_type: DiscountType;
  discount_value: number;
  discount_amount: number;
  is_slot_membership_discounted: Flag;
}

export interface ReservationSummaryRow {
  id: number;
  block_name: string;
  total_reservations: number;
  total_revenue: number;
}

export type ReservationRevenue = Record<
  `${"available" | "booked" | "unbooked" | "maintenance"}_slots_${"count" | "amount"}` | "revenue",
  number
>;

/** The type of the refusal of a booking whose party or membership is still on its way from the terminal. */
export const NOT_PUSHED_YET = "reservation.not_pushed";
