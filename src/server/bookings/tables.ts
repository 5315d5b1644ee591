/**
 * Holds the SQL that creates the bookings tables: blocks with their seats, slots, price rules and
 * maintenances, then reservations and the places they take. Deleting a block cascades to the
 * tables that name it directly, and deleting a reservation removes its reserved_places, but
 * slot_id and seat_id there have no cascade. The last index stops double booking: one day, slot
 * and seat can be held once. SQLite treats nulls in a unique index as distinct, so without
 * coalesce two holds on the whole of slot 3 on one day would both pass. Rows with is_held 0 stay
 * outside it, which frees a cancelled place.
 */
export const bookingTables = `
  CREATE TABLE blocks (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    name TEXT NOT NULL,
    description TEXT NOT NULL,
    block_seat_type TEXT NOT NULL,
    block_price REAL,
    per_person_cost REAL,
    tax_code TEXT NOT NULL,
    is_tax_included INTEGER NOT NULL,
    is_sample_data INTEGER NOT NULL,
    created_by INTEGER NOT NULL,
    created_at TEXT NOT NULL
  );
  CREATE TABLE block_seats (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    block_id INTEGER NOT NULL REFERENCES blocks ON DELETE CASCADE,
    seat_number TEXT NOT NULL,
    "row" INTEGER NOT NULL,
    "column" INTEGER NOT NULL,
    seat_price REAL NOT NULL,
    UNIQUE (block_id, "row", "column")
  );
  CREATE TABLE slots (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    block_id INTEGER NOT NULL REFERENCES blocks ON DELETE CASCADE,
    start_time TEXT NOT NULL,
    end_time TEXT NOT NULL,
    is_flexible INTEGER NOT NULL,
    product_id INTEGER NOT NULL,
    created_at TEXT NOT NULL
  );
  CREATE INDEX slots_block ON slots (block_id);
  CREATE TABLE block_price_rules (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    block_id INTEGER NOT NULL REFERENCES blocks ON DELETE CASCADE,
    slot_ids TEXT NOT NULL,
    rule_type TEXT NOT NULL,
    days_of_week TEXT NOT NULL,
    price REAL NOT NULL,
    label TEXT NOT NULL,
    is_active INTEGER NOT NULL
  );
  CREATE TABLE maintenances (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    block_id INTEGER NOT NULL REFERENCES blocks ON DELETE CASCADE,
    start_date TEXT NOT NULL,
    end_date TEXT NOT NULL,
    notes TEXT NOT NULL
  );

  CREATE TABLE reservations (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    block_id INTEGER NOT NULL REFERENCES blocks ON DELETE CASCADE,
    day TEXT NOT NULL,
    status TEXT NOT NULL,
    seats_reserved INTEGER NOT NULL,
    reserved_persons INTEGER,
    reserved_by INTEGER NOT NULL,
    subscription_id INTEGER,
    is_slot_membership_discounted INTEGER NOT NULL,
    membership_plan_name TEXT,
    grand_total REAL NOT NULL,
    voucher_id INTEGER NOT NULL UNIQUE,
    credit_note_id INTEGER UNIQUE,
    created_at TEXT NOT NULL
  );
  CREATE INDEX reservations_day ON reservations (day);
  CREATE INDEX reservations_block ON reservations (block_id, day);

  -- A seat in a slot, or the whole slot of a block without seats. A cancellation keeps the row and lets go of it.
  CREATE TABLE reserved_places (
    reservation_id INTEGER NOT NULL REFERENCES reservations ON DELETE CASCADE,
    slot_id INTEGER NOT NULL REFERENCES slots,
    seat_id INTEGER REFERENCES block_seats,
    day TEXT NOT NULL,
    is_held INTEGER NOT NULL
  );
  CREATE INDEX reserved_places_reservation ON reserved_places (reservation_id, slot_id);
  CREATE INDEX reserved_places_slot ON reserved_places (slot_id);
  CREATE INDEX reserved_places_seat ON reserved_places (seat_id);
  CREATE UNIQUE INDEX reserved_places_held ON reserved_places (day, slot_id, coalesce(seat_id, 0)) WHERE is_held;`;
