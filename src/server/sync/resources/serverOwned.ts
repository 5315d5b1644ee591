import { isFlagOn } from "#shared/values/flags.ts";
import { isIdFromBeforeLoss } from "../../frame/books/lostHistory.ts";
import { findRecord, type StoredRecord } from "../../frame/books/records.ts";
import type { Database, Row } from "../../frame/database.ts";

/** A slot's product, a booking's invoice or credit note, or a job's invoice. The server alone changes and deletes these. */
export const isServerOwned = (record: StoredRecord | undefined) =>
  isFlagOn(record?.data.is_slot) || isFlagOn(record?.data.is_service);

export const isServerOwnedVoucher = (db: Database, { id }: Row) => isServerOwned(findRecord(db, "voucher", id));

export const isSlotProduct = (db: Database, { id }: Row) => isServerOwned(findRecord(db, "catalog_product", id));

/** Bookings are made on the server, so a terminal brings what belongs to one only to a server that has lost it. */
export const withoutSlotMark = (record: Row, db: Database): Row =>
  isFlagOn(record.is_slot) && !isIdFromBeforeLoss(db, record.id) ? { ...record, is_slot: 0 } : record;
