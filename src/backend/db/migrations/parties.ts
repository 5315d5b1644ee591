/*
 * Creates the tables for parties, their addresses and their notes, and later gives the notes
 * columns for syncing. The SQL is put together from the shared fragments when the module loads and
 * runs only when a migration is applied.
 */
import {
  AUTHORS,
  addColumns,
  createTable,
  ID,
  type Migrations,
  ORIGIN,
  oneOf,
  SAMPLE,
  SOFT_DELETE,
  STRING,
  SYNCED,
  TIMES,
} from "./steps.ts";

/**
 * Editing a shared fragment changes what new databases get, while those that have applied the name
 * keep their old columns. The notes' `sync_status` starts as 'pending', which the check in
 * `SYNCED` would refuse, so that fragment can't stand in for it.
 */
export const partyMigrations: Migrations = {
  "20230905085232_party": createTable(
    "party",
    `${ID}, default_address_id integer, name ${STRING}, phone_number ${STRING}, email ${STRING},
    ${oneOf("type", "customer supplier")}, category_id integer, gstin ${STRING}, pan ${STRING}, credit_period integer,
    credit_limit double, opening_balance float default 0, place_of_supply integer, ${SOFT_DELETE},
    is_same_as_billing boolean default 0, custom_attributes json, ${AUTHORS}, ${TIMES}, ${SYNCED},
    deleted_at datetime, is_donation tinyint, reward_points integer, ${SAMPLE}, ${ORIGIN}`,
  ),
  "20231010105936_party_address": createTable(
    "party_address",
    `${ID}, party_id integer, name ${STRING}, phone_number ${STRING}, label ${STRING}, address text, city ${STRING},
    state integer, pincode ${STRING}, ${AUTHORS}, ${TIMES}`,
  ),
  "20260304092445_party_notes_table": createTable(
    "party_notes",
    `${ID}, party_id integer, notes text, ${AUTHORS}, ${TIMES}`,
  ),
  "20260311082252_alter_party_notes_add_sync_fields": addColumns(
    "party_notes",
    "syncstamp bigint",
    `terminal_number ${STRING}`,
    "queued_for_delete integer default 0",
    `sync_status ${STRING} default 'pending'`,
    "last_synced_at datetime",
    "sync_message text",
  ),
};
