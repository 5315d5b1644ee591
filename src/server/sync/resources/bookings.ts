import { isFlagOn } from "#shared/flags.ts";
import type { Database, Row } from "../../frame/database.ts";
import { findRecord, type StoredRecord } from "../records.ts";

/** A slot's product, or a booking's invoice or credit note. The server alone changes and deletes these. */
export const isOfBookings = (record: StoredRecord | undefined) => isFlagOn(record?.data.is_slot);

export const isBookingVoucher = (db: Database, { id }: Row) => isOfBookings(findRecord(db, "voucher", id));

export const isSlotProduct = (db: Database, { id }: Row) => isOfBookings(findRecord(db, "catalog_product", id));
